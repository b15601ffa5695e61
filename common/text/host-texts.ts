/**
 * Ties the English sentences of the host to translation keys, in both directions. `hostText` fills
 * the placeholders of a sentence; `readHostText` later recognises the finished text, finds its key
 * and takes the values out again. Both rest on the one table, so a reworded sentence no longer
 * matches texts that were written with the old wording. The order of the table matters as well,
 * because the first sentence that fits wins.
 */
const CONNECTION = 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.CONNECTION_ERROR';
const TLS = 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.TLS_ERROR';

/**
 * What the host tells users. It writes and logs English; pages show the translation of the key instead, which may say
 * the same for several.
 */
const HOST_TEXTS = {
  'No connection to {{host}}': CONNECTION,
  'The host {{host}} was not found': CONNECTION,
  'Failed to connect to Xtream server': CONNECTION,
  'The request timed out': CONNECTION,
  'The connection ended before the file did': CONNECTION,
  'The provider sent nothing': CONNECTION,
  'No secure connection to {{host}}': TLS,
  'The certificate of {{host}} is not valid': TLS,
  '{{host}} answered with HTTP {{status}}': 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.HTTP_ERROR',
  'Requests to {{host}} are not allowed here': 'HOST.PRIVATE_NETWORK',
  'Only with TIVOX_ALLOWED_HOSTS may {{host}} be asked': 'HOST.NOT_ALLOWED',
  'This guide comes from a private network': 'HOST.PRIVATE_NETWORK',
  "The answer of {{host}} can't be read": 'HOST.UNREADABLE',
  '{{host}} did not answer with valid data': 'HOST.UNREADABLE',
  '{{host}} redirects to nowhere': 'HOST.UNREADABLE',
  'The answer of {{host}} is larger than {{size}} MiB': 'HOST.TOO_LARGE',
  'The answer of {{host}} holds too much': 'HOST.TOO_LARGE',
  'The playlist holds too many channels': 'HOST.TOO_LARGE',
  'The account has expired': 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.EXPIRED',
  'The server does not accept the account': 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.INACTIVE',
  'The server did not send a list': 'HOST.UNREADABLE',

  'This is neither a web address nor the full path of a file': 'SETTINGS.EPG_URL_ERROR',
  'This web address is not valid': 'HOME.SOURCE_FORM.INVALID_URL',
  'Only http and https addresses can be asked': 'HOME.SOURCE_FORM.INVALID_URL',
  'The file {{path}} was not found': 'HOST.FILE_UNREADABLE',
  "The file {{path}} can't be read": 'HOST.FILE_UNREADABLE',
  'The guide is packed twice': 'HOST.NO_GUIDE',
  "The guide is damaged: it can't be unpacked": 'HOST.NO_GUIDE',
  'The guide is incomplete: it breaks off before its end': 'HOST.NO_GUIDE',
  'The guide names no channels': 'HOST.NO_GUIDE',
  'This is no programme guide in the XMLTV format': 'HOST.NO_GUIDE',
  'The guide is too large': 'HOST.TOO_LARGE',
  'There is not enough room on the disk for this guide': 'STORAGE.FULL',

  'The provider refused the download ({{status}})': 'HOST.DOWNLOAD_REFUSED',
  'The provider gave no address for the file': 'HOST.NO_LINK',
  'The provider no longer has the file': 'PORTALS.CONTENT_NOT_AVAILABLE',
  'The provider sent a playlist instead of the file': 'PLAYBACK_DIAGNOSTICS.SENT_TEXT',
  'The provider sent a message instead of the file': 'PLAYBACK_DIAGNOSTICS.SENT_TEXT',
  'The provider sent another file than before': 'HOST.OTHER_FILE',
  'The disk is full': 'HOST.DISK_FULL',
  'The file is too large for this disk': 'HOST.TOO_LARGE',
  "The folder {{folder}} isn't there": 'HOST.FOLDER_UNUSABLE',
  "The folder {{folder}} can't be written to": 'HOST.FOLDER_UNUSABLE',

  'The player was closed': 'DOWNLOADS.STATUS.INTERRUPTED',
  'Tivox was ended during the recording': 'DOWNLOADS.STATUS.INTERRUPTED',
  'The stream has ended': 'EMBEDDED_MPV.PLAYER.STREAM_ENDED',
  'Nothing was received': CONNECTION,
  'This stream can not be recorded': 'EMBEDDED_MPV.PLAYER.RECORDING_FAILED',

  "The stream can't be played": 'PLAYBACK_DIAGNOSTICS.NETWORK_ERROR.TITLE',
  '{{program}}: the option {{option}} is refused': 'HOST.OPTION_REFUSED',
  '{{program}} was not found': 'HOST.PLAYER_NOT_STARTED',
  '{{program}} can not be started': 'HOST.PLAYER_NOT_STARTED',
  '{{program}} does not take its arguments': 'HOST.PLAYER_NOT_STARTED',

  'Port {{port}} is taken by another program. Choose another port for the remote control.':
    'HOST.PORT_UNUSABLE',
  "The remote control can't use port {{port}}: {{reason}}": 'HOST.PORT_UNUSABLE',
} as const;

/**
 * The English sentences themselves, placeholders included, so a misspelt one does not compile.
 */
export type HostText = keyof typeof HOST_TEXTS;

/**
 * The compiler does not check that `values` has a member for each placeholder; one left out
 * appears as the word 'undefined'.
 */
export function hostText(text: HostText, values: Record<string, string | number> = {}): string {
  // A function as replacement puts values in literally; in a replacement string, a value with '$&'
  // would be expanded.
  return text.replace(/\{\{(\w+)\}\}/g, (_, name: string) => String(values[name]));
}

/**
 * Built at the first call of `readHostText` and kept, as the table never changes.
 */
let patterns: { pattern: RegExp; key: string }[] | undefined;

/** Undefined for what the host only passes on, such as the words of a provider. */
export function readHostText(text: string): { key: string; params: Record<string, string> } | undefined {
  // Escaping comes first, or it would also hit the parentheses of the groups. '({{status}})'
  // becomes '\((?<status>.+)\)'. Only dots and parentheses are escaped, so a sentence with another
  // special character, such as a question mark, needs it added here. A placeholder may stand only
  // once in a sentence, since group names must differ.
  patterns ??= Object.entries(HOST_TEXTS).map(([english, key]) => ({
    key,
    pattern: new RegExp(`^${english.replace(/[.()]/g, '\\$&').replace(/\{\{(\w+)\}\}/g, '(?<$1>.+)')}$`),
  }));
  // 'The host tv.example was not found' also fits '{{program}} was not found'; it gets the right
  // key only because the sentence about hosts stands earlier in the table.
  for (const { pattern, key } of patterns) {
    // The dot does not match line breaks, so a text whose value spans lines is not recognised.
    const match = pattern.exec(text);
    // A sentence without placeholders has no groups; spreading undefined then gives empty
    // `params`.
    if (match) return { key, params: { ...match.groups } };
  }
  return undefined;
}
