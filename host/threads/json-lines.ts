const ROWS_IN_A_LINE = 500;
const LINE_END = '\n'.charCodeAt(0);

/** Rows in JSON, some on each line, so that a thread can read them bit by bit. */
export function toJsonLines(rows: readonly object[]): Uint8Array {
  let lines = '';
  for (let at = 0; at < rows.length; at += ROWS_IN_A_LINE) {
    lines += `${JSON.stringify(rows.slice(at, at + ROWS_IN_A_LINE))}\n`;
  }
  return new TextEncoder().encode(lines);
}

/** The rows of one line after the other. */
export function* readJsonLines(lines: Uint8Array): Generator<object[]> {
  const decoder = new TextDecoder();
  for (let at = 0; at < lines.length;) {
    const end = lines.indexOf(LINE_END, at);
    yield JSON.parse(decoder.decode(lines.subarray(at, end))) as object[];
    at = end + 1;
  }
}
