/*
 * Times how long a stream needs until its picture moves, through the engine of the page and
 * through a bare library in that same page. One table of pairs yields the measurements, and their
 * `run` and `reference` both go through `timeToPicture`, so the two sides are timed alike. `setUp`
 * has to come first: it lets the page play, then adds both libraries as scripts and the `#bare`
 * element in which they play.
 */
import type BareHls from 'hls.js';
import type { Measurement } from '../measurement.ts';
import { endVisit, visitWeb, type Visit } from './visit.ts';

interface Libraries {
  Hls: typeof BareHls;
  videojs: (video: HTMLVideoElement, options: object) => { dispose(): void };
}

/** Plays a stream in the engine of `/dev/player`, or in the library alone; answers the milliseconds to a moving picture. */
const timeToPicture = ({ page, demo }: Visit, starts: 'engine' | 'hls.js' | 'video.js'): Promise<number> =>
  page.evaluate(
    async ([src, program]) => {
      const { Hls, videojs } = window as unknown as Libraries;
      const place =
        (program !== 'engine' && document.querySelector('#bare')) || document.querySelector('.stage');
      // Remembered so that the loop below can tell the engine's new video from the one that was
      // playing before the click.
      const before = place?.querySelector('video');
      let end = (): void => undefined;
      const begin = performance.now();
      if (program === 'engine') {
        document.querySelector<HTMLElement>('[name=again]')?.click();
      } else {
        const video = document.createElement('video');
        place?.append(video);
        if (program === 'video.js') {
          const player = videojs(video, {
            autoplay: true,
            sources: [{ src, type: 'application/x-mpegURL' }],
          });
          // Disposing also takes the video out of `#bare`, as `video.remove()` does for the other
          // library, so the next run finds that place empty.
          end = () => player.dispose();
        } else {
          const hls = new Hls();
          hls.loadSource(src);
          hls.attachMedia(video);
          void video.play();
          end = () => {
            hls.destroy();
            video.remove();
          };
        }
      }
      let video = place?.querySelector('video');
      // A bare library passes at once, because its video was appended above. The engine may put
      // its video in later, so the page is asked again after each timer.
      while (!video || video === before) {
        await new Promise((later) => setTimeout(later));
        video = place?.querySelector('video');
      }
      const picture = (): Promise<number> =>
        new Promise((shown) => video.requestVideoFrameCallback((_, { mediaTime }) => shown(mediaTime)));
      const first = await picture();
      // A frame may be shown again while playback stalls. Media times of 0, 0 and 0.04 end the
      // wait at the third picture.
      while ((await picture()) === first);
      const time = performance.now() - begin;
      // Comes after the time is taken, so the clean-up isn't counted. For the engine it does
      // nothing.
      end();
      return time;
    },
    [`${demo}/stream/0.m3u8`, starts] as const,
  );

export const measurement = (
  [
    ['videojs', 'video.js'],
    ['html5', 'hls.js'],
    ['artplayer', 'hls.js'],
  ] as const
).map(([engine, library]): Measurement<Visit> => ({
  name: `To the first moving picture in ${engine}, against ${library} alone`,
  async setUp() {
    const visit = await visitWeb();
    const { page, demo } = visit;
    await page.goto(`/dev/player?${new URLSearchParams({ engine, src: `${demo}/stream/0.m3u8` })}`);
    // A `currentTime` of 0 is falsy, so this waits until playback has really moved on.
    await page.waitForFunction(() => document.querySelector('video')?.currentTime);
    for (const file of ['hls.js/dist/hls.min.js', 'video.js/dist/video.min.js']) {
      await page.addScriptTag({ path: `node_modules/${file}` });
    }
    await page.evaluate(() =>
      document.body.append(Object.assign(document.createElement('div'), { id: 'bare' })),
    );
    return visit;
  },
  run: (visit) => timeToPicture(visit, 'engine'),
  answersTime: true,
  limit: { times: 1.3, reference: (visit) => timeToPicture(visit, library) },
  tearDown: endVisit,
}));
