/*
 * Shows the read-only details of a source as a list of labels and values. One computed list
 * collects the candidates, formats them and drops those without a value, so the template has no
 * conditions of its own. It follows the source input.
 */
import { Component, computed, input } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { formatMoment, formatNumber } from '~/core/locale/formats';
import { injectTranslator } from '~/core/locale/translator';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';

/** What is known of a source and can't be edited. */
@Component({
  selector: 'app-source-facts',
  template: `
    <dl>
      @for (fact of facts(); track fact.label) {
        <div>
          <dt>{{ fact.label }}</dt>
          <dd dir="auto">{{ fact.value }}</dd>
        </div>
      }
    </dl>
  `,
  styles: `
    dl {
      display: flex;
      flex-wrap: wrap;
      gap: 12px 28px;
      margin: 0;
    }

    dt {
      font-size: 12px;
      color: var(--tvx-muted);
    }

    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class SourceFactsComponent {
  readonly source = input.required<PlaylistMeta>();

  private readonly translate = injectTranslator();

  protected readonly facts = computed(() => {
    const source = this.source();
    const { filePath, count, serverTimezone, importDate, updateDate } = source;
    // Worked out for every source, but used below only when the type is stalker.
    const portalType = isFullStalkerPortal(source) ? 'PORTAL_TYPE_FULL' : 'PORTAL_TYPE_LEGACY';
    // The order here is the order on the page. The template tracks rows by their translated label,
    // so labels have to differ. A count of 0 is still formatted, since only undefined is left out.
    const facts: [string, string | undefined][] = [
      ['HOME.SOURCE_FORM.TAB_FILE', filePath],
      ['HOME.PLAYLISTS.CHANNELS', count === undefined ? undefined : formatNumber(count)],
      ['XTREAM.ACCOUNT_INFO.TIMEZONE', serverTimezone],
      [
        'STALKER.ACCOUNT_INFO.PORTAL_INFO',
        sourceTypeOf(source) === 'stalker' ? this.translate(`STALKER.ACCOUNT_INFO.${portalType}`) : undefined,
      ],
      ['HOME.PLAYLISTS.INFO_DIALOG.IMPORTED', this.date(importDate)],
      ['HOME.PLAYLISTS.INFO_DIALOG.UPDATED', this.date(updateDate)],
    ];
    return facts.flatMap(([key, value]) => (value ? [{ label: this.translate(key), value }] : []));
  });

  /**
   * A missing value becomes NaN and so an invalid date, as does text that can't be parsed; both
   * give undefined, which drops the row. Without the check an invalid date would reach the
   * formatter.
   */
  private date(value: string | number | undefined): string | undefined {
    const date = new Date(value ?? NaN);
    if (Number.isNaN(date.getTime())) return undefined;
    return formatMoment(date, 'dateAndClock');
  }
}
