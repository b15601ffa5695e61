import type Hls from 'hls.js';
import workerFile from 'hls.js/dist/hls.worker.js' with { loader: 'file' };
import { createHlsDiagnostic, classifyHlsError } from '../../diagnostics/hls-error';
import {
  createDeclaredCodecDiagnostic,
  mediaSourceSupportsType,
} from '../../diagnostics/media-element-error';
import { collectStreamCodecs } from '../../diagnostics/stream-facts';
import { formatQualityLevelLabels } from '../tracks/quality-level-labels';
import { trackLabel, type StreamTracks } from '../tracks/stream-tracks';
import { metadataOf, type StreamRequest } from './stream-request';

const MIME_TYPE = 'application/x-mpegURL';

export async function openHls(request: StreamRequest): Promise<StreamTracks | null> {
  const { default: Hls } = await import('hls.js');
  const { media, url, startTime, signal, onIssue, onTracksChange } = request;
  if (signal.aborted || !Hls.isSupported()) return null;
  const hls = new Hls({
    startPosition: startTime || -1,
    workerPath: new URL(workerFile, document.baseURI).href,
  });
  signal.addEventListener('abort', () => hls.destroy());

  // The library forgets those that the browser cannot play.
  let declaredLevels: readonly unknown[] = [];
  hls.on(Hls.Events.MANIFEST_LOADED, (_, { levels }) => (declaredLevels = levels));
  hls.on(Hls.Events.MANIFEST_PARSED, (_, { levels }) => {
    const audioCodecs = levels.flatMap(({ audioCodec }) => audioCodec ?? []);
    const videoCodecs = levels.flatMap(({ videoCodec }) => videoCodec ?? []);
    const metadata = metadataOf(request, MIME_TYPE, { audioCodecs, videoCodecs });
    const issue = createDeclaredCodecDiagnostic(metadata, mediaSourceSupportsType);
    if (issue) onIssue(issue);
  });
  hls.on(Hls.Events.ERROR, (_, error) => {
    const metadata = metadataOf(request, MIME_TYPE, collectStreamCodecs([...declaredLevels, ...hls.levels]));
    const issue = createHlsDiagnostic(classifyHlsError(error), metadata);
    if (issue) onIssue(issue);
  });
  for (const name of [
    Hls.Events.AUDIO_TRACKS_UPDATED,
    Hls.Events.AUDIO_TRACK_SWITCHING,
    Hls.Events.LEVELS_UPDATED,
    Hls.Events.LEVEL_SWITCHED,
  ] as const) {
    hls.on(name, onTracksChange);
  }
  hls.loadSource(url);
  hls.attachMedia(media);
  return tracksOf(hls);
}

function tracksOf(hls: Hls): StreamTracks {
  return {
    audio: {
      list: () =>
        hls.audioTracks.map(({ name, lang }, id) => ({
          id,
          label: trackLabel('Audio', id, name, lang),
          selected: id === hls.audioTrack,
        })),
      select: (id) => {
        if (hls.audioTracks[id]) hls.audioTrack = id;
      },
    },
    quality: {
      list: () =>
        formatQualityLevelLabels(hls.levels).map((label, id) => ({
          id,
          label,
          selected: id === hls.manualLevel,
        })),
      select: (id) => {
        if (id === -1 || hls.levels[id]) hls.nextLevel = id;
      },
    },
    readStats: () => {
      const level = hls.levels.at(hls.currentLevel >= 0 ? hls.currentLevel : hls.loadLevel);
      const audio = hls.audioTracks.at(hls.audioTrack);
      return {
        container: 'HLS',
        width: level?.width,
        height: level?.height,
        nominalFps: level?.frameRate,
        streamBitrateBps: level?.bitrate,
        videoCodec: level?.videoCodec,
        audioCodec: audio?.audioCodec ?? level?.audioCodec,
        audioBitrateBps: audio?.bitrate,
        audioChannels: audio?.channels,
      };
    },
  };
}
