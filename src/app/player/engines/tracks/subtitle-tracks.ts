import type { PlayerTrack } from '../../controller/player-controller';
import { trackLabel, type TrackList } from './stream-tracks';
import { subtitlesFor } from './subtitle-choice';

interface SubtitleOptions {
  /** The user's setting. It counts until a choice is made for this stream. */
  areWanted(): boolean;
  /** Of the program. */
  language(): string;
  /** The engine has a menu of its own, which counts once the stream plays. */
  hasOwnMenu: boolean;
  onChange(): void;
}

/**
 * The subtitles of a media element. Player libraries put those of a stream there as well, and load and show what is
 * switched on there.
 */
export class SubtitleTracks implements TrackList {
  private readonly ids = new WeakMap<TextTrack, number>();
  private nextId = 0;
  /** What the user wants for this stream; null: none. */
  private choice?: TextTrack | null;
  private shown?: TextTrack;
  /** Shown by the stream itself. */
  private marked?: TextTrack;
  private isLeftToMenu = false;

  constructor(
    private readonly video: HTMLMediaElement,
    private readonly options: SubtitleOptions,
    signal: AbortSignal,
  ) {
    const onChange = (): void => {
      this.applySetting();
      options.onChange();
    };
    for (const name of ['addtrack', 'removetrack', 'change']) {
      video.textTracks.addEventListener(name, onChange, { signal });
    }
    if (options.hasOwnMenu) {
      video.addEventListener('playing', () => (this.isLeftToMenu = true), { once: true, signal });
    }
  }

  list(): PlayerTrack[] {
    return this.tracks().map((track) => {
      const id = this.idOf(track);
      const label = trackLabel(track.label, track.language);
      return { id, label, selected: track.mode === 'showing' };
    });
  }

  /** -1: off. */
  select(id: number): void {
    const chosen = this.tracks().find((track) => this.idOf(track) === id);
    if (chosen || id === -1) this.choose(chosen);
  }

  choose(track: TextTrack | undefined): void {
    this.choice = track ?? null;
    this.show(track);
  }

  private show(chosen: TextTrack | undefined): void {
    this.shown = chosen;
    for (const track of this.tracks()) {
      const mode = track === chosen ? 'showing' : 'disabled';
      if (track.mode !== mode) track.mode = mode;
    }
  }

  /** To be called when the user's setting changes, too. */
  applySetting(): void {
    if (this.isLeftToMenu) return;
    const tracks = this.tracks();
    const isShown = (track: TextTrack): boolean => track.mode === 'showing';
    if (!this.shown) this.marked = markedOf(this.video, tracks) ?? this.marked;
    const wanted = this.choice === undefined ? this.usualOf(tracks) : (this.choice ?? undefined);
    // Libraries may replace what was chosen by the same.
    const isThere = wanted === undefined || tracks.includes(wanted);
    if (isThere && tracks.some((track) => isShown(track) !== (track === wanted))) this.show(wanted);
  }

  private usualOf(tracks: readonly TextTrack[]): TextTrack | undefined {
    if (!this.options.areWanted()) return undefined;
    const offered = tracks.map((track) => ({
      track,
      language: track.language,
      isMarked: track === this.marked,
    }));
    return subtitlesFor(this.options.language(), offered)?.track;
  }

  private tracks(): TextTrack[] {
    return [...this.video.textTracks].filter(({ kind }) => kind === 'subtitles' || kind === 'captions');
  }

  private idOf(track: TextTrack): number {
    const id = this.ids.get(track) ?? this.nextId++;
    this.ids.set(track, id);
    return id;
  }
}

/** By the stream. Browsers may show one more of their own accord, so what is shown tells only where there is no default. */
function markedOf(video: HTMLMediaElement, tracks: readonly TextTrack[]): TextTrack | undefined {
  const defaults = [...video.querySelectorAll('track')].filter((element) => element.default);
  return (
    tracks.find((track) => defaults.some((element) => element.track === track)) ??
    tracks.find(({ mode }) => mode === 'showing')
  );
}
