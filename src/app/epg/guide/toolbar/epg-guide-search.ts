/*
 * Turns typed text into programme hits from the guide's source. Each change of the text restarts a
 * delay, and only when it runs out is the source asked; a text that is too short empties the hits
 * at once instead. Answers are stored together with the text they belong to, which shows whether
 * the present text has been answered.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { EPG_GUIDE_SOURCE, type EpgGuideSearchHit } from '../epg-guide-source';

const MIN_LETTERS = 2;
const TYPING_DELAY_MS = 300;
const MOST_HITS = 20;

/** Searches programmes while the user types. */
@Injectable()
export class EpgGuideSearch {
  private readonly source = inject(EPG_GUIDE_SOURCE);
  private readonly timer = new RestartableTimer();
  private readonly typed = signal('');
  private readonly found = signal<{ query: string; hits: readonly EpgGuideSearchHit[] }>({
    query: '',
    hits: [],
  });

  readonly isEnabled = this.source.searchPrograms !== undefined;
  readonly query = this.typed.asReadonly();
  /** Those of an earlier text stay until there are new ones. */
  readonly hits = computed(() => this.found().hits);
  /**
   * False from a new text until its answer is stored, while the hits may still be those of the
   * text before.
   */
  readonly isAnswered = computed(() => this.found().query === this.query());
  readonly isOpen = computed(() => this.isEnabled && isLongEnough(this.query()));

  constructor() {
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  setQuery(query: string): void {
    this.typed.set(query);
    // Stopped in either case, or a text cut down to one letter would still be followed by the
    // search for the longer one.
    this.timer.stop();
    if (this.isOpen()) this.timer.start(TYPING_DELAY_MS, () => void this.run(query));
    else this.found.set({ query, hits: [] });
  }

  /**
   * The text is trimmed for the source only. It is stored as typed, since it is compared with the
   * typed text here and in isAnswered, where ' new' and 'new' differ.
   */
  private async run(query: string): Promise<void> {
    // One that fails has found nothing.
    const hits = await this.source.searchPrograms?.(query.trim()).catch(() => null);
    // A slow answer to an earlier text is dropped here. A missing result counts as an empty list.
    if (this.query() === query) this.found.set({ query, hits: (hits ?? []).slice(0, MOST_HITS) });
  }
}

function isLongEnough(query: string): boolean {
  return query.trim().length >= MIN_LETTERS;
}
