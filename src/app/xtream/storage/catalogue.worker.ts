import { toFailureRecord } from '~/playlists/storage/worker-answer';
import { readSection, type SectionRequest } from './catalogue-reading';

// Reads the lists of a server for the web version: a large one would hold up a page for seconds.
addEventListener('message', async ({ data }: MessageEvent<SectionRequest>) => {
  try {
    for await (const part of readSection(data)) postMessage(part);
    postMessage('end');
  } catch (error) {
    postMessage({ failure: toFailureRecord(error) });
  }
});
