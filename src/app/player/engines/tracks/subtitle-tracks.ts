import type { PlayerTrack } from '../../controller/player-controller';
import { trackLabel, type TrackList } from './stream-tracks';

interface SubtitleOptions {
  /** The user's setting. It counts until a choice is made for this stream. */
  areWanted(): boolean;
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
  /** Whether the user wants subtitles for this stream. */
  private choice?: boolean;
  /** Shown by the stream itself, until the setting hid it. */
  private hidden?: TextTrack;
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
    this.choice = track !== undefined;
    this.show(track);
  }

  private show(chosen: TextTrack | undefined): void {
    this.hidden = undefined;
    for (const track of this.tracks()) {
      const mode = track === chosen ? 'showing' : 'disabled';
      if (track.mode !== mode) track.mode = mode;
    }
  }

  /** To be called when the user's setting changes, too. */
  applySetting(): void {
    const areWanted = this.choice ?? this.options.areWanted();
    if (this.isLeftToMenu) return;
    const tracks = this.tracks();
    const shown = tracks.find(({ mode }) => mode === 'showing');
    const { hidden } = this;
    if (shown && !areWanted) {
      this.show(undefined);
      this.hidden = shown;
    } else if (hidden && !shown && areWanted && tracks.includes(hidden)) {
      this.show(hidden);
    }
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
