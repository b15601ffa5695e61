import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  contentChild,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  untracked,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { hasModifier, isFocusFree } from '~/core/dom/page-state';
import { injectTranslator } from '~/core/locale/translator';
import { OpenTitleService } from '~/navigation/open-title.service';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { acceptsEscape } from './accepts-escape';
import { ContentAboutComponent } from './content-about.component';
import { ContentHeroComponent } from './content-hero.component';
import { DetailBackdropComponent } from './detail-backdrop.component';
import { DetailActionsDirective, DetailMetaDirective, DetailTagsDirective } from './detail-slots';

const SCROLL_KEYS = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' '];

/**
 * The frame of every detail page: back button, hero, player, episodes and extras. While the page plays, the hero makes
 * room for the player. It scrolls itself, and only reports what the user wants; the page acts.
 */
@Component({
  selector: 'app-portal-detail-shell',
  templateUrl: './portal-detail-shell.component.html',
  styleUrls: ['./portal-detail-shell.component.scss', './detail-slots.scss'],
  // Also styles what pages put into the slots.
  encapsulation: ViewEncapsulation.None,
  host: {
    role: 'region',
    tabindex: '0',
    'data-scroll-place': 'title',
    '[attr.aria-label]': 'title() || backText()',
    '[class.shell-host--watch]': 'isWatch()',
    '[class.shell-host--back]': 'backAvailable()',
    '[class.shell-host--series]': "kind() === 'series'",
    '(keydown)': 'onScrollKey($event)',
    '(keydown.enter)': 'onEnter($event)',
    '(keydown.escape)': 'onEscape($event)',
    '(document:keydown.escape)': 'onEscape($event)',
  },
  imports: [ContentAboutComponent, ContentHeroComponent, DetailBackdropComponent, MatIcon, NgTemplateOutlet],
})
export class PortalDetailShellComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly translate = injectTranslator();

  /** A series leaves more room to its episodes. */
  readonly kind = input<'film' | 'series'>('film');
  readonly title = input<string>();
  readonly description = input<string>();
  readonly posterUrl = input<string>();
  readonly backdropUrl = input<string>();
  readonly isLoading = input(false);
  readonly errorMessage = input<string>();
  readonly backLabel = input<string>();
  readonly backAvailable = input(true);
  /** Whether the page plays in `detail-player`. */
  readonly playbackActive = input(false);

  readonly backClicked = output();
  readonly closePlayerRequested = output();

  protected readonly isWatch = this.playbackActive;
  protected readonly backText = computed(() => this.backLabel() || this.translate('BACK'));

  protected readonly tags = contentChild(DetailTagsDirective, { descendants: true });
  protected readonly meta = contentChild(DetailMetaDirective, { descendants: true });
  protected readonly actions = contentChild(DetailActionsDirective, { descendants: true });
  private readonly backButton = viewChild<ElementRef<HTMLElement>>('back');

  private readonly isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  private readonly uncovering = new MutationObserver(() => this.takeFocus());

  constructor() {
    afterNextRender(() => this.takeFocus());
    inject(DestroyRef).onDestroy(() => this.uncovering.disconnect());
    const openTitle = inject(OpenTitleService).name;
    effect((onCleanup) => {
      openTitle.set(this.title());
      onCleanup(() => openTitle.set(undefined));
    });
    let hasPlayed = false;
    afterRenderEffect({
      write: () => {
        if (!this.isWatch()) {
          if (hasPlayed) this.restoreFocus();
          return;
        }
        hasPlayed = true;
        this.host.scrollTo?.({ top: 0, behavior: 'instant' });
        // What was pressed goes, or out of sight: from the page keys, screen readers and remote controls find the player.
        const pressed = this.host.querySelector(this.isOnTv ? ':focus' : '.detail-hero :focus');
        if (pressed || isFocusFree(this.host)) untracked(() => this.focusUnmarked());
      },
    });
  }

  /** So the keys that scroll act on this page at once. */
  private takeFocus(): void {
    const covered = this.host.closest('[inert]');
    if (covered) {
      // As long as the source is being read, after a reload.
      this.uncovering.observe(covered, { attributeFilter: ['inert'] });
      return;
    }
    this.uncovering.disconnect();
    // Nobody has pressed a key here yet, so there is nothing to mark. From here a remote control finds the player.
    if (isFocusFree(this.host)) this.focusUnmarked();
  }

  private focusUnmarked(): void {
    this.host.focus({ preventScroll: true, focusVisible: false });
    // Most browsers don't know `focusVisible`.
    this.host.classList.add('unmarked');
    this.host.addEventListener('blur', () => this.host.classList.remove('unmarked'), { once: true });
  }

  protected onScrollKey(event: KeyboardEvent): void {
    // While it plays, they are the player's.
    if (event.target !== this.host || this.isWatch() || hasModifier(event)) return;
    if (SCROLL_KEYS.includes(event.key)) event.stopPropagation();
  }

  /** The page itself has the focus until somebody presses a key: this one leads to the main button. */
  protected onEnter(event: Event): void {
    if (event.target !== this.host || this.isWatch() || (event as KeyboardEvent).repeat) return;
    if (moveFocusTo(this.mainAction())) event.preventDefault();
  }

  protected onEscape(event: Event): void {
    if (!this.isWatch() && !this.backAvailable()) return;
    // A remote has one way back, wherever the focus is.
    if (!acceptsEscape(event as KeyboardEvent, this.host, this.isWatch() || this.isOnTv)) return;
    event.preventDefault();
    if (this.isWatch()) this.closePlayerRequested.emit();
    else this.backClicked.emit();
  }

  private mainAction(): HTMLElement | null {
    return this.host.querySelector('[data-main-action]:enabled');
  }

  /** The control that had the focus may have gone with the player. On a TV the page itself had it. */
  private restoreFocus(): void {
    const { activeElement, body } = document;
    const isLost = activeElement === body || activeElement === this.host;
    if (!isLost || this.host.closest('[inert]')) return;
    const next = this.mainAction() ?? this.backButton()?.nativeElement ?? this.host;
    next.focus({ preventScroll: true });
  }
}
