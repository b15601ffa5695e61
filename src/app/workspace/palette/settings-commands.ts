/*
 * Makes a palette command of each visible settings entry and offers a text search that answers
 * with the ids of such commands. Both sides form ids in the same way, which is what lets a hit be
 * matched to its command. The commands hold the entries and texts of the moment of the call, while
 * each search asks the service anew.
 */
import type { Translator } from '~/core/locale/translator';
import { SETTINGS_SECTIONS } from '~/settings/context/settings-sections';
import type { SettingsSearchService } from '~/settings/search/settings-search.service';
import type { PaletteCommand } from './palette-command';

/**
 * An entry with the id x becomes settings:x, which keeps it apart from a command named x.
 */
const SETTINGS_COMMAND_ID_PREFIX = 'settings:';
const SETTINGS_COMMAND_SEARCH_LIMIT = 6;

export interface SettingsCommands {
  commands: PaletteCommand[];
  /** The ids of the commands that fit a text, best first. */
  search(query: string): string[];
}

/** One command for each setting; it opens the settings there. */
export function buildSettingsEntryCommands(
  settingsSearch: Pick<SettingsSearchService, 'visibleEntries' | 'search' | 'reveal'>,
  translate: Translator,
): SettingsCommands {
  const idOf = (entry: { id: string }): string => SETTINGS_COMMAND_ID_PREFIX + entry.id;
  return {
    commands: settingsSearch.visibleEntries().map((entry) => {
      // An entry whose section isn't found still gets a command, with the general icon and no
      // description.
      const section = SETTINGS_SECTIONS.find(({ id }) => id === entry.section);
      return {
        id: idOf(entry),
        group: 'settings',
        icon: section?.icon ?? 'settings',
        label: translate(entry.labelKey),
        description: section ? translate(section.navLabelKey) : '',
        keywords: entry.keywords ?? [],
        priority: 100,
        visible: true,
        enabled: true,
        run: () => settingsSearch.reveal(entry),
      };
    }),
    // Keeps the order in which the service returns its hits.
    search: (query) =>
      settingsSearch.search(query, SETTINGS_COMMAND_SEARCH_LIMIT).map(({ entry }) => idOf(entry)),
  };
}
