import { decodeText } from '~common/text/decode-text';
import { parseSubtitleCues, type SubtitleCue } from './subtitle-cues';

const SUBTITLE_FILE_EXTENSIONS = ['.srt', '.vtt'];

export interface SubtitleFile {
  name: string;
  cues: readonly SubtitleCue[];
}

/** Lets the user choose a subtitle file; null when nothing can be shown of it. */
export async function pickSubtitleFile(): Promise<SubtitleFile | null> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = SUBTITLE_FILE_EXTENSIONS.join();
  const chosen = new Promise((resolve) => input.addEventListener('change', resolve, { once: true }));
  input.click();
  await chosen;
  const file = input.files?.[0];
  if (!file || !SUBTITLE_FILE_EXTENSIONS.some((ending) => file.name.trim().toLowerCase().endsWith(ending)))
    return null;
  try {
    const cues = parseSubtitleCues(decodeText(new Uint8Array(await file.arrayBuffer())));
    return cues.length > 0 ? { name: file.name, cues } : null;
  } catch {
    // It went while it was being read.
    return null;
  }
}
