import type { EmbeddedMpvSession, EmbeddedMpvTrack } from '../../../common/players/player-records.ts';
import { breakKindOfStatus, type BreakKind } from '../../../common/players/stream-break.ts';
import type { MpvProperties } from './mpv-messages.ts';

/** What the host knows of a session beside mpv's properties. */
export interface SessionFacts {
  isLive: boolean;
  /** The stream has played. Until then mpv's properties may be those of the one before. */
  hasStarted: boolean;
  failure?: Pick<EmbeddedMpvSession, 'error' | 'lost' | 'httpStatus'>;
  reconnect?: EmbeddedMpvSession['reconnect'];
  droppedFrames: number;
}

type SessionState = Omit<
  EmbeddedMpvSession,
  'id' | 'title' | 'streamUrl' | 'startedAt' | 'updatedAt' | 'recording'
>;

interface MpvTrack {
  id: number;
  type: 'video' | 'audio' | 'sub';
  title?: string;
  lang?: string;
  default?: boolean;
  selected?: boolean;
}

/** A session as the page sees it. */
export function sessionState(properties: MpvProperties, facts: SessionFacts): SessionState {
  const { isLive, hasStarted, failure, reconnect, droppedFrames } = facts;
  const own = hasStarted ? properties : {};
  const tracks = JSON.parse(own['track-list'] ?? '[]') as MpvTrack[];
  const audioTracks = tracksOf(tracks, 'audio');
  const subtitleTracks = tracksOf(tracks, 'sub');
  const duration = numberOf(own.duration);
  return {
    status: statusOf(own, facts),
    ...failure,
    positionSeconds: Math.max(0, numberOf(own['time-pos']) ?? 0),
    // That of a live stream grows.
    durationSeconds: isLive || !duration ? null : duration,
    volume: fromMpvVolume(numberOf(properties.volume) ?? 100),
    audioTracks,
    selectedAudioTrackId: selectedOf(audioTracks),
    subtitleTracks,
    selectedSubtitleTrackId: selectedOf(subtitleTracks),
    playbackSpeed: numberOf(properties.speed) ?? 1,
    aspectOverride: fromMpvAspect(numberOf(properties['video-aspect-override']) ?? -1),
    reconnect,
    videoWidth: numberOf(own.dwidth),
    videoHeight: numberOf(own.dheight),
    stats: {
      fps: numberOf(own['estimated-vf-fps']),
      videoBitrateBps: numberOf(own['video-bitrate']),
      audioBitrateBps: numberOf(own['audio-bitrate']),
      audioSampleRateHz: numberOf(own['audio-params/samplerate']),
      bufferedAheadSeconds: numberOf(own['demuxer-cache-duration']),
      droppedFrames:
        droppedFrames +
        (numberOf(own['frame-drop-count']) ?? 0) +
        (numberOf(own['decoder-frame-drop-count']) ?? 0),
      videoCodec: own['video-codec'],
      audioCodec: own['audio-codec-name'],
      audioChannels: own['audio-params/channels'],
      container: own['file-format'],
    },
  };
}

function statusOf(
  properties: MpvProperties,
  { hasStarted, failure, reconnect }: SessionFacts,
): SessionState['status'] {
  if (failure) return 'error';
  if (!hasStarted || reconnect) return 'loading';
  if (properties['eof-reached'] === 'yes') return 'ended';
  // mpv pauses by itself then, without saying so in `pause`.
  if (properties.pause === 'yes') return 'paused';
  return properties['paused-for-cache'] === 'yes' ? 'loading' : 'playing';
}

function tracksOf(tracks: readonly MpvTrack[], type: MpvTrack['type']): EmbeddedMpvTrack[] {
  return tracks
    .filter((track) => track.type === type)
    .map((track) => ({
      id: track.id,
      title: track.title,
      language: track.lang,
      defaultTrack: track.default,
      selected: track.selected,
    }));
}

const selectedOf = (tracks: readonly EmbeddedMpvTrack[]): number | null =>
  tracks.find(({ selected }) => selected)?.id ?? null;

function numberOf(text: string | undefined): number | undefined {
  const value = text ? Number(text) : NaN;
  return Number.isFinite(value) ? value : undefined;
}

/** mpv's volume grows with the cube, that of media elements evenly: both shall sound alike. */
export const toMpvVolume = (volume: number): number => 100 * Math.cbrt(Math.min(1, Math.max(0, volume)));

const fromMpvVolume = (volume: number): number => Math.round((volume / 100) ** 3 * 1000) / 1000;

const ASPECTS = ['16:9', '4:3', '21:9', '2.35:1'];

/** Its own `no` would mean square pixels. */
export function toMpvAspect(aspect: string): string {
  if (aspect === 'no') return '-1';
  if (!ASPECTS.includes(aspect)) throw new Error('There is no such aspect ratio');
  return aspect;
}

function fromMpvAspect(ratio: number): string {
  return ASPECTS.find((aspect) => Math.abs(valueOf(aspect) - ratio) < 0.01) ?? 'no';
}

function valueOf(aspect: string): number {
  const [width, height] = aspect.split(':').map(Number);
  return width / height;
}

/** By mpv's own words. */
const LOST: Partial<Record<string, EmbeddedMpvSession['lost']>> = {
  'loading failed': 'connection',
  'unrecognized file format': 'stream',
};

/** What mpv's error means, by the notes that it made on the way there, such as "HTTP error 404 Not Found". */
export function failureOf(error: string, notes: readonly string[]): SessionFacts['failure'] {
  const [, status] = /HTTP error (\d{3})/.exec(notes.join('\n')) ?? [];
  // mpv also calls it a format where a list of segments was refused.
  return status ? { error, lost: 'connection', httpStatus: Number(status) } : { error, lost: LOST[error] };
}

/** Of a stream that has played. What ends without a failure has lost its connection. */
export function breakKindOf(failure: SessionFacts['failure']): BreakKind {
  if (failure && failure.lost !== 'connection') return 'missing';
  const kind = breakKindOfStatus(failure?.httpStatus);
  // The server may still count the connection that was lost.
  return kind === 'refused' ? 'away' : kind;
}

/** A film that ends so long before its end was lost on the way. */
const LOST_SECONDS = 10;

/**
 * Where a film broke off that seems to have ended; nothing when it has. The place where it was lost `before` is its end,
 * whatever the length says: that may only be estimated.
 */
export function placeOfLoss(properties: MpvProperties, before?: number): number | undefined {
  const [place, duration] = [numberOf(properties['time-pos']) ?? 0, numberOf(properties.duration) ?? 0];
  const isEnd = duration - place < LOST_SECONDS || Math.abs(place - (before ?? -Infinity)) < LOST_SECONDS;
  return isEnd ? undefined : place;
}
