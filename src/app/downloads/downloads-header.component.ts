/*
 * Renders the head of the downloads page. Counts and flags come from the parent, while the folder
 * and the availability of downloads come from the downloads service. Choosing a folder goes
 * straight to that service, but clearing is only emitted, so the parent has to do it and report
 * back through isClearing, which disables the button.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { formatBytes } from '~/core/byte-size';
import { DownloadsService } from '~/library/downloads/downloads.service';

/** Title, sizes and folder of the downloads, and the button that clears finished entries. */
@Component({
  selector: 'app-downloads-header',
  template: `
    <div>
      <h1 id="downloads-title">
        {{ 'DOWNLOADS.TITLE' | translate }}
        @if (activeCount() > 0) {
          <span class="active">{{ 'DOWNLOADS.ACTIVE_COUNT' | translate: { count: activeCount() } }}</span>
        }
      </h1>
      @if (downloads.isAvailable()) {
        <p>{{ 'DOWNLOADS.TRACKED_DOWNLOADS' | translate }} {{ sizeOf(trackedBytes()) }}</p>
      }
    </div>
    @if (downloads.isAvailable()) {
      <div class="actions">
        <span class="folder" [title]="downloads.downloadFolder() || ('DOWNLOADS.NO_FOLDER' | translate)">
          <mat-icon>folder</mat-icon>
          @if (folder(); as folder) {
            <span class="path" dir="ltr"
              ><span>{{ folder.prefix }}</span
              ><b>{{ folder.tail }}</b></span
            >
          } @else {
            {{ 'DOWNLOADS.NO_FOLDER' | translate }}
          }
        </span>
        <button matButton type="button" (click)="downloads.selectFolder()">
          {{ 'DOWNLOADS.CHANGE_FOLDER' | translate }}
        </button>
        @if (hasClearable()) {
          <button matButton type="button" [disabled]="isClearing()" (click)="clearRequested.emit()">
            <mat-icon>delete_sweep</mat-icon>{{ 'DOWNLOADS.CLEAR_FINISHED' | translate }}
          </button>
        }
      </div>
    }
  `,
  styleUrl: './downloads-header.component.scss',
  imports: [MatButton, MatIcon, TranslatePipe],
})
export class DownloadsHeaderComponent {
  protected readonly downloads = inject(DownloadsService);

  readonly activeCount = input.required<number>();
  readonly trackedBytes = input.required<number>();
  readonly hasClearable = input.required<boolean>();
  readonly isClearing = input.required<boolean>();
  readonly clearRequested = output();

  /**
   * Held as a field because a template can reach only the members of its component.
   */
  protected readonly sizeOf = formatBytes;
  /** The last folder's name stays when there is no room for the rest. */
  protected readonly folder = computed(() => {
    const path = this.downloads.downloadFolder();
    // Looks for both kinds of separator, and the tail keeps its own: '/home/me/Videos' becomes
    // '/home/me' and '/Videos'. A path with no separator gives -1 twice; the 0 then leaves the
    // prefix empty and the whole path in the tail, where -1 would split off the last character.
    const end = Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\'), 0);
    return path ? { prefix: path.slice(0, end), tail: path.slice(end) } : null;
  });
}
