/*
 * Tests what the panel views share, through a bare subclass that records the days it is told to
 * show. The programme's card is replaced by a Subject, which the tests use to close it with a
 * chosen result. `createView` sets the inputs and gathers three outputs in one list, so their
 * order counts as well.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import {
  ProgrammeDialogService,
  type ProgrammeDialogResult,
} from '~/widgets/programme-dialog/programme-dialog.service';
import type { ShownProgram } from './epg-panel';
import { EpgPanelView } from './epg-panel-view';

const HOUR_MS = 3_600_000;

@Component({ template: '' })
class ViewComponent extends EpgPanelView {
  readonly shownDays: string[] = [];

  protected showNow(): void {
    this.shownDays.push('now');
  }
  protected showDay(day: string): void {
    this.shownDays.push(day);
  }
  openCard(shown: ShownProgram): void {
    this.openDetails(shown);
  }
}

/**
 * Serves the cards of all tests and never completes, so a subscription ends only with its view.
 */
const closed = new Subject<ProgrammeDialogResult | undefined>();
const open = vi.fn(() => closed);

function createView(inputs: Record<string, unknown>) {
  const fixture = TestBed.createComponent(ViewComponent);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const events: unknown[] = [];
  const view = fixture.componentInstance;
  view.programActivated.subscribe(({ type }) => events.push(type));
  view.returnToLive.subscribe(() => events.push('live'));
  view.selectedDateChange.subscribe((day) => events.push(day));
  return { fixture, view, events };
}

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [{ provide: ProgrammeDialogService, useValue: { open } }] });
});

const ARCHIVE = {
  archiveContextKey: 'home:river',
  archivePlaybackAvailable: true,
  archiveDownloadAvailable: true,
  archiveDays: 2,
};

// The result of the card, what the page changes while the card is open, and the events expected.
// The last three rows choose something that was possible when the card opened but no longer is.
it.each<[ProgrammeDialogResult | undefined, Record<string, unknown>, unknown[]]>([
  ['live', {}, ['live']],
  ['timeshift', {}, ['timeshift']],
  ['copy-catchup-url', {}, ['copy-catchup-url']],
  ['download-catchup', {}, ['download-catchup']],
  ['', {}, []],
  [undefined, {}, []],
  ['timeshift', { archiveContextKey: 'home:piazza' }, []],
  ['copy-catchup-url', { archivePlaybackAvailable: false }, []],
  ['download-catchup', { archiveDownloadAvailable: false }, []],
])('a card closed with %j, after %j has changed, leads to %j', (result, changes, expected) => {
  const { fixture, view, events } = createView(ARCHIVE);
  // Ended four hours ago, well within the two days of the archive.
  const startMs = Date.now() - 5 * HOUR_MS;
  const program = { title: 'Journal' } as EpgProgram;
  view.openCard({ program, key: 'a', startMs, stopMs: startMs + HOUR_MS, when: 'past' });
  expect(open).toHaveBeenLastCalledWith(
    expect.objectContaining({ archiveDownloadAvailable: true, primaryAction: 'timeshift' }),
  );
  // Set after opening, so the view has to check again when the card closes.
  for (const [name, value] of Object.entries(changes)) fixture.componentRef.setInput(name, value);
  closed.next(result);
  expect(events).toEqual(expected);
});

it('a card left open does nothing once its view is gone', () => {
  const { fixture, view, events } = createView(ARCHIVE);
  view.openCard({ program: {} as EpgProgram, key: 'a', startMs: 0, stopMs: 1, when: 'past' });
  fixture.destroy();
  // Live needs no archive and the context is unchanged, so only the end of the subscription keeps
  // this quiet.
  closed.next('live');
  expect(events).toEqual([]);
});

it('the day moves at once, and follows the page without telling it', () => {
  const { fixture, view, events } = createView({ selectedDate: '2026-03-28' });
  // The page doesn't answer with a new `selectedDate`, yet the second step starts from the 29th
  // and reaches the 30th.
  view.stepDay('next');
  view.stepDay('next');
  expect([events, view.shownDays]).toEqual([
    ['2026-03-29', '2026-03-30'],
    ['2026-03-29', '2026-03-30'],
  ]);
  // A blank date means today. The view follows without emitting, so there are still two events.
  fixture.componentRef.setInput('selectedDate', ' ');
  expect([view.isViewToday(), events.length]).toEqual([true, 2]);
});
