import type { PlaylistMeta } from '~common/playlists/playlist';
import { BrowserDatabase } from '~/core/storage/browser-database';
import { PlaylistWriteLocks } from '../records/playlist-locks';
import { M3uIntake } from './m3u-intake';
import type { PlaylistRefresh } from './playlist-storage';
import { type IntakeAnswer, type IntakeRequest, toFailureRecord } from './worker-answer';

// Reads and stores M3U lists for the web version: the record of a large one would hold up a page for a second.

addEventListener('message', async ({ data }: MessageEvent<IntakeRequest>) => {
  const intake = new M3uIntake(new BrowserDatabase(), new PlaylistWriteLocks(), data.backendUrl);
  let answer: IntakeAnswer<PlaylistMeta | PlaylistRefresh>;
  try {
    answer = { result: await ('add' in data ? intake.add(data.add) : intake.refresh(data.refresh)) };
  } catch (error) {
    answer = { failure: toFailureRecord(error) };
  }
  postMessage(answer);
});
