/*
 * Lets hls.js play a film that is read by time: the playlist is made up from the film's time
 * marks, and each piece it names is answered by a read of the film. The library makes its own
 * loaders from the class returned here, and all of them share the one film. A load ends in one
 * callback at most, as `isRunning` is cleared before either is called, and also by an abort.
 */
import type {
  FragmentLoaderContext,
  HlsConfig,
  Loader,
  LoaderCallbacks,
  LoaderConfiguration,
  LoadStats,
  PlaylistLoaderContext,
} from 'hls.js';
import { type FilmByTime, RangeRefusal } from './film-by-time';

type Context = PlaylistLoaderContext | FragmentLoaderContext;

/** Lets the HLS library read a film as if it came in segments. */
export function filmLoader(film: FilmByTime, Stats: typeof LoadStats): HlsConfig['loader'] {
  class FilmLoader implements Loader<Context> {
    context: Context | null = null;
    readonly stats = new Stats();
    private isRunning = false;

    load(context: Context, _: LoaderConfiguration, callbacks: LoaderCallbacks<Context>): void {
      const { stats } = this;
      this.context = context;
      this.isRunning = true;
      stats.loading.start = performance.now();
      // The list gives no first number, so pieces count from 0 and `sn` is the index of the part.
      const answer =
        'frag' in context ? film.read(Number(context.frag.sn)) : Promise.resolve(playlistOf(film));
      answer.then(
        (data) => {
          if (!this.isRunning) return;
          this.isRunning = false;
          stats.loading.first = stats.loading.end = performance.now();
          stats.loaded = stats.total = typeof data === 'string' ? data.length : data.byteLength;
          callbacks.onSuccess({ url: context.url, data }, stats, context, null);
        },
        (error: unknown) => {
          if (!this.isRunning) return;
          this.isRunning = false;
          const code = error instanceof RangeRefusal ? error.status : 0;
          callbacks.onError({ code, text: '' }, context, null, stats);
        },
      );
    }

    abort(): void {
      // A loader that is done leaves the film alone, which another one may be reading.
      if (!this.isRunning) return;
      this.isRunning = false;
      this.stats.aborted = true;
      film.stop();
    }

    destroy(): void {
      this.abort();
    }
  }
  return FilmLoader as unknown as HlsConfig['loader'];
}

function playlistOf({ times }: FilmByTime): string {
  // Times of 0, 9.5 and 20 give piece 0 with 9.500 seconds and piece 1 with 10.500.
  const parts = times
    .slice(1)
    .flatMap((end, part) => [`#EXTINF:${(end - times[part]).toFixed(3)},`, `${part}`]);
  const head = ['#EXTM3U', '#EXT-X-VERSION:3', '#EXT-X-PLAYLIST-TYPE:VOD', '#EXT-X-TARGETDURATION:30'];
  return [...head, ...parts, '#EXT-X-ENDLIST'].join('\n');
}
