/*
 * Checks how the lists of a source are loaded, imported, shown and kept when requests overlap,
 * fail or are cancelled. `TestSource` plays both the store, by holding the state, and the server,
 * by leaving each import open until a test answers it with `send` or `fail`. A test opens a page,
 * answers requests in a chosen order and compares the state and the order of requests. The helpers
 * of `content-state` are applied to the same state, so the tests also cover what a page would make
 * of it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectivityGuardSkipMessage } from '~common/portals/portal-requests';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import type { XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamDataSource, XtreamImportOptions } from '~/playlists/xtream/xtream-data-source';
import {
  blockReasonOf,
  INITIAL_CONTENT_STATE,
  isWaitingForImport,
  shownProgress,
  type XtreamContentState,
} from './content-state';
import { XtreamSourceContent, type XtreamSourceContentOptions } from './source-content';

/**
 * `typeof null` is `object` too, so the absence of a reason passes through the first branch and
 * comes out as null.
 */
const wordOf = (reason: ReturnType<typeof blockReasonOf>): string | null =>
  typeof reason === 'object' ? (reason?.says ?? null) : reason;
const title = (name: string): XtreamContentRow => ({ title: name }) as XtreamContentRow;

/** An account whose server answers when the test says so. */
class TestSource {
  state: XtreamContentState = INITIAL_CONTENT_STATE;
  /**
   * Lists in storage. One that is here but not in `imported` is an older list: it can be shown,
   * but a new one is still fetched.
   */
  readonly kept = new Map<XtreamSection, string>();
  readonly imported = new Set<XtreamSection>();
  /**
   * Grows with each request, repeated ones included, so it shows order as well as number.
   */
  readonly asked: XtreamSection[] = [];
  private readonly answers = new Map<XtreamSection, PromiseWithResolvers<string>>();
  accountStatus = 'active';
  isRefreshWanted = false;
  first: XtreamContentRow[] = [];
  /** What was told of each, null for a good one. */
  readonly refreshes: (string | null)[] = [];

  readonly dataSource = {
    isImported: async (_id: string, section: XtreamSection) => this.imported.has(section),
    getCategories: async () => [],
    getFirstContent: async () => this.first,
    getContent: async (_id: string, section: XtreamSection) =>
      this.kept.has(section) ? [title(this.kept.get(section) ?? '')] : [],
    importSection: async (
      _id: string,
      _login: object,
      section: XtreamSection,
      options: XtreamImportOptions,
    ) => {
      this.asked.push(section);
      const answer = Promise.withResolvers<string>();
      this.answers.set(section, answer);
      // Lets a cancelled import end with a rejection, as an aborted request would. Without it the
      // import would wait for an answer for ever.
      options.signal?.addEventListener('abort', () => answer.reject(new DOMException('', 'AbortError')));
      const list = await answer.promise;
      // Reached only after a good answer, so a failure leaves the older list in place.
      this.kept.set(section, list);
      this.imported.add(section);
    },
  } as unknown as XtreamDataSource;

  open(): XtreamSourceContent {
    return new XtreamSourceContent({
      source: { playlistId: 'a', credentials: { serverUrl: 'http://tv', username: 'u', password: 'p' } },
      dataSource: this.dataSource,
      refreshRequests: { take: () => this.isRefreshWanted },
      // Reads the field at each call, so a test can change the status after the source was opened.
      accountStatus: async () => this.accountStatus,
      onRefreshed: (failure: string | null) => this.refreshes.push(failure),
      state: () => this.state,
      change: (update: (state: XtreamContentState) => Partial<XtreamContentState>) =>
        (this.state = { ...this.state, ...update(this.state) }),
    } as unknown as XtreamSourceContentOptions);
  }

  /** Answers the request that waits longest, unless a section is named. */
  async send(list: string, section?: XtreamSection): Promise<void> {
    this.takeAnswer(section).resolve(list);
    await settle();
  }

  async fail(error: unknown, section?: XtreamSection): Promise<void> {
    this.takeAnswer(section).reject(error);
    await settle();
  }

  /**
   * A Map keeps the order of insertion, so its first key is the request that has waited longest.
   * The answer is taken out, and the next call without a section gets the following one.
   */
  private takeAnswer(section = [...this.answers.keys()][0]): PromiseWithResolvers<string> {
    const answer = this.answers.get(section);
    if (!answer) throw new Error('Nobody has asked for it');
    this.answers.delete(section);
    return answer;
  }

  /**
   * Puts state, reason and titles into one text, such as `ready Film` or `error expired`; the
   * filter drops a missing reason.
   */
  shown(section: XtreamSection): string {
    const { loadState, titles, blockReason } = this.state.sections[section];
    return [loadState, wordOf(blockReason), ...titles.map((row) => row.title)].filter(Boolean).join(' ');
  }
}

/**
 * A timer fires only after the queued promise callbacks have run, so the import has taken in the
 * answer and sent its next request by then.
 */
const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));

let source: TestSource;
beforeEach(() => {
  source = new TestSource();
  // The note that an import was cancelled is kept there by playlist id, and all tests use the id
  // `a`.
  localStorage.clear();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

describe('the lists of a source', () => {
  it('are fetched one after the other, that of the page first', async () => {
    const content = source.open();
    await content.open('vod');
    // The page waits because its list is `loading`, has no titles yet and is part of the import.
    expect([source.shown('vod'), isWaitingForImport(source.state)]).toEqual(['loading', true]);
    await source.send('Film');
    expect([source.shown('vod'), isWaitingForImport(source.state)]).toEqual(['ready Film', false]);
    await source.send('Channel');
    await source.send('Series');
    expect(source.asked).toEqual(['vod', 'live', 'series']);
    // Nobody has looked at the channels yet.
    expect([source.shown('live'), source.shown('series')]).toEqual(['idle', 'idle']);
    await content.open('live');
    // The channels came during the import, so opening their page needs no further request. With
    // the last section done the progress is null.
    expect([source.shown('live'), source.state.importProgress]).toEqual(['ready Channel', null]);
  });

  it('do not wait for the slow one of a page that the user has left', async () => {
    const content = source.open();
    await content.open('vod');
    await content.open('series');
    // The series start at once beside the films, while the channels stay in line until nothing
    // else is running.
    expect(source.asked).toEqual(['vod', 'series']);
    // Both sections are in the phase `preparing-content`, so the page's own section is the one
    // told of.
    expect(shownProgress(source.state)?.section).toBe('series');
    await source.send('Series', 'series');
    expect([source.shown('series'), isWaitingForImport(source.state)]).toEqual(['ready Series', false]);
    await source.send('Film');
    await source.send('Channel');
    expect([source.shown('vod'), source.state.importProgress]).toEqual(['ready Film', null]);
  });

  it('wait for each other where the server sends one at a time', async () => {
    const content = source.open();
    await content.open('vod');
    await content.open('live');
    // Films and channels ran together, so this failure is not final: the channels go back in line
    // and from now on one section is fetched at a time.
    await source.fail(Object.assign(new Error(), { status: 503 }), 'live');
    expect([source.shown('live'), isWaitingForImport(source.state)]).toEqual(['loading', true]);
    await content.open('series');
    expect(source.asked).toEqual(['vod', 'live']);
    // The other request has broken off the first one too.
    await source.fail(Object.assign(new Error(), { code: 'ECONNRESET' }), 'vod');
    // With both broken off, the line is series, channels, films. The series go first as the
    // section preferred last.
    await source.send('Series');
    // This time the channels ran alone, so the same 503 counts and becomes `unavailable`.
    await source.fail(Object.assign(new Error(), { status: 503 }));
    await source.send('Film');
    expect(source.asked.slice(2)).toEqual(['series', 'live', 'vod']);
    expect([source.shown('live'), source.shown('vod')]).toEqual(['error unavailable', 'ready Film']);
  });

  it('are shown as they are kept until newer ones have come, and stay when none come', async () => {
    source.kept.set('vod', 'Old film').set('live', 'Old channel');
    await source.open().open('vod');
    expect([source.shown('vod'), isWaitingForImport(source.state)]).toEqual(['ready Old film', false]);
    // The failure does not replace the kept films, and the import goes on with the channels.
    await source.fail(Object.assign(new Error(), { code: 'xtream-expired' }));
    expect(source.shown('vod')).toBe('ready Old film');
    await source.send('New channel');
    expect(source.kept.get('live')).toBe('New channel');
  });

  it('begin with what the page shows first, also while others are imported', async () => {
    source.kept.set('vod', 'All films');
    source.first = [title('First film')];
    const whole = Promise.withResolvers<XtreamContentRow[]>();
    // Holds back the whole list once, so that the moment when only the first titles are there can
    // be looked at.
    vi.spyOn(source.dataSource, 'getContent').mockReturnValueOnce(whole.promise);
    const opened = source.open().open('vod', { categoryId: null, order: 'name-asc', language: 'en' });
    await settle();
    const sections = new Map([['vod', { phase: 'saving-content', done: 1, total: 2 }]] as const);
    const importProgress = { id: '', sections, isCancelling: false, isWanted: false };
    // The list is still `loading` and belongs to the import, but it already has a title and the
    // import is not wanted by the user, so the page need not wait.
    expect([source.shown('vod'), isWaitingForImport({ ...source.state, importProgress })]).toEqual([
      'loading First film',
      false,
    ]);
    whole.resolve([title('All films')]);
    await opened;
    expect(source.shown('vod')).toBe('ready All films');
  });

  // The order of the checks matters for some rows: `provider-protection` comes with a 503 but is
  // told by its code, and the refusal without a list keeps the provider's own words despite its
  // 502.
  it.each([
    [{ code: 'xtream-expired' }, 'expired'],
    [{ status: 401 }, 'inactive'],
    [{ code: 'ECONNREFUSED' }, 'unavailable'],
    [{ message: connectivityGuardSkipMessage('tv') }, 'unavailable'],
    [{ code: 'provider-moved' }, 'moved'],
    [{ code: 'provider-protection', status: 503 }, 'protected'],
    [{ code: 'xtream-no-list', message: 'Too many connections', status: 502 }, 'Too many connections'],
    [{ status: 500 }, 'error'],
  ])('fail each by itself: %j is %s', async (failure, reason) => {
    const content = source.open();
    await content.open('series');
    await source.fail(Object.assign(new Error(), failure));
    expect([source.shown('series'), wordOf(blockReasonOf(source.state))]).toEqual([
      `error ${reason}`,
      reason,
    ]);
    await source.send('Channel');
    await content.open('live');
    expect([source.shown('live'), blockReasonOf(source.state)]).toEqual(['ready Channel', null]);
    await source.send('Film');

    await content.open('series');
    // Opening the page of a failed list again sends no new request; only the retry below does.
    expect(source.asked).toEqual(['series', 'live', 'vod']);
    await content.retry();
    await source.send('Series');
    expect(source.shown('series')).toBe('ready Series');
  });

  it('are not asked for one by one when the account itself is refused', async () => {
    const content = source.open();
    source.accountStatus = 'unavailable';
    await content.open('vod');
    // A 401 is looked at before the account status `unavailable`, hence `inactive`. As the account
    // is not active either, the channels get the same reason without a request of their own.
    await source.fail(Object.assign(new Error(), { status: 401 }));
    await content.open('live');
    expect([source.asked, source.shown('live')]).toEqual([['vod'], 'error inactive']);
    await content.retry();
    await source.send('Channel');
    expect(source.shown('live')).toBe('ready Channel');
  });

  it('are fetched again while others are still to come', async () => {
    const content = source.open();
    await content.open('live');
    await source.fail(Object.assign(new Error(), { status: 500 }));
    await content.retry();
    await source.send('Film');
    await source.send('Channel');
    // The repeated channels come before the series, which have been waiting since the beginning.
    expect([source.asked, source.shown('live')]).toEqual([
      ['live', 'vod', 'live', 'series'],
      'ready Channel',
    ]);
  });

  it('keep nobody from the page of a film', async () => {
    const content = source.open();
    await content.open('vod/title');
    // The page of a film can do without its list, so neither loading nor a failure takes its
    // place.
    expect([source.shown('vod'), isWaitingForImport(source.state)]).toEqual(['loading', false]);
    await source.fail(Object.assign(new Error(), { status: 500 }));
    expect([source.shown('vod'), blockReasonOf(source.state)]).toEqual(['error error', null]);
  });

  it('are not fetched again by themselves when the user has stopped it', async () => {
    const content = source.open();
    await content.open('vod');
    content.cancelImport();
    await settle();
    expect(source.shown('vod')).toBe('error cancelled');
    content.end();
    // Begins with an empty state, as after a reset, so only the stored note can tell the second
    // object of the cancelling.
    source.state = INITIAL_CONTENT_STATE;
    const next = source.open();
    await next.open('vod');
    expect([source.shown('vod'), source.asked]).toEqual(['error cancelled', ['vod']]);
    await next.retry();
    await source.send('Film');
    expect(source.shown('vod')).toBe('ready Film');
  });

  it('hide behind a refresh that the user wants to see, and whose failure is told', async () => {
    source.kept.set('vod', 'Old film');
    source.isRefreshWanted = true;
    await source.open().open('vod');
    // The old film is `ready`, yet the page waits, because the user has asked to see this import.
    expect(isWaitingForImport(source.state)).toBe(true);
    await source.fail(Object.assign(new Error(), { code: 'xtream-expired' }));
    for (const list of ['Channel', 'Series']) await source.send(list);
    // One message stands for the whole refresh, although two of the three lists have come.
    expect([source.shown('vod'), source.refreshes]).toEqual(['ready Old film', ['expired']]);
  });

  it('stay in sight while the user refreshes the open source', async () => {
    for (const section of ['vod', 'live', 'series'] as const) {
      source.kept.set(section, 'Old');
      source.imported.add(section);
    }
    const content = source.open();
    await content.open('live');
    // Makes the lists count as outdated while they stay in storage, so the retry has something to
    // fetch.
    source.imported.clear();
    source.isRefreshWanted = true;
    await content.retry();
    expect([source.shown('live'), isWaitingForImport(source.state)]).toEqual(['ready Old', false]);
    for (const list of ['Channel', 'Film', 'Series']) await source.send(list);
    // A null in `refreshes` is a refresh that went well, told once for all three lists.
    expect([source.shown('live'), source.refreshes]).toEqual(['ready Channel', [null]]);
  });

  it('change nothing any more when another source is open', async () => {
    const content = source.open();
    await content.open('vod');
    content.end();
    source.state = INITIAL_CONTENT_STATE;
    await source.send('Film');
    // `toBe` compares identity, so even a change that wrote equal values would be noticed.
    expect(source.state).toBe(INITIAL_CONTENT_STATE);
  });
});
