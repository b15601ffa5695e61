/*
 * Leads from a chosen search result to its row: scrolls there, focuses it and highlights it for a
 * while. The search service holds the request until the right section is on screen and the search
 * is over. The row is then looked up after the next rendering.
 */
import {
  afterNextRender,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injectable,
  Injector,
  type Signal,
} from '@angular/core';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { type SettingsRevealRequest, SettingsSearchService } from './settings-search.service';

const HIGHLIGHT_MS = 2400;
const HIGHLIGHT = 'setting-item--revealed';

/** Tab leads on to its control. */
export function focusRow(row: HTMLElement): void {
  // With -1 a row can take the focus from code without becoming a stop for the Tab key. A tabindex
  // that is already there stays.
  if (!row.hasAttribute('tabindex')) row.tabIndex = -1;
  // The browser would otherwise jump to the row and spoil the smooth scrolling.
  row.focus({ preventScroll: true });
}

/** Shows the row that a search led to. */
@Injectable()
export class SettingsSearchRevealService {
  private readonly search = inject(SettingsSearchService);
  /**
   * The element of the component that provides this service, so it can't be provided in root. Rows
   * are searched only inside it.
   */
  private readonly page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private highlighted?: { row: Element; timer: ReturnType<typeof setTimeout> };

  readonly query = computed(() => this.search.query().trim());
  readonly isSearching = computed(() => this.query() !== '');
  readonly results = this.search.results;

  constructor() {
    void inject(EmbeddedMpvSupportService).ensureLoaded();
    inject(DestroyRef).onDestroy(() => this.endHighlight());
  }

  /** `section` is the one on screen, undefined while the page shows no rows. */
  bindReveal(section: Signal<string | undefined>): void {
    effect(() => {
      const request = this.search.pendingReveal();
      // A request that can't be met yet stays pending. The effect runs again when the search is
      // emptied or the section changes.
      if (!request || this.isSearching() || section() !== request.section) return;
      // The rows come with the next rendering.
      afterNextRender(() => this.revealRow(request), { injector: this.injector });
    });
  }

  private revealRow(request: SettingsRevealRequest): void {
    // Another request may have come between the effect and the rendering, and then this one is out
    // of date.
    if (this.search.pendingReveal() !== request) return;
    // Done before the lookup, so a request whose row doesn't exist is not tried again.
    this.search.completeReveal(request);
    const find = (id?: string): HTMLElement | null =>
      id ? this.page.querySelector(`[data-setting-id="${CSS.escape(id)}"]`) : null;
    const row = find(request.id) ?? find(request.fallbackId);
    if (!row) return;

    // Stops the timer of the row before, which would otherwise end the new highlight too early.
    this.endHighlight();
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
    row.scrollIntoView({ block: 'center', behavior: isCalm ? 'instant' : 'smooth' });
    focusRow(row);
    row.classList.add(HIGHLIGHT);
    this.highlighted = { row, timer: setTimeout(() => this.endHighlight(), HIGHLIGHT_MS) };
  }

  private endHighlight(): void {
    clearTimeout(this.highlighted?.timer);
    this.highlighted?.row.classList.remove(HIGHLIGHT);
    this.highlighted = undefined;
  }
}
