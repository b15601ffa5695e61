import {
  computed,
  DestroyRef,
  effect,
  inject,
  Injectable,
  Injector,
  type Signal,
  signal,
  untracked,
} from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { isWebPlayer } from '~common/settings/settings-rules';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import type { FilmCopies } from '~/player/movie-copies/film-copies';
import { MultiSourceController } from '~/player/movie-copies/multi-source-controller';
import { audioLanguagesDiffer } from '~/player/movie-copies/vod-failover-score';
import {
  type MultiSourceMovie,
  toRouteVodSource,
  type VodSourceCandidate,
} from '~/player/movie-copies/vod-source';
import { VodSourceDiscovery } from '~/player/movie-copies/vod-source-discovery.service';
import { VodSourcePinService } from '~/player/movie-copies/vod-source-pin.service';
import { buildMovieIdentityKey, buildPlaylistContentKey, mergeDiscoveredSources } from './discovered-sources';
import { VodSourceChecks } from './vod-source-checks';
import { VodSourcePins } from './vod-source-pins';
import { VodSourceResolver } from './vod-source-resolver.service';

/** What the movie page gives and does. */
export interface MultiSourceBindings {
  movie: Signal<MultiSourceMovie | null>;
  /** Whether a picture runs, here or in an external player. */
  playbackLive: Signal<boolean>;
  /** While an external player is being opened. */
  playbackStartBlocked: Signal<boolean>;
  /** Answers whether the playback has started. It must not start any more once `isCurrent` answers false. */
  startPlayback: (playback: ResolvedPlayback, isCurrent: () => boolean) => Promise<boolean>;
}

/** A copy that plays in place of another. */
export interface VodSourceSwitchNotice {
  playlistName: string;
  audioMayDiffer: boolean;
}

type SwitchOutcome = VodSourceSwitchNotice | 'superseded' | 'unresolvable';

/**
 * The copies of the film on a movie page: finds, checks and plays them, keeps the preferred one, and goes over to
 * another when one fails. Lives as long as the page; nothing here rejects.
 */
@Injectable()
export class MultiSourceService implements FilmCopies {
  private readonly injector = inject(Injector);
  private readonly lock = inject(ParentalLockService);
  private readonly discovery = inject(VodSourceDiscovery);
  private readonly resolver = inject(VodSourceResolver);
  private readonly pinStorage = inject(VodSourcePinService);
  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  private readonly checks = new VodSourceChecks();

  private readonly bindings = signal<MultiSourceBindings | null>(null);
  private readonly discoveries = createLatestRequestTracker();
  private readonly switches = createLatestRequestTracker();

  // All of this begins anew with each film. Work for an earlier one ends in its own controller, which nobody sees.
  private readonly controller = signal(new MultiSourceController());
  private pins = new VodSourcePins(this.pinStorage, this.controller());
  private movie: MultiSourceMovie | null = null;
  private discovering?: Promise<void>;
  private previousSourceId: string | null = null;

  readonly sources = computed(() => this.controller().sources());
  readonly matchKind = computed(() => this.controller().matchKind());
  readonly alternatives = computed(() => this.sources().filter((copy) => !copy.isActive));
  /** How many other playlists than that of the active copy have the film. */
  readonly alternativePlaylistCount = computed(() => {
    const active = this.sources().find((copy) => copy.isActive);
    const playlistIds = new Set(this.alternatives().map((copy) => copy.playlistId));
    if (active) playlistIds.delete(active.playlistId);
    return playlistIds.size;
  });
  readonly autoFailoverEnabled = this.settings.vodAutoFailover;
  /** Other players don't tell when a stream fails. */
  readonly autoFailoverSupported = computed(() => isWebPlayer(this.settings.player()));
  readonly playbackLive = computed(() => this.bindings()?.playbackLive() ?? false);

  constructor() {
    // Nothing is to start or to be checked any more for a page that has gone.
    inject(DestroyRef).onDestroy(() => this.startAnew());
  }

  bind(bindings: MultiSourceBindings): void {
    this.bindings.set(bindings);
    let lockVersion: number | undefined;
    effect(
      () => {
        const isLockChanged = lockVersion !== (lockVersion = this.lock.version());
        const movie = bindings.movie();
        untracked(() => {
          if (isLockChanged) this.startAnew();
          this.follow(movie);
        });
      },
      { injector: this.injector },
    );
  }

  /** Plays a copy where the one before was left. Answers whether it did. */
  async play(sourceId: string): Promise<boolean> {
    const copy = this.controller().findSource(sourceId);
    return copy !== null && typeof (await this.switchTo(copy)) === 'object';
  }

  /**
   * Plays the preferred copy, where `resumeFor` says or where the one before was left. It is unavailable also when it
   * plays already.
   */
  async playPinnedSource(
    resumeFor?: (copy: VodSourceCandidate) => Promise<number | null>,
  ): Promise<'played' | 'superseded' | 'unavailable'> {
    const isCurrent = this.beginSwitch();
    await this.untilDiscovered();
    if (!isCurrent()) return 'superseded';
    const controller = this.controller();
    const pinned = controller.sources().find((copy) => copy.isPinned);
    const copy = controller.findSource(pinned?.id ?? null);
    if (!copy || (pinned?.isActive && this.playbackLive())) return 'unavailable';
    if (resumeFor) {
      const seconds = await resumeFor(copy);
      if (!isCurrent()) return 'superseded';
      controller.setResumeSeconds(seconds ?? 0);
    }
    const outcome = await this.switchTo(copy);
    if (outcome === 'unresolvable') return 'unavailable';
    return outcome === 'superseded' ? outcome : 'played';
  }

  /** Plays the copy that was left at the last switch. */
  async playPrevious(): Promise<boolean> {
    return this.previousSourceId !== null && this.play(this.previousSourceId);
  }

  /** After a failure: goes over to the best copy that was not tried yet, if the user wants that. */
  async failover(): Promise<VodSourceSwitchNotice | null> {
    if (!this.autoFailoverEnabled()) return null;
    const isCurrent = this.beginSwitch();
    await this.untilDiscovered();
    if (!isCurrent()) return null;
    const controller = this.controller();
    const failedId = controller.activeSourceId();
    if (failedId) controller.markTried(failedId);
    for (let next = controller.pickFailoverTarget(); next; next = controller.pickFailoverTarget()) {
      const outcome = await this.switchTo(next);
      if (outcome !== 'unresolvable') return outcome === 'superseded' ? null : outcome;
    }
    return null;
  }

  /** The page has started its own copy. */
  markRouteSourceActive(): void {
    this.supersedePendingSwitch();
    if (this.movie) this.controller().markPlaying(toRouteVodSource(this.movie).id);
  }

  supersedePendingSwitch(): void {
    this.switches.start();
  }

  /** Where the next copy is to begin. */
  reportPosition(seconds: number): void {
    this.controller().setResumeSeconds(seconds);
  }

  seedResumePosition(seconds: number): void {
    this.controller().seedResumeSeconds(seconds);
  }

  /** Makes a copy the preferred one, or takes that back. */
  async togglePin(sourceId: string): Promise<void> {
    if (this.movie) await this.pins.toggle(this.movie, sourceId);
  }

  /** Finds out whether a copy answers, and what its provider says about the file. */
  check(sourceId: string): Promise<void> {
    const controller = this.controller();
    return this.checks.check(controller, sourceId, () => controller === this.controller());
  }

  async setAutoFailover(vodAutoFailover: boolean): Promise<void> {
    try {
      await this.settings.updateSettings({ vodAutoFailover });
    } catch {
      this.notices.show('SETTINGS.SETTINGS_SAVE_FAILED', { action: 'CLOSE', duration: 10_000, error: true });
    }
  }

  private startAnew(): void {
    this.supersedePendingSwitch();
    this.discoveries.start();
    this.controller.set(new MultiSourceController());
    this.pins = new VodSourcePins(this.pinStorage, this.controller());
    this.movie = null;
    this.previousSourceId = null;
  }

  private follow(movie: MultiSourceMovie | null): void {
    // The same film may come back in a moment: only what would start by itself is called off.
    if (!movie) return this.supersedePendingSwitch();
    const isSame = (keyOf: typeof buildMovieIdentityKey): boolean =>
      this.movie !== null && keyOf(this.movie) === keyOf(movie);
    if (!isSame(buildPlaylistContentKey)) this.startAnew();
    const isKnown = isSame(buildMovieIdentityKey);
    this.movie = movie;
    if (!isKnown) {
      this.discovering = this.discover(movie);
      return;
    }
    const controller = this.controller();
    const routeCopy = toRouteVodSource(movie);
    const shown = controller.findSource(routeCopy.id);
    if (shown) controller.updateSource({ ...shown, ...routeCopy });
  }

  private async discover(movie: MultiSourceMovie): Promise<void> {
    const ticket = this.discoveries.start();
    const isLatest = (): boolean => this.discoveries.isLatest(ticket);
    if (!this.discovery.isAvailable) return;
    const controller = this.controller();
    const { title, year, playlistId } = movie;

    const keepContentId = await this.pins.load(movie);
    if (!isLatest()) return;
    const { sources, matchKind } = await this.discovery.discover({
      title,
      year,
      currentPlaylistId: playlistId,
      keepContentId,
    });
    if (!isLatest()) return;

    // Its details may have come meanwhile.
    const routeCopy = toRouteVodSource(this.movie ?? movie);
    const playing = controller.findSource(controller.activeSourceId());
    controller.setSources(mergeDiscoveredSources(routeCopy, sources, playing), matchKind);
    if (!playing) controller.setActiveSource(routeCopy.id);
    this.checks.recall(controller);
  }

  /** Waits also for a discovery that takes the place of the running one. */
  private async untilDiscovered(): Promise<void> {
    let awaited: Promise<void> | undefined;
    while (awaited !== this.discovering) {
      awaited = this.discovering;
      await awaited;
    }
  }

  /** Calls off an earlier switch. The answer tells whether this one is still wanted. */
  private beginSwitch(): () => boolean {
    const ticket = this.switches.start();
    return () => this.switches.isLatest(ticket);
  }

  private async switchTo(copy: VodSourceCandidate): Promise<SwitchOutcome> {
    const page = this.bindings();
    if (!page || page.playbackStartBlocked()) return 'superseded';
    const isCurrent = this.beginSwitch();
    const controller = this.controller();
    const startTime = Math.floor(controller.getResumeSeconds());
    const before = controller.findSource(controller.activeSourceId());

    const resolved = await this.resolver.resolve(copy, { startTime });
    if (!isCurrent()) return 'superseded';
    if (!resolved) {
      controller.markTried(copy.id);
      return 'unresolvable';
    }
    const { playback, candidate } = resolved;
    const isStarted = await page.startPlayback(playback, isCurrent);
    if (!isStarted || !isCurrent()) return 'superseded';

    controller.updateSource(candidate);
    controller.markPlaying(copy.id);
    controller.setResumeSeconds(startTime);
    this.previousSourceId = before?.id ?? null;
    return {
      playlistName: sanitizePlaylistTitle(copy.playlistName, copy.playlistId),
      audioMayDiffer: audioLanguagesDiffer(before, candidate),
    };
  }
}
