/*
 * Presents one row of cards and tells its parent which of them are in sight. All that is shown
 * comes in through inputs, from which the computed values for the template are derived. After a
 * render the card elements go to a VisibleCards, whose reports leave through an output as places
 * in the row. While it loads, placeholders are offered and the host is hidden from assistive
 * technology.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  output,
  viewChildren,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { ItemLinkDirective } from '~/library/links/item-link.directive';
import { CoverComponent } from '~/widgets/cards/cover.component';
import { ProgressCapsuleComponent } from '~/widgets/cards/progress-capsule.component';
import { vividGradient } from '~/widgets/detail/title-gradient';
import { ContentRailShellComponent } from '~/widgets/rails/content-rail-shell.component';
import type { DashboardRailCard, DashboardRailFocusEvent } from './dashboard-rail-card';
import { VisibleCards } from './visible-cards';

/** How the cards look: as posters, as channels with their programmes, or as an icon beside a name. */
export type DashboardRailLayout = 'cover' | 'channel' | 'tile';

/** A titled row of cards that scrolls sideways. */
@Component({
  selector: 'app-dashboard-rail',
  templateUrl: './dashboard-rail.component.html',
  styleUrl: './dashboard-rail.component.scss',
  host: { '[class]': 'layout()', '[attr.aria-hidden]': 'isLoading() || null' },
  imports: [
    ContentRailShellComponent,
    CoverComponent,
    ItemLinkDirective,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    ProgressCapsuleComponent,
    TranslatePipe,
  ],
})
export class DashboardRailComponent {
  /** Already translated. */
  readonly label = input.required<string>();
  readonly items = input.required<readonly DashboardRailCard[]>();
  /** Shows placeholders, which take as much room as cards do. */
  readonly isLoading = input(false);
  /**
   * Also becomes the class of the host, so the stylesheet can tell the three looks apart by it.
   */
  readonly layout = input<DashboardRailLayout>('cover');
  /** How many there are behind the cards; without it, just these. */
  readonly totalCount = input<number>();
  readonly seeAllLink = input<readonly unknown[]>();
  readonly seeAllState = input<Record<string, unknown>>();

  readonly cardFocused = output<DashboardRailFocusEvent>();
  /** The places of the cards that the user sees. */
  readonly visibleCardsChanged = output<readonly number[]>();

  private readonly stripCountryPrefix = inject(SettingsStore).stripCountryPrefix;

  /**
   * The numbers serve only to be repeated over; the list is empty as soon as loading ends.
   */
  protected readonly placeholders = computed(() => (this.isLoading() ? [1, 2, 3, 4, 5, 6, 7, 8] : []));
  /**
   * Only a missing count falls back to the number of items; a given 0 stays 0.
   */
  protected readonly total = computed(() => this.totalCount() ?? this.items().length);
  /**
   * One string for the ids in their order. Strings are compared by value, so new card objects with
   * the same ids in the same order don't count as a change for whoever reads this.
   */
  protected readonly cardsKey = computed(() =>
    this.items()
      .map(({ id }) => id)
      .join('\n'),
  );
  private readonly elements = viewChildren<ElementRef<HTMLElement>>('card');

  constructor() {
    const visible = new VisibleCards((places) => this.visibleCardsChanged.emit(places));
    // Reading the view children makes this run again after cards have come or gone. It has to wait
    // for the render, as the elements don't exist before.
    afterRenderEffect(() => visible.observe(this.elements().map(({ nativeElement }) => nativeElement)));
  }

  protected readonly gradientOf = vividGradient;

  /**
   * Only a live card with the setting switched on passes true; a film or series passes false
   * whatever the setting says.
   */
  protected titleOf({ title, contentType }: DashboardRailCard): string {
    return channelDisplayName(title, contentType === 'live' && this.stripCountryPrefix());
  }
}
