/*
 * Opens a film that is left to the media element, then aborts the signal and checks that the
 * element has let go of its source.
 */
import { expect, it, vi } from 'vitest';
import { openStream } from './open-stream';

it('leaves no connection to the provider behind when a film ends that the browser plays by itself', async () => {
  const video = document.createElement('video');
  vi.spyOn(video, 'play').mockResolvedValue();
  const load = vi.spyOn(video, 'load').mockReturnValue();
  const engine = new AbortController();
  const url = 'http://tv.example/film.mp4';
  const ignore = (): void => undefined;
  await openStream({
    ...{ media: video, url, isLive: false, startTime: 0, player: 'html5', signal: engine.signal },
    ...{ onIssue: ignore, onTracksChange: ignore, onRestart: ignore },
  });
  expect(video.src).toBe(url);
  expect(load).not.toHaveBeenCalled();
  engine.abort();
  // Removing the attribute does not stop a running download by itself; the call of `load` after it
  // makes the element drop the old source.
  expect(video.hasAttribute('src')).toBe(false);
  expect(load).toHaveBeenCalledOnce();
});
