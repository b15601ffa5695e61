/**
 * Turns the text of a subtitle file into cues in order of their start. Only a timing line begins a
 * cue, so numbers, headers and notes between cues fall away without rules of their own.
 */
export interface SubtitleCue {
  startSeconds: number;
  endSeconds: number;
  text: string;
}

const TIME = String.raw`(?:\d{1,3}:)?\d{1,2}:\d{1,2}[.,]\d{1,3}`;
const TIMING_LINE = new RegExp(String.raw`^\s*(${TIME})\s*-->\s*(${TIME})`);
const INLINE_TIME = /<\d{1,3}:\d{2}:\d{2}[.,]\d{1,3}>/g;

/** Reads SubRip and WebVTT: in both, cues are timing lines with the text below them. */
export function parseSubtitleCues(content: string): SubtitleCue[] {
  const lines = content.split(/\r\n|\r|\n/);
  const cues: SubtitleCue[] = [];
  for (let at = 0; at < lines.length; at++) {
    const timing = TIMING_LINE.exec(lines[at]);
    if (!timing) continue;
    const [startSeconds, endSeconds] = timing.slice(1).map(secondsOf);
    const textLines: string[] = [];
    // Moves the outer loop past the text too; a blank line or the end of the file stops it.
    while (lines[at + 1]?.trim()) textLines.push(lines[++at]);
    const text = textLines.join('\n').replace(INLINE_TIME, '').trim();
    if (text && endSeconds > startSeconds) cues.push({ startSeconds, endSeconds, text });
  }
  return cues.sort((a, b) => a.startSeconds - b.startSeconds);
}

/** Of `1:02:03.5`, `02:03,500` and the like. */
function secondsOf(time: string): number {
  // `1:02:03.5` goes from 1 to 62 to 3723.5 seconds.
  return time
    .replace(',', '.')
    .split(':')
    .reduce((sum, part) => sum * 60 + Number(part), 0);
}
