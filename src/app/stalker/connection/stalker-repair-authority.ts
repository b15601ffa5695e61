import { tryAcquireStalkerPlaylistEditLock } from '~/playlists/records/playlist-locks';

interface Source {
  /** Edits that are open, and all that ever began. */
  openEdits: number;
  edits: number;
  running?: Promise<unknown>;
}

/** Lets one repair at a time work on a source, in all windows, and none while the user edits it. */
export class StalkerRepairAuthority {
  private readonly sources = new Map<string, Source>();

  /** From now on no repair begins, and a running one learns of the edit. */
  block(id: string): void {
    const source = this.sourceOf(id);
    source.openEdits++;
    source.edits++;
  }

  unblock(id: string): void {
    const source = this.sourceOf(id);
    source.openEdits = Math.max(0, source.openEdits - 1);
  }

  /** Resolves when no repair runs, however it ended. */
  async wait(id: string): Promise<void> {
    for (let running; (running = this.sources.get(id)?.running);) await running.catch(() => undefined);
  }

  /** The function tells whether the user is editing the source, or has since the call. */
  watchEdits(id: string): () => boolean {
    const source = this.sourceOf(id);
    const { edits } = source;
    return () => source.openEdits > 0 || source.edits !== edits;
  }

  /** Gives nothing when the source is being edited, here or in another window. */
  async run<T>(id: string, task: (wasEdited: () => boolean) => Promise<T>): Promise<T | undefined> {
    const source = this.sourceOf(id);
    while (source.running) await source.running;
    if (source.openEdits > 0) return undefined;
    const wasEdited = this.watchEdits(id);
    const run = this.runAlone(id, () => task(wasEdited));
    source.running = run;
    try {
      return await run;
    } finally {
      source.running = undefined;
    }
  }

  private async runAlone<T>(id: string, task: () => Promise<T>): Promise<T | undefined> {
    const lock = await tryAcquireStalkerPlaylistEditLock(id).catch(() => null);
    if (lock?.status !== 'acquired') return undefined;
    try {
      return await task();
    } finally {
      lock.release();
      await lock.released;
    }
  }

  private sourceOf(id: string): Source {
    let source = this.sources.get(id);
    if (!source) this.sources.set(id, (source = { openEdits: 0, edits: 0 }));
    return source;
  }
}
