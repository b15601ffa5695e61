import { Location } from '@angular/common';
import { computed, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';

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
  /** Whether a title is open in place of its list. */
  readonly hasTitle = computed(() => {
    const { openStalkerItem, openCollectionDetailItem } = this.state();
    return Boolean(openStalkerItem ?? openCollectionDetailItem);
  });

  constructor() {
    // Also between entries that share an address, which the router ignores.
    this.location.onUrlChange(() => {
      if (this.isOfPage()) this.current.set(this.read());
    });
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // The link to a list leads back from its title, though the router sees the same address.
      const isLink = this.router.currentNavigation()?.trigger === 'imperative';
      if (event instanceof NavigationSkipped && isLink) this.showList();
    });
  }

  /** Begins an entry of its own, so that Back undoes the change. */
  push(change: State): void {
    this.write('go', change);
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

  /** For a title that may not be seen any more. */
  forgetTitle(): void {
    this.replace(NO_TITLE);
  }

  /** A page that was opened by its address has nothing of the program behind it, and leads to the one above it. */
  goBackOr(parent: string | readonly unknown[]): void {
    // The router counts the program's pages, also over a reload.
    if (Number(this.read()['ɵrouterPageId'] ?? 0) > 0) this.location.back();
    else void this.router.navigate(typeof parent === 'string' ? [parent] : [...parent], { replaceUrl: true });
  }

  /** Not while the browser has gone on to another page, and that one is still being opened. */
  private isOfPage(): boolean {
    return this.location.path(true) === this.router.url;
  }

  private write(how: 'go' | 'replaceState', change: State): void {
    if (this.isOfPage()) this.location[how](this.location.path(true), '', { ...this.read(), ...change });
  }

  private read(): State {
    const state = this.location.getState();
    return typeof state === 'object' && state !== null ? (state as State) : {};
  }
}
