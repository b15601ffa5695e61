/*
 * Supplies a development page with its list of widget sections and with switches to look at them
 * under other conditions. Theme and text direction are written straight to the document, so they
 * affect the whole app, while cover titles and cover size go through the settings store.
 */
import { NgComponentOutlet } from '@angular/common';
import { Component, computed, DOCUMENT, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { RouterLink } from '@angular/router';
import { SettingsStore } from '~/core/settings/settings.store';
import { WIDGETS_SECTIONS } from './sections';

const COVER_SIZES = ['small', 'medium', 'large'] as const;

/** Shows every shared widget in its states, from fixed data. */
@Component({
  selector: 'app-widgets-page',
  templateUrl: './widgets-page.component.html',
  styleUrl: './widgets-page.component.scss',
  imports: [MatButton, NgComponentOutlet, RouterLink],
})
export class WidgetsPageComponent {
  private readonly document = inject(DOCUMENT);
  private readonly settings = inject(SettingsStore);

  /** Shows this section alone: `/dev/widgets?only=rails`. */
  readonly only = input<string>();
  /**
   * An id that matches no section gives an empty list, while a missing or empty id gives them all.
   */
  protected readonly sections = computed(() =>
    this.only() ? WIDGETS_SECTIONS.filter((section) => section.id === this.only()) : WIDGETS_SECTIONS,
  );

  protected toggleTheme(): void {
    this.document.body.classList.toggle('dark-theme');
  }

  protected toggleDirection(): void {
    const root = this.document.documentElement;
    root.dir = root.dir === 'rtl' ? 'ltr' : 'rtl';
  }

  protected toggleTitles(): void {
    void this.settings.updateSettings({ showCoverTitles: !this.settings.showCoverTitles() });
  }

  protected changeCoverSize(): void {
    // Wraps round after the last size: 'large' has index 2, and (2 + 1) % 3 is 0, so 'small'
    // follows.
    const next = (COVER_SIZES.indexOf(this.settings.coverSize()) + 1) % COVER_SIZES.length;
    void this.settings.updateSettings({ coverSize: COVER_SIZES[next] });
  }
}
