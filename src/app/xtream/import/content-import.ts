import { createOperationId } from '~common/identifiers';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import type { XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import type { ImportProgress } from './content-state';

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

/** One import of a source: section after section, each of which can fail by itself. */
export class XtreamContentImport {
  private readonly id = createOperationId('xtream-import');
  private readonly ending = new AbortController();
  private readonly waiting: XtreamSection[];
  private progress: ImportProgress;

  constructor(private readonly options: XtreamContentImportOptions) {
    this.waiting = [...options.sections];
    const [section] = options.sections;
    this.progress = {
      id: this.id,
      section,
      phase: 'preparing-content',
      done: 0,
      total: 0,
      isCancelling: false,
      isWanted: options.isWanted,
    };
  }

  /** Fetches this section next, if it is still to come. */
  prefer(section: XtreamSection): void {
    const place = this.waiting.indexOf(section);
    if (place > 0) this.waiting.unshift(...this.waiting.splice(place, 1));
  }

  /** Fetches a section that has failed once more. */
  repeat(section: XtreamSection): void {
    if (!this.waiting.includes(section)) this.waiting.push(section);
  }

  /** Never rejects. */
  async run(): Promise<void> {
    const { source, dataSource, onOutcome } = this.options;
    const { signal } = this.ending;
    for (let section = this.waiting.shift(); section && !signal.aborted; section = this.waiting.shift()) {
      this.report({ section, phase: 'preparing-content', done: 0, total: 0 });
      try {
        await dataSource.importSection(source.playlistId, source.credentials, section, {
          signal,
          onPhaseChange: (phase) => this.report({ phase }),
          onProgress: (done, total) => this.report({ done, total }),
        });
        await onOutcome(section);
      } catch (error) {
        if (!signal.aborted) await onOutcome(section, error);
      }
    }
  }

  cancel(): void {
    this.report({ isCancelling: true });
    this.ending.abort();
  }

  private report(change: Partial<ImportProgress>): void {
    if (this.ending.signal.aborted) return;
    this.progress = { ...this.progress, ...change };
    this.options.onProgress(this.progress);
  }
}
