import { Injectable, signal } from '@angular/core';

export interface SettingsSectionNavItem {
  id: string;
  /** A translation key. */
  label: string;
  icon: string;
}

/** What the page of the settings and the frame around it tell each other. */
@Injectable({ providedIn: 'root' })
export class SettingsContextService {
  /** Empty while no settings are open. */
  readonly sections = signal<readonly SettingsSectionNavItem[]>([]);
  /** How many settings of each section fit the search; null while there is none. */
  readonly matchCounts = signal<Readonly<Partial<Record<string, number>>> | null>(null);

  /** As typed in the header while the settings are open. The address follows later. */
  readonly query = signal('');
  private readonly endListeners = new Set<() => void>();

  /** A result was chosen. */
  endSearch(): void {
    this.endListeners.forEach((listener) => listener());
    this.query.set('');
  }

  onSearchEnd(listener: () => void): () => void {
    this.endListeners.add(listener);
    return () => this.endListeners.delete(listener);
  }

  reset(): void {
    this.sections.set([]);
    this.matchCounts.set(null);
  }
}
