/*
 * Drives the history entry with a real router, and checks how open titles, the address and Back
 * work together. Each test begins on `/films`, which replaces the first entry, so no page lies
 * behind it. Going back takes effect later, which is why the tests wait for the result instead of
 * reading it at once.
 */
import { Location } from '@angular/common';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, withRouterConfig } from '@angular/router';
import { beforeEach, expect, it, vi } from 'vitest';
import { HistoryEntry } from './history-entry';

@Component({ template: '' })
class Page {}

let router: Router;
let location: Location;
let entry: HistoryEntry;

beforeEach(async () => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [{ path: '**', component: Page }],
        withRouterConfig({ canceledNavigationResolution: 'computed' }),
      ),
    ],
  });
  router = TestBed.inject(Router);
  location = TestBed.inject(Location);
  // No initial navigation runs here, so the router has to be told to listen for Back.
  router.setUpLocationChangeListener();
  await router.navigateByUrl('/films', { replaceUrl: true });
  entry = TestBed.inject(HistoryEntry);
});

it('opens a title in an entry of its own, which Back closes', async () => {
  entry.replace({ tab: 'movie' });
  entry.push({ openStalkerItem: { id: '5' } });
  expect(entry.hasTitle()).toBe(true);
  entry.closeTitle();
  await vi.waitFor(() => expect(entry.hasTitle()).toBe(false));
  // The tab was written into the list's entry before the title got its own, so Back finds it
  // there, beside the router's `navigationId`.
  expect(entry.state()).toMatchObject({ tab: 'movie', navigationId: 1 });
});

it('leads from a title to its list by a link to that, and back again', async () => {
  entry.push({ openStalkerItem: { id: '5' } });
  // The query alone closes nothing.
  entry.changeQuery({ q: 'news' });
  await vi.waitFor(() => expect(router.url).toBe('/films?q=news'));
  expect(entry.hasTitle()).toBe(true);
  // The router skips an address it already stands on, and the service answers with a new entry
  // without the title.
  await router.navigateByUrl('/films?q=news');
  expect(entry.hasTitle()).toBe(false);
  location.back();
  await vi.waitFor(() => expect(entry.hasTitle()).toBe(true));
});

it('leaves a page as it is while another one is being opened', async () => {
  entry.push({ openStalkerItem: { id: '5' } });
  await router.navigateByUrl('/settings');
  // The resolver holds the navigation until `open` is called; meanwhile the browser stands on
  // `/films` and the router still on `/settings`.
  let open = (): void => undefined;
  const opening = new Promise<void>((resolve) => (open = resolve));
  router.resetConfig([{ path: '**', component: Page, resolve: { slow: () => opening } }]);
  location.back();
  await vi.waitFor(() => expect(router.currentNavigation()).not.toBeNull());
  // Falls between the two addresses and is dropped, or `tab` would end up in the entry of
  // `/films`.
  entry.replace({ tab: 'movie' });
  expect(entry.hasTitle()).toBe(false);
  open();
  await vi.waitFor(() => expect(entry.hasTitle()).toBe(true));
  expect(entry.state()).not.toHaveProperty('tab');
});

it('leads back, and from the first page to the one above it', async () => {
  await router.navigateByUrl('/film');
  entry.goBackOr('/above');
  await vi.waitFor(() => expect(router.url).toBe('/films'));
  // The depth is 0 again here, so the parent opens instead of a step back.
  entry.goBackOr(['/above', 7]);
  await vi.waitFor(() => expect(router.url).toBe('/above/7'));
});

it('keeps what is open under an address with signs that browsers write in another way', async () => {
  // URL parsing writes the apostrophe in a query as `%27` and the router leaves it, so comparing
  // the plain texts would refuse the push.
  await router.navigateByUrl("/films?q=ocean's%20eleven");
  entry.push({ openStalkerItem: { id: '5' } });
  expect(entry.hasTitle()).toBe(true);
});
