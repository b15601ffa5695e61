/*
 * Sets the address as the source of the media element and empties the element when the signal
 * aborts. There are no tracks to report.
 */
import { emptyMediaElement } from '../../media-element/media-element';
import { NO_TRACKS, type StreamTracks } from '../tracks/stream-tracks';
import type { StreamRequest } from './stream-request';

/** Leaves the stream to the media element. */
export function openPlainly({ media, url, signal }: StreamRequest): StreamTracks {
  signal.addEventListener('abort', () => emptyMediaElement(media));
  media.src = url;
  return NO_TRACKS;
}
