import { computed, signal } from '@angular/core';
import { vodFailoverScore } from './vod-failover-score';
import type { VodMatchKind, VodSourceCandidate, VodSourceEntry } from './vod-source';

type Probe = VodSourceEntry['probe'];

/** The copies of one film: which plays, which is preferred, which were tried and whether they answer. */
export class MultiSourceController {
  private readonly copies = signal<readonly VodSourceCandidate[]>([]);
  private readonly active = signal<string | null>(null);
  private readonly pinned = signal<string | null>(null);
  private readonly tried = signal<ReadonlySet<string>>(new Set());
  private readonly probes = signal<ReadonlyMap<string, Probe>>(new Map());
  private readonly kind = signal<VodMatchKind>('title-year');
  private resumeSeconds = 0;

  readonly activeSourceId = this.active.asReadonly();
  readonly matchKind = this.kind.asReadonly();
  readonly sources = computed(() =>
    this.copies().map((copy): VodSourceEntry => {
      const { id } = copy;
      return {
        ...copy,
        isActive: id === this.active(),
        isPinned: id === this.pinned(),
        isTried: this.tried().has(id),
        probe: this.probes().get(id) ?? { status: 'idle' },
      };
    }),
  );

  /** What is known of copies by their id stays. */
  setSources(copies: readonly VodSourceCandidate[], matchKind: VodMatchKind): void {
    this.copies.set(copies);
    this.kind.set(matchKind);
  }

  /** Does nothing for a copy that is not in the list. */
  updateSource(changed: VodSourceCandidate): void {
    this.copies.update((copies) => copies.map((copy) => (copy.id === changed.id ? changed : copy)));
  }

  findSource(id: string | null): VodSourceCandidate | null {
    return this.copies().find((copy) => copy.id === id) ?? null;
  }

  setActiveSource(id: string): void {
    this.active.set(id);
  }

  markTried(id: string): void {
    this.tried.update((tried) => new Set(tried).add(id));
  }

  markPlaying(id: string): void {
    this.markTried(id);
    this.setActiveSource(id);
  }

  setPinnedSource(id: string | null): void {
    this.pinned.set(id);
  }

  setProbe(id: string, probe: Probe): void {
    this.probes.update((probes) => new Map(probes).set(id, probe));
  }

  /** Where the next copy begins. */
  getResumeSeconds(): number {
    return this.resumeSeconds;
  }

  setResumeSeconds(seconds: number): void {
    if (Number.isFinite(seconds) && seconds >= 0) this.resumeSeconds = seconds;
  }

  /** Only while no other position is known. */
  seedResumeSeconds(seconds: number): void {
    if (this.resumeSeconds === 0) this.setResumeSeconds(seconds);
  }

  /** The best copy that was not tried yet; of equals the first. */
  pickFailoverTarget(): VodSourceCandidate | null {
    const [best] = this.sources()
      .filter((copy) => !copy.isActive && !copy.isTried)
      .sort((a, b) => vodFailoverScore(b) - vodFailoverScore(a));
    return this.findSource(best?.id ?? null);
  }
}
