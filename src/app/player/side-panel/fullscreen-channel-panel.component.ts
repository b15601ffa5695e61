/*
 * Opens and closes a channel or episode list over a fullscreen player. While the panel is active,
 * an effect listens on the stage and the document; the handlers turn pointer, touch and key events
 * into calls on the reveal state, which knows whether the drawer is open. The list comes as a
 * template from an optional lender, which gets the search term and a way to close the drawer. When
 * the panel stops being active, the listeners, the reveal state and the search term are all
 * cleared.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { keyName } from '~/core/dom/keyboard';
import { hasModifier, isTextInputTarget } from '~/core/dom/page-state';
import { injectTranslator } from '~/core/locale/translator';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { arePlayerKeysSuspended, isWithin } from '../controls/surface/event-targets';
import { PlayerFullscreen } from '../controls/surface/player-fullscreen';
import { FULLSCREEN_CHANNEL_PANEL, type FullscreenPanelContext } from './fullscreen-channel-panel';
import { FullscreenPanelRevealState } from './fullscreen-panel-reveal-state';

const EDGE = '.fullscreen-channel-panel-edge';
/** From here the pointer has not left the drawer: menus and tooltips of its list lie in the overlay. */
const HOLDS_OPEN = `.fullscreen-channel-panel, ${EDGE}, .cdk-overlay-container`;

/** The drawer at the left edge of a fullscreen player, with the list that the page around the player lends it. */
@Component({
  selector: 'app-fullscreen-channel-panel',
  templateUrl: './fullscreen-channel-panel.component.html',
  styleUrl: './fullscreen-channel-panel.component.scss',
  host: { class: 'dark-theme' },
  imports: [MatIcon, MatIconButton, MatTooltip, NgTemplateOutlet, TranslatePipe],
})
export class FullscreenChannelPanelComponent {
  /** What fills the screen: a positioned box and a container for sizes. */
  readonly stage = input<HTMLElement | null>(null);
  readonly enabled = input(true);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly translate = injectTranslator();
  private readonly isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  /**
   * Without a lender there is no template, so the panel never becomes active and listens to
   * nothing.
   */
  private readonly lender = inject(FULLSCREEN_CHANNEL_PANEL, { optional: true });
  private readonly fullscreen = new PlayerFullscreen(this.stage);
  private readonly drawer = viewChild<ElementRef<HTMLElement>>('drawer');
  protected readonly searchField = viewChild<ElementRef<HTMLInputElement>>('searchField');

  protected readonly reveal = new FullscreenPanelRevealState();
  protected readonly searchTerm = signal('');
  /**
   * What the lent list may use: it can read the term and the open state and ask to close, but not
   * write either signal.
   */
  protected readonly context: FullscreenPanelContext = {
    searchTerm: this.searchTerm.asReadonly(),
    open: this.reveal.open,
    close: () => this.reveal.hide(),
  };

  protected readonly kind = this.lender?.panelKind ?? 'channels';
  protected readonly template = computed(() => this.lender?.panelTemplate());
  protected readonly title = computed(() => this.lender?.panelTitle?.().trim() ?? '');
  protected readonly searchEnabled = computed(() => this.lender?.panelSearchEnabled?.() ?? true);
  /**
   * May name listName, which is set further down, because a computed runs only when it is first
   * read.
   */
  protected readonly listLabel = computed(() => this.text(`${this.listName}_LIST`));
  protected readonly hideLabel = computed(() => this.text(`HIDE_${this.listName}_LIST`));
  /**
   * A boolean, so exchanging one template for another doesn't run the effect below again, which
   * would reset an open drawer.
   */
  protected readonly active = computed(
    () => this.enabled() && this.fullscreen.isFullscreen() && this.template() !== undefined,
  );

  /**
   * Has to stand after kind, which it reads at once. It makes keys such as HIDE_CHANNEL_LIST or
   * HIDE_EPISODE_LIST.
   */
  private readonly listName = this.kind === 'channels' ? 'CHANNEL' : 'EPISODE';
  private wasOpenWhenPressed = false;

  constructor() {
    // Runs again when the stage or the active state changes; the cleanup comes first, so listeners
    // never pile up.
    effect((onCleanup) => {
      const stage = this.stage();
      if (!this.active() || !stage) return;
      const listening = new AbortController();
      const { signal } = listening;
      const onMove = (event: PointerEvent): void => {
        if (!isTouch(event)) this.reveal.stageActivity();
      };
      stage.addEventListener('pointermove', onMove, { signal, passive: true });
      // Fingers don't move over the picture before they know what they find at its edge.
      stage.addEventListener('pointerdown', () => this.reveal.stageActivity(), { signal, passive: true });
      // On the document, since menus and tooltips in the overlay container count as part of the
      // drawer too.
      document.addEventListener('pointerover', (event) => this.onPointerOver(event), { signal });
      document.addEventListener('keydown', (event) => this.onKey(event), { signal });
      onCleanup(() => {
        listening.abort();
        this.reveal.reset();
        this.searchTerm.set('');
      });
    });
  }

  /**
   * Only for pointers that hover. A finger opens the drawer through onEdgeClick.
   */
  protected onEdgePointer(event: PointerEvent): void {
    if (isTouch(event)) return;
    if (event.type === 'pointerenter') this.reveal.hotZoneEnter();
    else this.reveal.hotZoneLeave();
  }

  /** The pointer leaves no focus on the edge, which would take keys from the player. */
  protected onEdgePress(event: Event): void {
    event.preventDefault();
    // Remembered for the click that follows. If the drawer opens between press and click, that
    // click must not close it again.
    this.wasOpenWhenPressed = this.reveal.open();
  }

  protected onEdgeClick(event: PointerEvent): void {
    // Clicks by the keyboard count as none.
    if (event.detail === 0) this.toggleByKey();
    else if (this.wasOpenWhenPressed) this.reveal.hide();
    // A mouse that lies somewhere beside doesn't close what a finger opened.
    else this.reveal.show(isTouch(event) ? 'finger' : 'pointer');
  }

  /**
   * The related target is where the pointer goes. On the edge or in an overlay it still counts as
   * inside.
   */
  protected onDrawerLeave(event: PointerEvent): void {
    if (!isTouch(event) && !isWithin(event.relatedTarget, HOLDS_OPEN)) this.reveal.panelLeave();
  }

  protected clearSearch(): void {
    this.searchTerm.set('');
    // The focus goes back to the field, so that typing can go on at once.
    this.searchField()?.nativeElement.focus({ preventScroll: true });
  }

  /**
   * Covers what onDrawerLeave can't see: a pointer that goes from a menu in the overlay straight
   * to the picture never leaves the drawer itself on that way.
   */
  private onPointerOver(event: PointerEvent): void {
    if (isTouch(event) || !this.reveal.open()) return;
    if (isWithin(event.target, HOLDS_OPEN)) this.reveal.panelEnter();
    else this.reveal.panelLeave();
  }

  private onKey(event: KeyboardEvent): void {
    if (event.key === 'Escape') {
      // A closed drawer leaves Escape to others, and so does an open one while a menu or dialog
      // with a backdrop lies above it.
      if (!this.reveal.open() || document.querySelector('.cdk-overlay-backdrop')) return;
      event.preventDefault();
      this.reveal.hide();
    } else if (keyName(event) === 'C') {
      // The check for text input lets a C be typed into the search field without closing the
      // drawer.
      if (event.defaultPrevented || hasModifier(event) || isTextInputTarget(event)) return;
      if (arePlayerKeysSuspended(this.host)) return;
      event.preventDefault();
      this.toggleByKey();
    }
  }

  private toggleByKey(): void {
    if (this.reveal.open()) {
      this.reveal.hide();
      return;
    }
    this.reveal.show('keyboard');
    // The drawer's elements may exist only once the open state is rendered. The injector is passed
    // because an event handler has no injection context.
    afterNextRender(() => this.takeFocus(), { injector: this.injector });
  }

  private takeFocus(): void {
    // On a TV a focused field brings up a keyboard that covers the list.
    const target = (this.isOnTv ? null : this.searchField()) ?? this.drawer();
    // Asks again, as the drawer may have been closed before the render. Without a search field the
    // drawer itself takes the focus.
    if (this.reveal.open()) target?.nativeElement.focus({ preventScroll: true });
  }

  private text(name: string): string {
    return this.translate(`EMBEDDED_MPV.PLAYER.${name}`);
  }
}

/**
 * A pen counts as a pointer like the mouse.
 */
function isTouch({ pointerType }: PointerEvent): boolean {
  return pointerType === 'touch';
}
