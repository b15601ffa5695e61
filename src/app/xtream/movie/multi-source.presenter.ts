import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type {
  ExternalPlayerSession,
  PlaybackContentInfo,
  PlaybackPosition,
} from '~common/players/player-records';
import { isWebPlayer } from '~common/settings/settings-rules';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsStore } from '~/core/settings/settings.store';
import { createPrimaryActionState, hasResumablePosition } from '~/library/positions/resumable-position';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import { providedValue } from '~/player/movie-copies/vod-failover-score';
import type { VodSourceCandidate } from '~/player/movie-copies/vod-source';
import { MultiSourceService } from '../movie-copies/multi-source.service';

/** What plays on the movie page. */
export interface MoviePagePlayback {
  inlinePlayback: Signal<ResolvedPlayback | null>;
  /** The mpv or VLC that plays this film. */
  matchedExternalPlayback: Signal<ExternalPlayerSession | null>;
  /** Where the copy on screen was left. */
  routePlaybackPosition: Signal<PlaybackPosition | null>;
  /** Where whichever copy plays was last. */
  vodPlaybackPosition: Signal<PlaybackPosition | null>;
  /** Answers whether the stream has reached the place where it was to begin. */
  handleInlineTimeUpdate(update: { currentTime: number; duration: number }): boolean;
}

export interface MoviePageBindings {
  /** These two name the copy on screen. */
  playlistId: Signal<string | null | undefined>;
  routeContentId: Signal<number>;
  playback: MoviePagePlayback;
}

export interface ActiveSourceCaption {
  /** Playlist, quality and container of the copy that plays. */
  source: string;
  /** How many other playlists have the film. */
  alternativeCount: number;
}

const NOTICE_MS = 10_000;

/** What a movie page shows of the film's copies, and what its player tells them. */
@Injectable()
export class MultiSourcePresenter {
  private readonly copies = inject(MultiSourceService);
  private readonly settings = inject(SettingsStore);
  private readonly positions = inject(PORTAL_PLAYBACK_POSITIONS);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();

  private readonly page = signal<MoviePageBindings | null>(null);
  private readonly playbackFailed = signal(false);
  private readonly inlineTimeSeen = signal(false);
  private readonly activeCopy = computed(() => this.copies.sources().find((copy) => copy.isActive));

  /** Whether a picture really runs. */
  readonly playbackLive = computed(() => {
    const playback = this.page()?.playback;
    if (playback?.inlinePlayback()) return this.inlineTimeSeen() && !this.playbackFailed();
    return ['opened', 'playing'].includes(playback?.matchedExternalPlayback()?.status ?? '');
  });

  /** The copy that plays or is chosen, unless it is the one on screen. */
  readonly activeAlternativeSource = computed<PlaybackContentInfo | null>(() => {
    const copy = this.activeCopy();
    const isShown =
      copy?.playlistId === this.page()?.playlistId() && copy?.contentId === this.page()?.routeContentId();
    if (!copy || isShown) return null;
    return { playlistId: copy.playlistId, contentXtreamId: copy.contentId, contentType: 'vod' };
  });

  readonly activeSourceCaption = computed<ActiveSourceCaption | null>(() => {
    const copy = this.activeCopy();
    if (!copy || !this.playbackLive()) return null;
    const name = sanitizePlaylistTitle(copy.playlistName, copy.playlistId);
    return {
      source: [name, providedValue(copy.quality), providedValue(copy.container)].filter(Boolean).join(' · '),
      alternativeCount: this.copies.alternativePlaylistCount(),
    };
  });

  /** Other players don't tell when a stream fails. */
  readonly autoFailoverSupported = computed(() => isWebPlayer(this.settings.player()));

  private readonly primaryAction = createPrimaryActionState({
    sources: this.copies.sources,
    routePlaylistId: computed(() => this.page()?.playlistId()),
    routeContentId: computed(() => this.page()?.routeContentId()),
    routePosition: computed(() => this.page()?.playback.routePlaybackPosition()),
    livePosition: computed(() => this.page()?.playback.vodPlaybackPosition()),
    load: (copy) => this.positionFor(copy),
  });
  /** Where the main button resumes the film; null when it doesn't. */
  readonly resumeSeconds = computed(() =>
    this.primaryAction.hasPosition() ? (this.primaryAction.position()?.positionSeconds ?? null) : null,
  );
  /** Whether the main button plays another copy than the one on screen. */
  readonly primaryIsPinnedCopy = computed(() => this.primaryAction.foreignPin() !== null);

  bind(page: MoviePageBindings): void {
    this.page.set(page);
  }

  /** Where a copy was left, in seconds; null when it begins anew. */
  async resumeSecondsFor(copy: VodSourceCandidate): Promise<number | null> {
    const position = await this.positionFor(copy);
    return position && hasResumablePosition(position) ? position.positionSeconds : null;
  }

  /** The page has started its own copy. */
  beginPlayback(): void {
    this.playbackFailed.set(false);
    this.reset();
  }

  /** Another stream begins, of which no picture was seen yet. */
  reset(): void {
    this.inlineTimeSeen.set(false);
  }

  async playFromSource(sourceId: string): Promise<void> {
    if (await this.copies.play(sourceId)) this.playbackFailed.set(false);
  }

  pinSource(sourceId: string): void {
    void this.copies.togglePin(sourceId);
  }

  checkSource(sourceId: string): void {
    void this.copies.check(sourceId);
  }

  async setAutoFailover(vodAutoFailover: boolean): Promise<void> {
    try {
      await this.settings.updateSettings({ vodAutoFailover });
    } catch {
      const text = 'SETTINGS.SETTINGS_SAVE_FAILED';
      this.notices.show(text, { action: 'CLOSE', duration: NOTICE_MS, error: true });
    }
  }

  /** Tells the user when another copy goes on, with a way back. */
  async onPlaybackFailed(): Promise<void> {
    this.playbackFailed.set(true);
    const change = await this.copies.failover();
    if (!change) return;
    const text = this.translate('PORTALS.MULTI_SOURCE.SWITCHED_TO', { playlist: change.playlistName });
    const warning = change.audioMayDiffer
      ? ` — ${this.translate('PORTALS.MULTI_SOURCE.SWITCH_AUDIO_WARNING')}`
      : '';
    this.notices.show(text + warning, {
      action: 'PORTALS.MULTI_SOURCE.UNDO',
      onAction: () => void this.copies.playPrevious(),
      duration: NOTICE_MS,
    });
  }

  /** Keeps the place where another copy would go on. A stream that resumes begins at 0 and jumps. */
  handleInlineTimeUpdate(update: { currentTime: number; duration: number }): void {
    const playback = this.page()?.playback;
    if (!playback) return;
    this.playbackFailed.set(false);
    this.inlineTimeSeen.set(true);
    const hasArrived = playback.handleInlineTimeUpdate(update);
    this.copies.reportPosition(hasArrived ? update.currentTime : (playback.inlinePlayback()?.startTime ?? 0));
  }

  private positionFor(copy: { playlistId: string; contentId: number }): Promise<PlaybackPosition | null> {
    return this.positions.getPlaybackPosition(copy.playlistId, copy.contentId, 'vod');
  }
}
