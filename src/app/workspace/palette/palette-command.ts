import type { Router } from '@angular/router';
import { nameOrder } from '~/core/locale/formats';
import type { Translator } from '~/core/locale/translator';
import type { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import type { WorkspaceCommand } from '~/navigation/view-commands.service';
import type { WorkspaceRoute, WorkspaceRouteContext, WorkspaceSection } from '~/navigation/workspace-route';
import type { WorkspaceHeaderService } from '../header/workspace-header.service';
import type { WorkspaceSearchService } from '../search/workspace-search.service';

/** A command as the palette shows it: translated, and with what held when the palette opened. */
export interface PaletteCommand extends Pick<WorkspaceCommand, 'id' | 'group' | 'icon' | 'run'> {
  label: string;
  description: string;
  keywords: readonly string[];
  priority: number;
  visible: boolean;
  enabled: boolean;
}

/** What there is to command depends on the moment at which the palette opens. */
export interface CommandBuilderContext {
  route: WorkspaceRoute;
  /** The source of the page. */
  context: WorkspaceRouteContext | null;
  section: WorkspaceSection | null;
  hasActivePlaylist: boolean;
  hasSearchablePlaylists: boolean;
  canRefreshPlaylist: boolean;
  supportsDownloads: boolean;
  showDashboard: boolean;
  parentalLockState: 'off' | 'locked' | 'unlocked';
  translate: Translator;
  router: Router;
  search: Pick<WorkspaceSearchService, 'openPlaylistSearchFromPalette'>;
  header: Pick<WorkspaceHeaderService, 'refreshCurrentPlaylist' | 'openPlaylistInfo' | 'openAccountInfo'>;
  parentalLock: Pick<ParentalLockService, 'lock' | 'requestUnlock'>;
  openGlobalSearch(query: string): void;
}

const GROUP_ORDER: Record<WorkspaceCommand['group'], number> = {
  view: 0,
  playlist: 1,
  global: 2,
  settings: 3,
};

export function resolveWorkspaceCommand(command: WorkspaceCommand, translate: Translator): PaletteCommand {
  const { id, group, icon, run, labelKey, descriptionKey, priority = 100 } = command;
  return {
    id,
    group,
    icon,
    run,
    label: translate(labelKey, valueOf(command.labelParams)),
    description: descriptionKey ? translate(descriptionKey, valueOf(command.descriptionParams)) : '',
    keywords: valueOf(command.keywords) ?? [],
    priority,
    visible: valueOf(command.visible) ?? true,
    enabled: valueOf(command.enabled) ?? true,
  };
}

export function comparePaletteCommands(a: PaletteCommand, b: PaletteCommand): number {
  return (
    GROUP_ORDER[a.group] - GROUP_ORDER[b.group] || a.priority - b.priority || nameOrder()(a.label, b.label)
  );
}

function valueOf<T extends object | boolean>(value: T | (() => T) | undefined): T | undefined {
  return typeof value === 'function' ? value() : value;
}
