import { createOperationId } from '~common/identifiers';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import type { XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import type { ImportProgress, SectionProgress } from './content-state';

export interface XtreamContentSource {
  readonly playlistId: string;
  readonly credentials: XtreamCredentials;
}

export interface XtreamContentImportOptions {
  source: XtreamContentSource;
  /** In the order of fetching. */
  sections: readonly XtreamSection[];
  isWanted: boolean;
  dataSource: Pick<XtreamDataSource, 'importSection'>;
  onProgress(progress: ImportProgress): void;
  /** The section has a new list, or the reason why it has none. */
  onOutcome(section: XtreamSection, failure?: unknown): Promise<void>;
}

const WAITING: SectionProgress = { phase: 'preparing-content', done: 0, total: 0 };

/**
 * One import of a source: section after section, each of which can fail by itself. The one that the user looks at waits
 * for no other, unless the server refuses to send two lists at once.
 */
export class XtreamContentImport {
  private readonly id = createOperationId('xtream-import');
  private readonly ending = new AbortController();
  private readonly waiting: Set<XtreamSection>;
  private preferred?: XtreamSection;
  private readonly running = new Map<XtreamSection, Promise<void>>();
  /** Fetched while another one was: a failure may be due to that. */
  private readonly accompanied = new Set<XtreamSection>();
  private isOneByOne = false;
  private readonly progress: Map<XtreamSection, SectionProgress>;

  constructor(private readonly options: XtreamContentImportOptions) {
    this.waiting = new Set(options.sections);
    this.progress = new Map(options.sections.map((section) => [section, WAITING]));
  }

  /** Fetches this section before all others, if it is still to come. */
  prefer(section: XtreamSection): void {
    this.preferred = section;
    if (this.waiting.has(section) && !this.isOneByOne) this.start(section);
  }

  /** Fetches a section that has failed once more. */
  repeat(section: XtreamSection): void {
    if (this.progress.has(section)) return;
    this.waiting.add(section);
    this.report(section, WAITING);
  }

  /** Leaves out the sections that are not yet being fetched, and says which. */
  dropWaiting(): XtreamSection[] {
    const dropped = [...this.waiting];
    this.waiting.clear();
    for (const section of dropped) this.progress.delete(section);
    return dropped;
  }

  /** Never rejects. */
  async run(): Promise<void> {
    for (;;) {
      if (this.running.size === 0) {
        const next = this.next();
        if (!next || this.ending.signal.aborted) return;
        this.start(next);
      }
      await Promise.race(this.running.values());
    }
  }

  cancel(): void {
    this.tell(true);
    this.ending.abort();
  }

  private next(): XtreamSection | undefined {
    const [first] = this.waiting;
    return this.preferred && this.waiting.has(this.preferred) ? this.preferred : first;
  }

  private start(section: XtreamSection): void {
    this.waiting.delete(section);
    this.running.set(
      section,
      this.fetch(section).finally(() => this.running.delete(section)),
    );
    if (this.running.size > 1) for (const each of this.running.keys()) this.accompanied.add(each);
  }

  private async fetch(section: XtreamSection): Promise<void> {
    const { source, dataSource, onOutcome } = this.options;
    const { signal } = this.ending;
    this.report(section, WAITING);
    try {
      await dataSource.importSection(source.playlistId, source.credentials, section, {
        signal,
        onPhaseChange: (phase) => this.report(section, { phase }),
        onProgress: (done, total) => this.report(section, { done, total }),
      });
      await onOutcome(section);
    } catch (error) {
      if (signal.aborted) return;
      if (this.accompanied.delete(section)) {
        this.isOneByOne = true;
        this.waiting.add(section);
        this.report(section, WAITING);
        return;
      }
      await onOutcome(section, error);
    }
    this.progress.delete(section);
    this.tell();
  }

  private report(section: XtreamSection, change: Partial<SectionProgress>): void {
    this.progress.set(section, { ...(this.progress.get(section) ?? WAITING), ...change });
    this.tell();
  }

  private tell(isCancelling = false): void {
    if (this.ending.signal.aborted) return;
    const { isWanted, onProgress } = this.options;
    onProgress({ id: this.id, sections: new Map(this.progress), isCancelling, isWanted });
  }
}
