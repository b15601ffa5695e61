import { Injectable, signal } from '@angular/core';

export interface SettingsSectionNavItem {
  id: string;
  /** A translation key. */
  label: string;
  icon: string;
}

/** What the page of the settings tells the side panel of the frame. */
@Injectable({ providedIn: 'root' })
export class SettingsContextService {
  /** Empty while no settings are open. */
  readonly sections = signal<readonly SettingsSectionNavItem[]>([]);
  /** How many settings of each section fit the search; null while there is none. */
  readonly matchCounts = signal<Readonly<Partial<Record<string, number>>> | null>(null);

  reset(): void {
    this.sections.set([]);
    this.matchCounts.set(null);
  }
}
