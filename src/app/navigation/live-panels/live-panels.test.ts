/*
 * Runs the panels controller, the channel list directive and the category key handler together on
 * one small page, with the real sidebar service and a mocked popover. Tests that follow the focus
 * through a panel change wait for the page to settle before they read it. Keys are dispatched at
 * the focused element, and a listener on the body tells whether they got past the lists. A test
 * has to call open first, since the helpers read the shared page.
 */
import { Component, type ElementRef, signal, viewChild } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ChannelScrollFocusDirective } from './channel-scroll-focus.directive';
import { focusLiveChannelsFromCategory } from './column-focus';
import { createLivePanelsController, LIVE_CATEGORIES_POPOVER } from './live-panels-controller';
import { LiveSidebarStateService } from './live-sidebar-state.service';

/** A live page, with all that its panels need. */
@Component({
  template: `
    <input />
    @if (panels.isSidebarCollapsed()) {
      <button #restore id="restore" type="button">Show</button>
    }
    <aside
      [attr.inert]="panels.isSidebarCollapsed() ? '' : null"
      [class.sidebar-collapsed]="panels.isSidebarCollapsed()"
    >
      @if (panels.canOpenCategoriesPopover()) {
        <button #categories id="show-categories" type="button">Categories</button>
      }
      <div id="portal-categories">
        <button id="category" type="button" aria-current="true" (keydown)="onCategoryKey($event)">
          News
        </button>
      </div>
      <div id="live-channels" aria-label="Channels" appChannelScrollFocus>
        <div class="channel-list-item" data-row>
          <button id="channel" class="channel-content" type="button"><span id="name">One</span></button>
          <button id="favorite" type="button">Favourite</button>
        </div>
      </div>
    </aside>
  `,
  imports: [ChannelScrollFocusDirective],
})
class LivePage {
  private readonly restore = viewChild<ElementRef<HTMLElement>>('restore');
  private readonly categories = viewChild<ElementRef<HTMLElement>>('categories');
  readonly hasCategory = signal(true);
  readonly onCategoryKey = focusLiveChannelsFromCategory;
  /**
   * Field initialisers run from top to bottom, so the two view queries and the signal must stand
   * above this call, which reads the fields at once.
   */
  readonly panels = createLivePanelsController({
    surface: 'portal',
    hasSelectedCategory: this.hasCategory,
    restoreButton: this.restore,
    showCategoriesButton: this.categories,
  });
}

const popover = { open: vi.fn(), showCategoriesPanel: vi.fn() };
let page: ComponentFixture<LivePage>;

async function open(): Promise<void> {
  TestBed.configureTestingModule({
    providers: [{ provide: LIVE_CATEGORIES_POPOVER, useValue: popover }],
  });
  page = TestBed.createComponent(LivePage);
  document.body.append(page.nativeElement);
  await page.whenStable();
}

const find = (selector: string): HTMLElement => page.nativeElement.querySelector(selector);
const focusedId = (): string | undefined => document.activeElement?.id;
/** Presses a key where the focus is; gives what the page around the panels gets to see of it. */
function press(key: string, options: KeyboardEventInit = {}): 'unseen' | 'seen' {
  const seen = vi.fn();
  document.body.addEventListener('keydown', seen, { once: true });
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options });
  document.activeElement?.dispatchEvent(event);
  // The once option takes the listener off only if the key arrived; after a stopped key it would
  // stay on the body.
  document.body.removeEventListener('keydown', seen);
  return seen.mock.calls.length > 0 ? 'seen' : 'unseen';
}

beforeEach(() => void vi.clearAllMocks());
afterEach(() => {
  page.nativeElement.remove();
  // Collapsing or hiding writes the portal's choice to storage, and the next page would start from
  // it.
  localStorage.clear();
});

describe('the panels of a live page', () => {
  it('hand the focus to the button that brings them back', async () => {
    await open();
    find('.channel-content').focus();
    // The focused channel now stands in an inert aside, which counts as lost focus, so the
    // controller's effect moves it to the button once that is drawn.
    page.componentInstance.panels.collapsePanels();
    await page.whenStable();
    expect(focusedId()).toBe('restore');

    // Going straight from collapsed to hidden categories removes the focused restore button, so
    // the focus is lost a second time.
    TestBed.inject(LiveSidebarStateService).hideCategories('portal');
    await page.whenStable();
    expect(focusedId()).toBe('show-categories');
  });

  it('leave the focus where the user has it', async () => {
    await open();
    find('input').focus();
    page.componentInstance.panels.toggleSidebar();
    await page.whenStable();
    expect(document.activeElement).toBe(find('input'));
  });

  it('show the categories while there is none chosen', async () => {
    await open();
    const { panels, hasCategory } = page.componentInstance;
    const sidebar = TestBed.inject(LiveSidebarStateService);
    sidebar.hideCategories('portal');
    expect(panels.effectiveLevel()).toBe('categories-hidden');
    // The stored choice stays; only the derived level changes, because the popover can't be opened
    // without a selected category.
    hasCategory.set(false);
    expect(panels.effectiveLevel()).toBe('expanded');
    expect(sidebar.areCategoriesHiddenFor('portal')()).toBe(true);
    panels.showCategories();
    expect(popover.showCategoriesPanel).toHaveBeenCalledOnce();
  });
});

describe('the keyboard in the lists of a live page', () => {
  it.each([
    ['ltr', 'ArrowRight', 'ArrowLeft'],
    ['rtl', 'ArrowLeft', 'ArrowRight'],
  ])('moves between the channels and the chosen category (%s)', async (direction, onwards, back) => {
    await open();
    page.nativeElement.dir = direction;
    find('.channel-content').focus();
    expect([press(back), focusedId()]).toEqual(['unseen', 'category']);
    // With a modifier the handler returns early, so the key travels on to the body and the focus
    // stays.
    expect([press(onwards, { altKey: true }), focusedId()]).toEqual(['seen', 'category']);
    expect([press(back), focusedId()]).toEqual(['seen', 'category']);
    expect([press(onwards), focusedId()]).toEqual(['unseen', 'channel']);
  });

  it('is not noticed by the player where it moves the focus or scrolls', async () => {
    await open();
    find('.channel-content').focus();
    // Space is stopped only when the list itself is its target; here that is the channel's button,
    // so the body sees it.
    expect([press(' '), press('ArrowDown'), press('ArrowRight'), focusedId()]).toEqual([
      'seen',
      'unseen',
      'unseen',
      'favorite',
    ]);
    find('#live-channels').focus();
    expect([press(' '), press('m')]).toEqual(['unseen', 'seen']);
  });

  // A dispatched click doesn't move the focus by itself, so it stays on the channel unless the
  // directive takes it: that needs a count above 0 and a target within the channel's button.
  it.each([
    ['#name', 1, 'live-channels'],
    ['#name', 0, 'channel'],
    ['#favorite', 1, 'channel'],
  ])('after a click on %s (count %s) is in "%s"', async (selector, detail, expected) => {
    await open();
    find('.channel-content').focus();
    find(selector).dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
    expect(focusedId()).toBe(expected);
  });
});
