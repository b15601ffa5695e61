export interface EmbeddedMpvOption {
  key: string;
  value: string;
}

/** What validation finds wrong; a list is absent when it would be empty. */
export interface EmbeddedMpvOptionErrors {
  /** Lines that are no `key=value`. */
  invalidLines?: string[];
  forbiddenKeys?: string[];
}

/** The program sets these itself; changed, the player would open its own window, end, or read other files. */
export const EMBEDDED_MPV_FORBIDDEN_OPTION_KEYS: readonly string[] = [
  'wid',
  'vo',
  'force-window',
  'input-ipc-server',
  'idle',
  'keep-open',
  'config',
  'include',
  'terminal',
];

/** The lines that a user typed, or the items of a list, without blank ones. */
export function splitOptionLines(value: unknown): string[] {
  const lines = typeof value === 'string' ? value.split('\n') : Array.isArray(value) ? value.map(String) : [];
  return lines.map((line) => line.trim()).filter((line) => line !== '');
}

export function normalizeExternalPlayerArguments(value: unknown): string {
  return splitOptionLines(value).join('\n');
}

/** Reads `key=value`; the key may be written as on a command line, `--key=value`. */
export function parseEmbeddedMpvOptionLine(line: string): EmbeddedMpvOption | undefined {
  const [, key, value] = /^\s*(?:--)?([a-z\d][\w-]*)\s*=(.*)$/is.exec(line) ?? [];
  return value?.trim() ? { key, value: value.trim() } : undefined;
}

export function parseEmbeddedMpvExtraOptions(value: unknown): EmbeddedMpvOption[] {
  return splitOptionLines(value)
    .map(parseEmbeddedMpvOptionLine)
    .filter((option) => option !== undefined);
}

export function normalizeEmbeddedMpvExtraOptions(value: unknown): string {
  return splitOptionLines(value)
    .map((line) => {
      const option = parseEmbeddedMpvOptionLine(line);
      return option ? `${option.key}=${option.value}` : line;
    })
    .join('\n');
}

/** Nothing when every line is an option that the user may set. */
export function validateEmbeddedMpvExtraOptions(value: unknown): EmbeddedMpvOptionErrors | null {
  const text = typeof value === 'string' ? value : '';
  const invalidLines = splitOptionLines(text).filter((line) => !parseEmbeddedMpvOptionLine(line));
  const keys = new Set(parseEmbeddedMpvExtraOptions(text).map((option) => option.key));
  const forbiddenKeys = [...keys].filter((key) => EMBEDDED_MPV_FORBIDDEN_OPTION_KEYS.includes(key));
  if (invalidLines.length + forbiddenKeys.length === 0) return null;
  return {
    ...(invalidLines.length > 0 && { invalidLines }),
    ...(forbiddenKeys.length > 0 && { forbiddenKeys }),
  };
}
