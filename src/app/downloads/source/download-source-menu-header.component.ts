/*
 * Shows a small caption with the source's name, and renders nothing while that name is blank.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Names the source at the top of an item's menu. */
@Component({
  selector: 'app-download-source-menu-header',
  template: `
    @if (name(); as name) {
      <div class="source">
        <small>{{ 'PORTALS.MULTI_SOURCE.SOURCE' | translate }}</small>
        <b dir="auto" [title]="name">{{ name }}</b>
      </div>
    }
  `,
  styles: `
    .source {
      display: flex;
      flex-direction: column;
      max-width: 280px;
      padding: 4px 16px 8px;
    }

    small {
      color: var(--tvx-muted);
    }

    b {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
  imports: [TranslatePipe],
})
export class DownloadSourceMenuHeaderComponent {
  readonly sourceName = input('');
  /**
   * Trimmed so that a name of only spaces counts as none: the template's condition then fails and
   * the padded box isn't drawn. The title attribute keeps a long, clipped name readable.
   */
  protected readonly name = computed(() => this.sourceName().trim());
}
