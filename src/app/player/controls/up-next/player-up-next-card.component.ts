/*
 * Shows the next item with a countdown and asks to be folded once it has been open for ten seconds
 * without the pointer. The card doesn't change its collapsed state itself: it emits, and the
 * inputs bring the answer. Hover and collapse pause the ten seconds, and a new label starts them
 * afresh.
 */
import { Component, computed, effect, input, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { injectTranslator } from '~/core/locale/translator';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { PictureDirective } from '~/widgets/picture.directive';
import type { PlayerUpNextItem } from '../../controller/hosted-player';

/** How long the card stays open while nobody points at it. */
const OPEN_MS = 10_000;

/** Offers the next episode near the end of this one. It never starts it by itself. */
@Component({
  selector: 'app-player-up-next-card',
  templateUrl: './player-up-next-card.component.html',
  styleUrl: './player-up-next-card.component.scss',
  host: {
    '[class.compact]': 'compact()',
    '[class.collapsed]': 'collapsed()',
    '(mouseenter)': 'isHovered.set(true)',
    '(mouseleave)': 'isHovered.set(false)',
    '(keydown.escape)': 'onEscape($event)',
  },
  imports: [MatIcon, PictureDirective, TranslatePipe],
})
export class PlayerUpNextCardComponent {
  readonly item = input.required<PlayerUpNextItem>();
  readonly remainingSeconds = input.required<number>();
  readonly compact = input(false);
  readonly collapsed = input(false);
  readonly selected = output();
  readonly dismissed = output();
  readonly collapseRequested = output();

  private readonly translate = injectTranslator();
  protected readonly isHovered = signal(false);
  protected readonly brokenPicture = signal<string | null>(null);
  protected readonly picture = computed(() => {
    const { thumbnailUrl } = this.item();
    // Compared by address, so a picture that failed doesn't hide a different one of the next item.
    return thumbnailUrl === this.brokenPicture() ? null : thumbnailUrl;
  });

  protected readonly countdown = computed(() => {
    // Rounded up at both steps: 59.2 s gives 60 and so 1 minute, 61 s gives 2 minutes.
    const seconds = Math.max(0, Math.ceil(this.remainingSeconds()));
    return seconds < 60
      ? this.translate('EMBEDDED_MPV.PLAYER.UP_NEXT_IN_SECONDS', { seconds })
      : this.translate('EMBEDDED_MPV.PLAYER.UP_NEXT_IN', { minutes: Math.ceil(seconds / 60) });
  });
  protected readonly name = computed(() => {
    const { label, title } = this.item();
    // An empty title adds nothing, not even the dash.
    return `${this.translate('EMBEDDED_MPV.PLAYER.UP_NEXT')}: ${label}${title && ` – ${title}`}`;
  });

  constructor() {
    const timer = new RestartableTimer();
    // A new item object with the same label leaves this string equal, so the effect below doesn't
    // run again for it.
    const label = computed(() => this.item().label);
    let open = { label: '', leftMs: 0 };
    effect((onCleanup) => {
      if (open.label !== label()) open = { label: label(), leftMs: OPEN_MS };
      if (this.collapsed() || this.isHovered()) return;
      const current = open;
      const since = performance.now();
      timer.start(current.leftMs, () => this.collapseRequested.emit());
      // Runs before the effect does again and when the card is destroyed: 4 s open leave 6000 ms
      // for the next start.
      onCleanup(() => {
        timer.stop();
        current.leftMs = Math.max(0, current.leftMs - (performance.now() - since));
      });
    });
  }

  protected onEscape(event: Event): void {
    event.preventDefault();
    // The key is used up here, so that elements around the card don't get it as well.
    event.stopPropagation();
    this.dismissed.emit();
  }
}
