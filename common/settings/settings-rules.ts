/*
 * Turns whatever was stored into valid settings in two passes. The first keeps each known field
 * whose kind matches its default; the second runs the readers, whose answers replace those of the
 * first for fields that need a closer look. Readers never see the result of the first pass, only
 * the raw value, and must answer for a missing one too.
 */
import { normalizeHost } from '../epg/epg-source-reference.ts';
import { toTrimmedString } from '../text/loose-values.ts';
import {
  AppLanguage,
  type AppSettings,
  type DashboardRailsSettings,
  DEFAULT_DASHBOARD_RAILS,
  DEFAULT_SETTINGS,
  DEFAULT_TMDB_SETTINGS,
  type ParentalLockRelockMinutes,
  type StartupWindowMode,
  StreamFormat,
  type UpdateChannel,
  type VideoPlayer,
  type WebPlayer,
} from './app-settings.ts';

export const WEB_PLAYERS: readonly WebPlayer[] = ['videojs', 'html5', 'artplayer'];
const STARTUP_WINDOW_MODES: readonly StartupWindowMode[] = ['normal', 'maximized', 'fullscreen'];
export const UPDATE_CHANNELS: readonly UpdateChannel[] = ['stable', 'nightly'];
export const PARENTAL_LOCK_RELOCK_OPTIONS: readonly ParentalLockRelockMinutes[] = [0, 5, 15, 30, 60];
const LARGEST_EPG_OFFSET_MINUTES = 720;

/**
 * `oneOf` is called here while the module loads, although it stands further down. That works
 * because function declarations are hoisted; as a constant it would throw.
 */
const normalizeStartupWindowMode = oneOf(STARTUP_WINDOW_MODES, DEFAULT_SETTINGS.startupWindowMode);
const normalizeUpdateChannel = oneOf(UPDATE_CHANNELS, DEFAULT_SETTINGS.updateChannel);
export const normalizeRelockMinutes = oneOf(
  PARENTAL_LOCK_RELOCK_OPTIONS,
  DEFAULT_SETTINGS.parentalLockRelockMinutes,
);

/** The players that run in the page. */
export function isWebPlayer(player: VideoPlayer): player is WebPlayer {
  // The list is widened because `includes` on a list of `WebPlayer` would not accept the other
  // players as an argument.
  return (WEB_PLAYERS as readonly VideoPlayer[]).includes(player);
}

/** Whole minutes by which the guide is shown earlier or later, also from a form's text. */
export function clampEpgOffsetMinutes(value: unknown): number {
  // Keeps out `true`, null and lists, which `Number` would turn into numbers.
  const isGiven = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  // Cuts towards zero: -1.9 becomes -1.
  const minutes = isGiven ? Math.trunc(Number(value)) : 0;
  if (!Number.isFinite(minutes)) return 0;
  // The last `|| 0` turns a negative zero into a plain one: '-0.5' is cut to -0 and passes both
  // limits unchanged.
  return Math.min(LARGEST_EPG_OFFSET_MINUTES, Math.max(-LARGEST_EPG_OFFSET_MINUTES, minutes)) || 0;
}

function normalizeDashboardRails(value: unknown): DashboardRailsSettings {
  return sameKinds(value, DEFAULT_DASHBOARD_RAILS);
}

type Reader<T> = (value: unknown) => T;

/** The fields that a value of the right kind alone does not make valid. */
const READERS: { [Field in keyof AppSettings]?: Reader<AppSettings[Field]> } = {
  player: oneOf<VideoPlayer>([...WEB_PLAYERS, 'embedded-mpv', 'mpv', 'vlc'], DEFAULT_SETTINGS.player),
  streamFormat: oneOf(Object.values(StreamFormat), DEFAULT_SETTINGS.streamFormat),
  language: oneOf(Object.values(AppLanguage), DEFAULT_SETTINGS.language),
  dashboardRails: normalizeDashboardRails,
  startupBehavior: oneOf(['first-view', 'restore-last-view'], DEFAULT_SETTINGS.startupBehavior),
  startupWindowMode: normalizeStartupWindowMode,
  updateChannel: normalizeUpdateChannel,
  theme: oneOf(['LIGHT_THEME', 'DARK_THEME', 'SYSTEM_THEME'], DEFAULT_SETTINGS.theme),
  remoteControlPort: portOf,
  coverSize: oneOf(['small', 'medium', 'large'], DEFAULT_SETTINGS.coverSize),
  epgUrl: textsOf,
  epgViewMode: oneOf(['timeline', 'list'], DEFAULT_SETTINGS.epgViewMode),
  epgOffsetMinutes: clampEpgOffsetMinutes,
  trustedPrivateNetworkEpgUrls: textsOf,
  // Entries that are no text are dropped first, so `normalizeHost` gets only strings.
  trustedInsecureTlsHosts: (value) => textsOf(value).map(normalizeHost),
  tmdb: (value) => sameKinds(value, DEFAULT_TMDB_SETTINGS),
  parentalLockRelockMinutes: normalizeRelockMinutes,
};

/**
 * A complete, valid record of whatever was stored or sent: what is missing or makes no sense gets its
 * default. Shares nothing with the value or the defaults.
 */
export function normalizeSettings(stored: unknown): AppSettings {
  // Lists and nested objects are still those of `stored` or of the defaults at this point, and
  // null passes for an object. The readers replace all of them, so a new field of that kind
  // without a reader would share its value.
  const settings = { ...sameKinds(stored, DEFAULT_SETTINGS) };
  const given = membersOf(stored);
  // Runs for absent fields too, with undefined.
  const read = Object.entries(READERS).map(([field, reader]) => [field, reader(given[field])]);
  return Object.assign(settings, Object.fromEntries(read));
}

/**
 * Compares strictly, so the text '15' is not the relock time 15. Only null and undefined lead to
 * the fallback, which lets the choice 0 through.
 */
function oneOf<T>(choices: readonly T[], fallback: T): Reader<T> {
  return (value) => choices.find((choice) => choice === value) ?? fallback;
}

/** The members of `defaults`, each as given when it is of the same kind. */
function sameKinds<T extends object>(value: unknown, defaults: Readonly<T>): T {
  // Looks up only the names of the defaults, so unknown members are dropped.
  const given = membersOf(value);
  const members = Object.entries(defaults).map(([name, fallback]) => [
    name,
    typeof given[name] === typeof fallback ? given[name] : fallback,
  ]);
  return Object.fromEntries(members) as T;
}

/**
 * A list passes as an object, but has none of the names that are looked up.
 */
function membersOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}

/**
 * Falls back to a new empty list, not to the entry in `DEFAULT_SETTINGS`.
 */
function textsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((item) => typeof item === 'string') : [];
}

/**
 * Takes 9000 as well as ' 9000 '. Null and blank text become 0, which is below the range and gives
 * the default.
 */
function portOf(value: unknown): number {
  const port = Number(toTrimmedString(value));
  return Number.isInteger(port) && port >= 1 && port <= 65_535 ? port : DEFAULT_SETTINGS.remoteControlPort;
}
