/*
 * Turns the source and section on screen into commands that navigate to the sibling sections. A
 * table gives the sections of each provider; the builder drops the current one and makes a command
 * of each that is left. Nothing is kept between calls, so a change of section needs a new call.
 */
import type { WorkspaceCommand } from '~/navigation/view-commands.service';
import type { WorkspaceProvider, WorkspaceSection } from '~/navigation/workspace-route';
import type { CommandBuilderContext } from './palette-command';

interface SectionLink {
  id: string;
  section: WorkspaceSection;
  icon: string;
  labelKey: string;
  priority: number;
}

/**
 * Shared by xtreams and stalker, which use the same section names for these two.
 */
const MOVIES = sectionLink('go-to-vod', 'vod', 'movie', 'MOVIES', 100);
const SERIES = sectionLink('go-to-series', 'series', 'video_library', 'SERIES', 120);

/**
 * The id go-to-live stands for the section live in one row and itv in another. They don't collide,
 * since a call reads the row of one provider only.
 */
const SECTION_LINKS: Record<WorkspaceProvider, SectionLink[]> = {
  xtreams: [MOVIES, sectionLink('go-to-live', 'live', 'live_tv', 'LIVE', 110), SERIES],
  stalker: [
    MOVIES,
    sectionLink('go-to-live', 'itv', 'live_tv', 'LIVE', 110),
    sectionLink('go-to-radio', 'radio', 'radio', 'RADIO', 115),
    SERIES,
  ],
  playlists: [
    sectionLink('go-to-all', 'all', 'format_list_bulleted', 'ALL_CHANNELS', 100),
    sectionLink('go-to-groups', 'groups', 'folder_open', 'GROUPS', 110),
    sectionLink('go-to-favorites', 'favorites', 'star', 'FAVORITES', 120),
    sectionLink('go-to-recent', 'recent', 'history', 'RECENT', 130),
  ],
};

/** Commands that lead to the other sections of the source on screen. */
export function buildSectionCommands(builder: CommandBuilderContext): WorkspaceCommand[] {
  const { context, section: current, router, translate } = builder;
  // A source can be open without a section, as at /workspace/xtreams/x; it then gets no commands
  // from here.
  if (!context || !current) return [];
  const { provider, playlistId } = context;
  return SECTION_LINKS[provider]
    .filter(({ section }) => section !== current)
    .map(({ section, labelKey, ...link }) => ({
      ...link,
      group: 'view',
      labelKey,
      descriptionKey: 'WORKSPACE.SHELL.COMMANDS.OPEN_VIEW_DESCRIPTION',
      descriptionParams: { view: translate(labelKey) },
      // This section is the target of the link; the one on screen goes by the name current.
      run: () => void router.navigate(['/workspace', provider, playlistId, section]),
    }));
}

function sectionLink(
  id: string,
  section: WorkspaceSection,
  icon: string,
  label: string,
  priority: number,
): SectionLink {
  // MOVIES becomes WORKSPACE.SHELL.RAIL_MOVIES, for example.
  return { id, section, icon, labelKey: `WORKSPACE.SHELL.RAIL_${label}`, priority };
}
