import { normalizeSearchText } from '~common/text/plain-text';
import type { PaletteCommand } from './palette-command';

export interface PaletteCommandGroup {
  group: 'recent' | PaletteCommand['group'];
  items: PaletteCommand[];
}

export interface PaletteContent {
  /** In order, those of the settings last. */
  commands: readonly PaletteCommand[];
  /** Ids of the commands used last, newest first. */
  recentIds: readonly string[];
  /** The ids of settings that fit a text, best first. */
  searchSettings?: (query: string) => readonly string[];
}

/** What the palette lists for a text: without one the commands used last and all others, else those that fit it. */
export function buildPaletteGroups(
  { commands, recentIds, searchSettings }: PaletteContent,
  query: string,
): PaletteCommandGroup[] {
  const visible = commands.filter((command) => command.visible);
  const term = normalizeSearchText(query.trim());
  const byIds = (ids: readonly string[]): PaletteCommand[] =>
    ids.map((id) => visible.find((command) => command.id === id)).filter((command) => command !== undefined);

  const recent = term ? [] : byIds(recentIds).filter(({ enabled }) => enabled);
  const others = visible.filter((command) => !recent.includes(command) && textOf(command).includes(term));
  const settings = term ? byIds(searchSettings?.(query.trim()) ?? []) : [];
  const groups: PaletteCommandGroup[] = [
    { group: 'recent', items: recent },
    ...(['view', 'playlist', 'global'] as const).map((group) => ({
      group,
      items: others.filter((command) => command.group === group),
    })),
    { group: 'settings', items: settings.filter(({ group }) => group === 'settings') },
  ];
  return groups.filter(({ items }) => items.length > 0);
}

/** The next enabled command in a direction, round the ends; from -1 the first one there. -1 when none is enabled. */
export function nextSelectableIndex(commands: readonly PaletteCommand[], from: number, step: 1 | -1): number {
  const enabled = commands.flatMap((command, index) => (command.enabled ? [index] : []));
  const position = enabled.indexOf(from);
  if (position === -1) return enabled.at(step === 1 ? 0 : -1) ?? -1;
  return enabled[(position + step + enabled.length) % enabled.length];
}

function textOf({ label, description, keywords }: PaletteCommand): string {
  return normalizeSearchText([label, description, ...keywords].join(' '));
}
