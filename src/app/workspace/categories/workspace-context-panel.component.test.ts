/*
 * Runs the whole panel with a sample catalogue as its stores and with mocks for the parental lock,
 * the notices and the dialogs. show hands the panel a parsed address, button finds what to press,
 * and the tests then look at the router's address, the DOM or the calls of the mocks. The mocks
 * outlive a single test, so beforeEach clears their calls and sets the lock's signals back before
 * it builds a new panel.
 */
import { Component, inject, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { provideRouter, Router } from '@angular/router';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SampleCatalog } from '~/development/side-panel/sample-catalog';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { parseWorkspaceRoute } from '~/navigation/workspace-route';
import { PortalStores } from '~/navigation/portal-stores';
import { XtreamStore } from '~/xtream/store/xtream.store';
import english from '../../../../public/assets/i18n/en.json';
import { SOURCE_DIALOGS } from '../source-dialogs';
import { WorkspaceContextPanelComponent } from './workspace-context-panel.component';

/**
 * An empty page for every address, as only the address itself is looked at.
 */
@Component({ template: '' })
class Page {}

/**
 * Its signals can be flipped while the panel is shown. The two Xtream ids make the "2 locked"
 * expected below, and the Stalker id '2' is that of Sports.
 */
const lock = {
  enabled: signal(true),
  active: signal(false),
  withholdsEverything: signal(false),
  lockedXtreamIds: vi.fn((): readonly number[] => [2, 4]),
  lockedStalkerIds: vi.fn((): readonly string[] => ['2']),
  setXtreamLocks: vi.fn(),
  setStalkerLocks: vi.fn(),
  requestUnlock: vi.fn(() => Promise.resolve(true)),
  ensureLocksReadable: vi.fn(() => Promise.resolve(true)),
};
const notices = { show: vi.fn() };
/**
 * Shared by all opened dialogs. A value sent here plays the closing of the dialog, true meaning
 * that something was saved; as the subject never completes, a test can send several.
 */
const dialogClosed = new Subject<boolean>();
const dialogs = { open: vi.fn((..._args: unknown[]) => ({ afterClosed: () => dialogClosed })) };
const reloadCategories = vi.fn(() => Promise.resolve());

let panel: ComponentFixture<WorkspaceContextPanelComponent>;
/**
 * Taken from the panel's own injector, since the catalogue is provided on the component and each
 * panel gets a new one.
 */
const catalog = (): SampleCatalog => panel.debugElement.injector.get(SampleCatalog);
const element = (): HTMLElement => panel.nativeElement as HTMLElement;

/**
 * Sets the inputs without moving the router, so a test that checks the address has to navigate
 * first.
 */
async function show(url: string): Promise<void> {
  const { context, section } = parseWorkspaceRoute(url);
  panel.componentRef.setInput('context', context);
  panel.componentRef.setInput('section', section);
  await panel.whenStable();
}

/**
 * Throws when nothing fits, which lets tests prove with toThrow that a button is absent. A part of
 * the text is enough, but case counts: 'locked' finds "2 locked" and not "Locked".
 */
function button(text: string): HTMLButtonElement {
  const found = [...element().querySelectorAll('button')].find(
    (one) =>
      one.ariaLabel === text || one.getAttribute('aria-label') === text || one.textContent.includes(text),
  );
  if (!found) throw new Error(`No button ${text} in ${element().textContent}`);
  return found;
}

beforeEach(() => {
  // Forgets the recorded calls but leaves the implementations given above in place.
  vi.clearAllMocks();
  lock.enabled.set(true);
  lock.active.set(false);
  lock.withholdsEverything.set(false);
  // Lists draw what is in sight.
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(600);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', component: Page }]),
      provideTranslateService({ lang: 'en' }),
      { provide: ParentalLockService, useValue: lock },
      { provide: NoticesService, useValue: notices },
      { provide: MatDialog, useValue: dialogs },
      { provide: XtreamStore, useValue: { setSelectedItem: vi.fn() } },
      { provide: SOURCE_DIALOGS, useValue: { xtreamCategories: () => Promise.resolve(Page) } },
    ],
  });
  // Has to come before the first TestBed.inject, after which the test bed accepts no more
  // overrides.
  TestBed.overrideComponent(WorkspaceContextPanelComponent, {
    set: {
      providers: [
        SampleCatalog,
        {
          provide: PortalStores,
          // The stores come from the same SampleCatalog that catalog() returns, so a state set by
          // a test reaches the panel. Only reloadCategories is replaced, to count its calls.
          useFactory: () => {
            const { xtream, stores } = inject(SampleCatalog);
            return { ...stores, xtream: signal({ ...xtream, reloadCategories }) };
          },
        },
      ],
    },
  });
  // The real English texts, because the tests find buttons by what the user reads.
  TestBed.inject(TranslateService).setTranslation('en', english);
  panel = TestBed.createComponent(WorkspaceContextPanelComponent);
});

// Kids has the id 5. Movies and series add it to the address, whereas live sections without a
// category in the address stay as they are; where there is one, 3 becomes 5 and the query is kept.
it.each([
  ['/workspace/xtreams/x/vod', '/workspace/xtreams/x/vod/5'],
  ['/workspace/xtreams/x/live', '/workspace/xtreams/x/live'],
  ['/workspace/xtreams/x/live/3?q=a', '/workspace/xtreams/x/live/5?q=a'],
  ['/workspace/stalker/s/itv', '/workspace/stalker/s/itv'],
  ['/workspace/stalker/s/series/3', '/workspace/stalker/s/series/5'],
])('choosing a category at %s leads to %s', async (url, target) => {
  const router = TestBed.inject(Router);
  await router.navigateByUrl(url);
  await show(url);
  button('Kids').click();
  await panel.whenStable();
  await vi.waitFor(() => expect(router.url).toBe(target));
  // Asked of the Stalker store for Xtream addresses too, so the sample catalogue has to keep one
  // selection for both.
  expect(catalog().stalker.selectedCategoryId()).toBe('5');
  expect(element().querySelector('[aria-current="true"]')?.textContent).toContain('Kids');
});

it('the list of all channels of a portal has no address of its own', async () => {
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/workspace/stalker/s/vod/3');
  await show(router.url);
  // The list of all has the id '*', which is left out of the address, so the 3 goes away without a
  // successor.
  button('All channels').click();
  await vi.waitFor(() => expect(router.url).toBe('/workspace/stalker/s/vod'));
});

it('nothing can be chosen while the catalogue is imported', async () => {
  catalog().state.set('importing');
  await show('/workspace/xtreams/x/live');
  expect(element().querySelector('[role="status"]')?.textContent).toBe(
    'Syncing live categories... Fetching playlist data from source...',
  );
  // Both buttons are still drawn, or button would throw; they just can't be pressed.
  expect(button('Kids').disabled).toBe(true);
  expect(button('Manage categories').disabled).toBe(true);
});

describe('the parental lock', () => {
  const openMenu = async (name: string): Promise<boolean> => {
    const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true });
    // dispatchEvent returns false once a listener has called preventDefault, so true means that
    // the panel took the event over for its menu.
    return !button(name).dispatchEvent(event);
  };

  it('tells how much it withholds, and is opened there', async () => {
    await show('/workspace/xtreams/x/vod');
    // The mock names two locked ids even now, but they don't count until the lock is active.
    expect(() => button('locked')).toThrow();
    lock.active.set(true);
    await panel.whenStable();
    expect(button('2 locked').textContent).toContain('Enter PIN to show');
    lock.withholdsEverything.set(true);
    await panel.whenStable();
    button('Locked').click();
    expect(lock.requestUnlock).toHaveBeenCalledTimes(1);
  });

  it('locks and unlocks one category from its menu', async () => {
    await show('/workspace/stalker/s/itv');
    // The list of all can't be locked, so the event is left alone.
    expect(await openMenu('All channels')).toBe(false);
    expect(await openMenu('Sports')).toBe(true);
    // Searched in the whole document, as the menu is drawn in an overlay outside the panel.
    const item = await vi.waitFor(() => {
      const found = document.querySelector<HTMLElement>('[role="menuitem"]');
      expect(found?.textContent).toContain('Unlock category');
      return found;
    });
    // Saving fails on purpose, so that one click proves both the change asked for and the notice
    // about the failure.
    lock.setStalkerLocks.mockResolvedValue(false);
    item?.click();
    await vi.waitFor(() =>
      expect(notices.show).toHaveBeenCalledWith('PARENTAL_LOCK.SAVE_FAILED', expect.anything()),
    );
    // The lock receives a function and not a finished list: applied to ['1', '2'] it takes out
    // Sports and gives ['1'].
    const [playlistId, type, update] = lock.setStalkerLocks.mock.lastCall ?? [];
    expect([playlistId, type, update(['1', '2'])]).toEqual(['s', 'itv', ['1']]);
  });

  it('has no menu while it is switched off', async () => {
    lock.enabled.set(false);
    await show('/workspace/xtreams/x/vod');
    expect(await openMenu('Kids')).toBe(false);
    // A portal offers the dialog for all categories only while the lock is enabled.
    await show('/workspace/stalker/s/vod');
    expect(() => button('Manage categories')).toThrow();
  });
});

describe('the dialog for all categories', () => {
  it('reloads the categories of an Xtream source when it has changed them', async () => {
    await show('/workspace/xtreams/x/series');
    button('Manage categories').click();
    await vi.waitFor(() => expect(dialogs.open).toHaveBeenCalledTimes(1));
    expect(dialogs.open.mock.lastCall?.[1]).toMatchObject({
      data: { playlistId: 'x', contentType: 'series' },
    });
    // Closing without having saved must not reload anything.
    dialogClosed.next(false);
    expect(reloadCategories).not.toHaveBeenCalled();
    dialogClosed.next(true);
    expect(reloadCategories).toHaveBeenCalledTimes(1);
  });

  it('lists those of a portal without the list of all', async () => {
    await show('/workspace/stalker/s/vod');
    button('Manage categories').click();
    await vi.waitFor(() => expect(dialogs.open).toHaveBeenCalledTimes(1));
    const { data } = dialogs.open.mock.lastCall?.[1] as { data: { categories: { category_id: string }[] } };
    // The list of all would come first; '1' in its place shows that it was taken out.
    expect(data.categories[0].category_id).toBe('1');
  });

  it.each([
    ['moved on', () => show('/workspace/xtreams/x/live')],
    ['left', () => Promise.resolve(panel.destroy())],
  ])('does not open for somebody who %s before the PIN was entered', async (_what, leave) => {
    // Held open by the test, so that the user can leave while the PIN is still being asked for.
    const pin = Promise.withResolvers<boolean>();
    lock.requestUnlock.mockReturnValueOnce(pin.promise);
    await show('/workspace/xtreams/x/vod');
    button('Manage categories').click();
    // One way changes the place and the other destroys the panel; manageCategories looks for both.
    await leave();
    pin.resolve(true);
    // The timer lets the promise steps that follow the PIN run before the test looks for a dialog.
    await new Promise((done) => setTimeout(done));
    expect(dialogs.open).not.toHaveBeenCalled();
  });
});
