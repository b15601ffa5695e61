/*
 * Turns one grid item into what its card shows, from the title to the catch-up label. Nearly all
 * of it is computed from the inputs, the settings and the translator, so a change in any of these
 * carries through by itself. The description prefers the rating and falls back to the catch-up
 * label.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsStore } from '~/core/settings/settings.store';
import { CoverComponent } from '../cards/cover.component';
import { ProgressCapsuleComponent } from '../cards/progress-capsule.component';
import { WatchedBadgeComponent } from '../cards/watched-badge.component';
import { catchupLabel, getXtreamArchiveDays, isXtreamCatchupAvailable } from '../channels/xtream-catchup';
import {
  gridItemArtwork,
  type GridItem,
  gridItemRating,
  gridItemTitle,
  gridItemWatchIcon,
} from './grid-item';

const PLACEHOLDER_ICONS: Partial<Record<string, string>> = { live: 'live_tv', series: 'tv' };

/** One card of a grid list. */
@Component({
  selector: 'app-grid-card',
  templateUrl: './grid-card.component.html',
  styleUrl: './grid-card.component.scss',
  imports: [CoverComponent, MatIcon, MatTooltip, ProgressCapsuleComponent, WatchedBadgeComponent],
})
export class GridCardComponent {
  private readonly settings = inject(SettingsStore);
  private readonly translate = injectTranslator();
  /** Past programmes are chosen in the guide. */
  private readonly hasCatchup = inject(RuntimeService).supportsEpg;

  readonly item = input.required<GridItem>();
  readonly type = input('');
  readonly variant = input<'poster' | 'logo'>('poster');
  readonly isLive = input(false);
  readonly postersOnly = input(false);
  readonly tabIndex = input<number | null>(null);
  /** Addresses that are not worth another try. */
  readonly failedArtworkUrls = input<ReadonlySet<string>>(new Set());

  readonly clicked = output();
  readonly artworkFailed = output<string>();

  /**
   * An empty title also falls back to the translated name, because of `||`. The country prefix
   * goes only from live items, and only if the setting says so.
   */
  protected readonly title = computed(
    () =>
      gridItemTitle(this.item(), this.isLive() && this.settings.stripCountryPrefix()) ||
      this.translate('NO_NAME'),
  );
  /**
   * The card keeps no record of failures itself. Whoever passes the set must replace it to add an
   * address, since a signal does not notice a change inside the same set.
   */
  protected readonly artwork = computed(() => {
    const url = gridItemArtwork(this.item());
    return url === null || this.failedArtworkUrls().has(url) ? null : url;
  });
  /**
   * A poster card gets an icon only for type `live`; a logo card gets one for every type. So
   * `series` gives `tv` as a logo but null as a poster, and a logo without a known type gives
   * `movie`.
   */
  protected readonly placeholderIcon = computed(() =>
    this.variant() === 'logo' || this.type() === 'live' ? (PLACEHOLDER_ICONS[this.type()] ?? 'movie') : null,
  );
  protected readonly rating = computed(() => gridItemRating(this.item()));
  protected readonly watchIcon = computed(() => gridItemWatchIcon(this.item()));
  protected readonly progress = computed(() => this.item().progress ?? 0);
  protected readonly ratingLabel = computed(() => this.translate('XTREAM.IMDB_RATING'));
  /**
   * Empty unless the runtime supports the guide, the item is live and its archive reaches back at
   * least some time. An announced archive of 0 days therefore gets no label here.
   */
  protected readonly catchupLabel = computed(() => {
    const item = this.item();
    if (!this.hasCatchup || !this.isLive() || !isXtreamCatchupAvailable(item)) return '';
    return catchupLabel(getXtreamArchiveDays(item), this.translate);
  });
  /** Read out after the title. */
  protected readonly description = computed(() =>
    this.rating() ? `${this.ratingLabel()} ${this.rating()}` : this.catchupLabel(),
  );
}
