/*
 * Ranks the settings this device can show against a typed query, and carries the chosen one over
 * to the settings page. Capabilities narrow the sections and then the entries; what is left is
 * translated, and a query is scored against those texts. Choosing a result tells the listeners,
 * empties the query, stores a pending request and navigates. Whoever shows the row must hand that
 * same request object back to completeReveal, or it stays pending.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { SETTINGS_PLAYLIST_MANAGEMENT } from '~/tv/tv-runtime.service';
import {
  SETTINGS_SECTIONS,
  type SettingsCapability,
  type SettingsSection,
} from '../context/settings-sections';
import { SETTINGS_SEARCH_ENTRIES, type SettingsSearchEntry } from './settings-search-entries';
import { scoreSettingsEntry, tokenizeSettingsQuery } from './settings-search-score';

export interface SettingsSearchResult {
  entry: SettingsSearchEntry;
  section: SettingsSection;
  /** These are translated. */
  label: string;
  description: string;
  sectionLabel: string;
  score: number;
}

/** Asks the page of the settings to show a row. Each request is an object of its own. */
export type SettingsRevealRequest = Pick<SettingsSearchEntry, 'id' | 'section' | 'fallbackId'>;

/** Finds settings that this device has, and leads to them. */
@Injectable({ providedIn: 'root' })
export class SettingsSearchService {
  private readonly runtime = inject(RuntimeService);
  private readonly hasPlaylistManagement = inject(SETTINGS_PLAYLIST_MANAGEMENT);
  private readonly embeddedMpv = inject(EmbeddedMpvSupportService);
  private readonly translations = inject(TranslateService);
  private readonly router = inject(Router);
  /**
   * Undefined until the language first changes; what counts is that it changes, not what it holds.
   */
  private readonly language = toSignal(this.translations.onLangChange);
  private readonly revealListeners = new Set<() => void>();
  private readonly pending = signal<SettingsRevealRequest | null>(null);

  /** As typed in the header while the settings are open. The address follows later. */
  readonly query = signal('');
  readonly results = computed(() => this.search(this.query()));
  /** How many settings of each section fit; null without a search. */
  readonly matchCounts = computed(() => {
    // Spaces alone are no search. A search without a match gives an empty object instead of null.
    if (!this.query().trim()) return null;
    const counts: Partial<Record<string, number>> = {};
    for (const { section } of this.results()) counts[section.id] = (counts[section.id] ?? 0) + 1;
    return counts;
  });
  readonly pendingReveal = this.pending.asReadonly();

  /** What sections and settings may require. */
  private readonly capabilities = computed<Record<SettingsCapability, boolean>>(() => {
    const { runtime } = this;
    // The two answers about mpv are compared with true, so one that is still null or undefined
    // counts as no.
    return {
      desktop: runtime.isDesktopShell,
      'playlist-management': this.hasPlaylistManagement,
      'self-update': runtime.supportsSelfUpdate,
      'embedded-mpv': this.embeddedMpv.isSupported() === true,
      recordings: this.embeddedMpv.support()?.capabilities?.recording === true,
    };
  });

  readonly visibleSections = computed(() => SETTINGS_SECTIONS.filter((section) => this.isPossible(section)));
  readonly visibleEntries = computed(() => {
    // An entry needs its section too: without this set, one with no requirement of its own would
    // be found in a section that the device hides.
    const sections = new Set(this.visibleSections().map(({ id }) => id));
    return SETTINGS_SEARCH_ENTRIES.filter((entry) => sections.has(entry.section) && this.isPossible(entry));
  });
  /** With their texts in the language of the interface. */
  private readonly candidates = computed(() => {
    // Read for the dependency alone: a change of language makes the list compute again.
    this.language();
    const sections = new Map(this.visibleSections().map((section) => [section.id, section]));
    return this.visibleEntries().flatMap((entry) => {
      const section = sections.get(entry.section);
      if (!section) return [];
      const description = entry.descriptionKey ? this.translate(entry.descriptionKey) : '';
      const sectionLabel = this.translate(section.navLabelKey);
      return { entry, section, label: this.translate(entry.labelKey), description, sectionLabel };
    });
  });

  /** Best first. */
  search(query: string, limit = Infinity): SettingsSearchResult[] {
    const tokens = tokenizeSettingsQuery(query);
    // Without words every candidate would score 0 and be dropped, so the texts need not even be
    // translated.
    if (tokens.length === 0) return [];
    // The sort works on the new array, not on the cached candidates, and keeps ties in their
    // order: scores 12, 56, 12 become 56, first 12, second 12. The limit comes last, or it could
    // cut off the best.
    return this.candidates()
      .map((candidate) => {
        const { entry, label, description, sectionLabel } = candidate;
        // With the section's label in the context, a setting is also found by the name of its
        // section, at the lowest weight.
        const texts = { label, keywords: entry.keywords, context: [description, sectionLabel] };
        return { ...candidate, score: scoreSettingsEntry(tokens, texts) };
      })
      .filter(({ score }) => score > 0)
      .sort((one, other) => other.score - one.score)
      .slice(0, limit);
  }

  /** Ends the search and opens the section; its page then shows the row. */
  reveal({ id, section, fallbackId }: SettingsRevealRequest): void {
    this.revealListeners.forEach((listener) => listener());
    this.query.set('');
    // A signal compares objects by identity, so asking for the same row twice still counts as a
    // change.
    this.pending.set({ id, section, fallbackId });
    void this.router.navigate(['/workspace/settings', section]);
  }

  completeReveal(request: SettingsRevealRequest): void {
    // A request that finishes late, after another took its place, must not clear the newer one.
    if (this.pending() === request) this.pending.set(null);
  }

  onReveal(listener: () => void): () => void {
    this.revealListeners.add(listener);
    return () => this.revealListeners.delete(listener);
  }

  private isPossible({ requires }: SettingsSection | SettingsSearchEntry): boolean {
    return !requires || this.capabilities()[requires];
  }

  private translate(key: string): string {
    return String(this.translations.instant(key));
  }
}
