import { Location } from '@angular/common';
import { computed, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';

type State = Readonly<Record<string, unknown>>;

/** What an entry has of a title that is open in place of its list. */
const NO_TITLE = {
  openStalkerItem: undefined,
  openCollectionDetailItem: undefined,
  detailPresentation: undefined,
  openedCard: undefined,
};

/**
 * The entry of the browser's history on which the page stands. It holds what is open there, so Back, Forward and a
 * reload lead to the same title, tab and place. Pages read it here and nowhere else, and change it by its keys: other
 * pages, the frame and the router keep values of their own in it.
 */
@Injectable({ providedIn: 'root' })
export class HistoryEntry {
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly current = signal(this.read());

  readonly state = this.current.asReadonly();
  /** How many pages of the program lie behind this one. */
  private depth = Number(this.read()['depth']) || 0;
  /** Whether a title is open in place of its list. */
  readonly hasTitle = computed(() => {
    const { openStalkerItem, openCollectionDetailItem } = this.state();
    return Boolean(openStalkerItem ?? openCollectionDetailItem);
  });

  constructor() {
    // Also between entries that share an address, which the router ignores.
    this.location.onUrlChange(() => {
      if (!this.isOfPage()) return;
      this.current.set(this.read());
      this.depth = Number(this.read()['depth'] ?? this.depth);
    });
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      const { trigger, extras } = this.router.currentNavigation() ?? {};
      if (event instanceof NavigationEnd && trigger === 'popstate')
        this.depth = Number(this.read()['depth']) || 0;
      if (trigger !== 'imperative') return;
      if (event instanceof NavigationEnd) this.replace({ depth: this.depth + (extras?.replaceUrl ? 0 : 1) });
      // A link to the page leads back to all of it, though the router sees the same address.
      if (event instanceof NavigationSkipped && !extras?.replaceUrl) this.showAll();
    });
  }

  /** Begins an entry of its own, so that Back undoes the change. */
  push(change: State): void {
    this.write('go', { ...change, depth: this.depth + 1 });
  }

  replace(change: State): void {
    this.write('replaceState', change);
  }

  /** Changes the query of the address; undefined drops a parameter. */
  changeQuery(params: Record<string, string | undefined>, info?: unknown): void {
    const target = this.router.parseUrl(this.router.url);
    const entries = Object.entries({ ...target.queryParams, ...params });
    target.queryParams = Object.fromEntries(entries.filter(([, value]) => value !== undefined));
    target.fragment = null;
    void this.router.navigateByUrl(target, { replaceUrl: true, state: { ...this.read() }, info });
  }

  /** Leads from the open title back to where it was opened: its list, or another page. */
  closeTitle(): void {
    if (this.hasTitle()) this.location.back();
  }

  /** Back leads to the title again. */
  showList(): void {
    if (this.hasTitle()) this.push(NO_TITLE);
  }

  /** The same for a category that has no address of its own. */
  private showAll(): void {
    if (this.hasTitle() || this.state()['liveCategory']) this.push({ ...NO_TITLE, liveCategory: undefined });
  }

  /** For a title that may not be seen any more. */
  forgetTitle(): void {
    this.replace(NO_TITLE);
  }

  /** A page that was opened by its address has nothing of the program behind it, and leads to the one above it. */
  goBackOr(parent: string | readonly unknown[]): void {
    if (this.depth > 0) this.location.back();
    else void this.router.navigate(typeof parent === 'string' ? [parent] : [...parent], { replaceUrl: true });
  }

  /** Not while the browser has gone on to another page, and that one is still being opened. */
  private isOfPage(): boolean {
    // Browsers write some signs in another way than the router.
    const address = this.router.parseUrl(this.location.path(true));
    return this.router.serializeUrl(address) === this.router.url;
  }

  private write(how: 'go' | 'replaceState', change: State): void {
    if (this.isOfPage()) this.location[how](this.location.path(true), '', { ...this.read(), ...change });
  }

  private read(): State {
    const state = this.location.getState();
    return typeof state === 'object' && state !== null ? (state as State) : {};
  }
}
