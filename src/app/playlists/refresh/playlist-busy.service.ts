import { computed, Injectable, signal } from '@angular/core';

/** Which sources are being worked on. */
@Injectable({ providedIn: 'root' })
export class PlaylistBusyService {
  private readonly marks = signal<readonly (readonly string[])[]>([]);

  readonly busyIds = computed<ReadonlySet<string>>(() => new Set(this.marks().flat()));

  isBusy(id: string): boolean {
    return this.busyIds().has(id);
  }

  /** Marks the sources until the returned function is called. One source may have several marks. */
  mark(ids: readonly string[]): () => void {
    const mark = [...ids];
    this.marks.update((marks) => [...marks, mark]);
    return () => this.marks.update((marks) => marks.filter((other) => other !== mark));
  }
}
