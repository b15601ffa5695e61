import { Component, computed, inject, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { formatMoment } from '~/core/locale/formats';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { CoverTitlesService } from '../cover-titles.service';
import { CoverComponent } from './cover.component';

const CHANNEL_TYPES = ['live', 'radio'];

const TYPE_KEYS: Partial<Record<string, string>> = {
  live: 'WORKSPACE.DASHBOARD.TYPE_LIVE',
  radio: 'WORKSPACE.SHELL.RAIL_RADIO',
  movie: 'WORKSPACE.DASHBOARD.TYPE_MOVIE',
  series: 'WORKSPACE.DASHBOARD.TYPE_SERIES',
};

const PLACEHOLDER_ICONS: Partial<Record<string, string>> = { live: 'live_tv', radio: 'radio', series: 'tv' };

/** A title or channel as a poster. In a rail it has to be marked with `role="listitem"`. */
@Component({
  selector: 'app-content-card',
  templateUrl: './content-card.component.html',
  styleUrl: './content-card.component.scss',
  imports: [CoverComponent, MatIcon],
})
export class ContentCardComponent {
  private readonly translate = injectTranslator();
  private readonly settings = inject(SettingsStore);
  private readonly coverTitles = inject(CoverTitlesService);

  readonly posterUrl = input<string | null>();
  readonly title = input.required<string>();
  /** `live`, `radio`, `movie` or `series`; anything else only stands on the badge. */
  readonly type = input<string>();
  readonly date = input<Date | number | string | null>();
  /** Where the title alone doesn't tell the card from others. */
  readonly sourceName = input<string>();
  readonly showRemoveButton = input(false);
  readonly removeTooltip = input('');
  readonly showTypeBadge = input(true);
  readonly allowPostersOnly = input(true);
  /** Of the card and its button; for grids that are one tab stop. */
  readonly tabIndex = input<number | null>(null);

  readonly cardClick = output();
  readonly remove = output();

  protected readonly isChannel = computed(() => CHANNEL_TYPES.includes(this.type() ?? ''));
  /** Channels always show their names: many have no picture, or one that says nothing. */
  protected readonly postersOnly = computed(
    () => this.allowPostersOnly() && this.coverTitles.postersOnly() && !this.isChannel(),
  );
  protected readonly placeholderIcon = computed(() => PLACEHOLDER_ICONS[this.type() ?? ''] ?? 'movie');
  protected readonly name = computed(() => {
    const stripPrefix = this.type() === 'live' && this.settings.stripCountryPrefix();
    return channelDisplayName(this.title(), stripPrefix) || this.translate('NO_NAME');
  });
  protected readonly typeText = computed(() => {
    const type = this.type() ?? '';
    return TYPE_KEYS[type] ? this.translate(TYPE_KEYS[type]) : type;
  });
  protected readonly details = computed(() => {
    const date = new Date(this.date() ?? NaN);
    // The first moment of all times stands for an unknown one.
    const dateText = date.getTime() > 0 && formatMoment(date, 'dayAndClock');
    return [this.sourceName(), dateText].filter(Boolean).join(' · ');
  });
}
