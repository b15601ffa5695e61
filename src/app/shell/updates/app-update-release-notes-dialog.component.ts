import { Component, computed, inject, signal, ViewEncapsulation } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { marked } from 'marked';
import type { AppUpdateReleaseNotes } from '~common/bridge/bridge-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { formatMoment } from '~/core/locale/formats';
import {
  isReleaseNotesNotFoundMessage,
  releaseChannelOfVersion,
  releasesPageUrlForChannel,
} from '~/core/settings/release-channels';
import { openOutside } from './open-outside';

export interface ReleaseNotesDialogData {
  initialVersion?: string;
  /** Shows the newest notes when that version has none. */
  fallbackToLatest?: boolean;
}

interface Failure {
  isNotFound: boolean;
  message: string;
  /** The version that was asked for. */
  version?: string;
}

/** Shows what changed in a version, and leads to the versions before and after it. */
@Component({
  selector: 'app-update-release-notes-dialog',
  templateUrl: './app-update-release-notes-dialog.component.html',
  styleUrl: './app-update-release-notes-dialog.component.scss',
  // Also styles the notes, which are not of this template.
  encapsulation: ViewEncapsulation.None,
  host: { '(click)': 'openLink($event)' },
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton, MatProgressSpinner, TranslatePipe],
})
export class AppUpdateReleaseNotesDialogComponent {
  private readonly data = inject<ReleaseNotesDialogData>(MAT_DIALOG_DATA);

  protected readonly isLoading = signal(false);
  protected readonly failure = signal<Failure | null>(null);
  /** The last ones that could be loaded. */
  protected readonly notes = signal<AppUpdateReleaseNotes | null>(null);

  protected readonly canGo = computed(() => {
    const notes = this.isLoading() ? null : this.notes();
    return { previous: notes?.hasPrevious ?? false, next: notes?.hasNext ?? false };
  });
  protected readonly publishedAt = computed(() => {
    const date = new Date(this.notes()?.publishedAt ?? NaN);
    return formatMoment(date, 'date');
  });
  /** The template takes out of it what could run. */
  protected readonly renderedMarkdown = computed(() =>
    marked.parse(this.notes()?.bodyMarkdown ?? '', { async: false }),
  );
  /** Where the release can be read on the web, or after a failure all of its channel. */
  protected readonly releasePage = computed(() => {
    const failure = this.failure();
    if (!failure) return { url: this.notes()?.htmlUrl, labelKey: 'SETTINGS.APP_UPDATE_OPEN_RELEASE' };
    const version = failure.version ?? this.notes()?.version ?? this.data.initialVersion ?? '';
    const url = releasesPageUrlForChannel(releaseChannelOfVersion(version));
    return { url, labelKey: 'SETTINGS.APP_UPDATE_OPEN_RELEASES_PAGE' };
  });

  constructor() {
    void this.load();
  }

  protected async load(direction?: 'previous' | 'next'): Promise<void> {
    if (direction && !this.canGo()[direction]) return;
    const getNotes = desktopBridge()?.getAppUpdateReleaseNotes;
    if (!getNotes) {
      this.failure.set({ isNotFound: false, message: '' });
      return;
    }
    const version = direction ? this.notes()?.tagName : this.data.initialVersion;
    this.isLoading.set(true);
    this.failure.set(null);
    try {
      const notes = await getNotes({
        ...(version && { version }),
        ...(direction && { direction }),
        ...(!direction && this.data.fallbackToLatest && { fallbackToLatest: true }),
      });
      this.notes.set(notes);
    } catch (error) {
      const message = messageOf(error);
      this.failure.set({ isNotFound: isReleaseNotesNotFoundMessage(message), message, version });
    }
    this.isLoading.set(false);
  }

  protected openRelease(url: string | undefined): void {
    openOutside(url);
  }

  /** A link in the notes would take the place of the program. */
  protected openLink(event: Event): void {
    const link = event.target instanceof Element && event.target.closest('a');
    if (!link) return;
    event.preventDefault();
    // Links that name no server lead nowhere from here.
    if (link.origin !== location.origin) this.openRelease(link.href);
  }
}

/** Without what some hosts put before the message of an operation. */
function messageOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message.replace(/^Error invoking remote method '[^']*': (?:Error: )?/, '');
}
