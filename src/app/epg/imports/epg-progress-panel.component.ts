/*
 * Shows the state of running and finished guide imports, and lets the user allow a source that was
 * held back for a security reason. The progress service owns the imports; the signals here only
 * turn them into texts, icons and counts, with queued ones listed apart from the rest. Agreeing in
 * the dialog hands the source back to the service, which stores the trust and tries again. The
 * panel also publishes its height as a CSS variable on the root element, so that other parts of
 * the page can make room for it.
 */
import { Component, computed, DestroyRef, DOCUMENT, ElementRef, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressBar } from '@angular/material/progress-bar';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { SECURITY_ERROR_CODES } from '~common/epg/epg-source-reference';
import type { EpgImportProgress } from '~common/guide-records';
import { DialogService } from '~/core/dialogs/dialog.service';
import { observeElementSize } from '~/core/dom/element-size';
import { formatNumber } from '~/core/locale/formats';
import { HostTextPipe } from '~/core/locale/host-text';
import { injectTranslator } from '~/core/locale/translator';
import { LabelDirective } from '~/widgets/label.directive';
import { EpgProgressService, isActionableSecurityError } from './epg-progress.service';
import { formatEpgSourceDisplayUrl } from './epg-source-display-url';

/**
 * A record over all statuses, so the compiler asks for an icon when a status is added.
 */
const STATUS_ICONS: Record<EpgImportProgress['status'], string> = {
  queued: 'schedule',
  loading: 'sync',
  complete: 'check_circle',
  error: 'error',
  cancelled: 'cancel',
};

/** Floats over every page while guides are imported. */
@Component({
  selector: 'app-epg-progress-panel',
  templateUrl: './epg-progress-panel.component.html',
  styleUrl: './epg-progress-panel.component.scss',
  host: {
    role: 'region',
    '[attr.aria-label]': "translate('EPG.IMPORT_PROGRESS')",
    '[hidden]': '!progress.isVisible()',
  },
  imports: [
    HostTextPipe,
    LabelDirective,
    MatButton,
    MatIcon,
    MatIconButton,
    MatProgressBar,
    MatTooltip,
    TranslatePipe,
  ],
})
export class EpgProgressPanelComponent {
  protected readonly progress = inject(EpgProgressService);
  private readonly dialogs = inject(DialogService);
  protected readonly translate = injectTranslator();

  protected readonly isMinimized = signal(false);
  /**
   * The loading part is there even when its count is 0; the queued part is added only when
   * something waits. With 2 active and 3 queued imports both texts are joined by a comma.
   */
  protected readonly summary = computed(() => {
    const queued = this.progress.queuedImports().length;
    return [
      this.translate('EPG.IMPORT_SUMMARY_LOADING', { count: this.progress.activeCount() }),
      ...(queued > 0 ? [this.translate('EPG.IMPORT_SUMMARY_QUEUED', { count: queued })] : []),
    ].join(', ');
  });

  /**
   * Every import that is not queued, including those that are complete, failed or cancelled. The
   * untouched record is kept as entry beside its own fields, because confirmTrust takes the record
   * and not this display form. The trust label is null unless the error is one the user can act
   * on, and counts stay empty until the import has statistics.
   */
  protected readonly entries = computed(() =>
    this.progress
      .imports()
      .filter(({ status }) => status !== 'queued')
      .map((entry) => ({
        ...entry,
        entry,
        name: formatEpgSourceDisplayUrl(entry.url),
        icon: STATUS_ICONS[entry.status],
        trustLabel: isActionableSecurityError(entry) ? trustTexts(entry).confirmLabel : null,
        counts: entry.stats && [
          { icon: 'tv', label: 'EPG.TOTAL_CHANNELS', count: formatNumber(entry.stats.totalChannels) },
          {
            icon: 'calendar_today',
            label: 'EPG.TOTAL_PROGRAMS',
            count: formatNumber(entry.stats.totalPrograms),
          },
        ],
      })),
  );
  /**
   * The url is kept beside the display name, since the name is made for reading and need not
   * identify the source.
   */
  protected readonly queue = computed(() =>
    this.progress.queuedImports().map(({ url }) => ({ url, name: formatEpgSourceDisplayUrl(url) })),
  );

  constructor() {
    // The variable goes on the root element, because one set on the panel would reach only its own
    // descendants. A height of 100 gives 128px, while a height of 0 stays 0px: an empty panel
    // takes no margin either.
    const { style } = inject(DOCUMENT).documentElement;
    const panel = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The panel beside the page ends above it.
    const stop = observeElementSize(panel, ({ height }) =>
      style.setProperty('--tvx-guide-imports', `${height && height + 28}px`),
    );
    // Ends the observation with the panel, so that no later change of size writes the variable.
    inject(DestroyRef).onDestroy(stop);
  }

  /**
   * Asks before any check is relaxed: nothing is stored or retried until the user confirms.
   * Address and host are read when the dialog opens, so the answer applies to the import that was
   * shown, even if the list has changed since.
   */
  protected confirmTrust(entry: EpgImportProgress): void {
    const { url, errorHost } = entry;
    const { title, message, confirmLabel } = trustTexts(entry);
    this.dialogs.openConfirmDialog({
      title: this.translate(title),
      message: this.translate(message),
      confirmLabel,
      cancelLabel: 'CANCEL',
      // The two kinds of trust differ in reach: a private address is allowed for this one source,
      // an insecure certificate for the host that caused the error, which is why errorHost goes
      // along.
      onConfirm: () => {
        const retrying = isPrivateAddress(entry)
          ? this.progress.trustPrivateNetworkSourceAndRetry(url)
          : this.progress.trustInsecureTlsHostAndRetry(url, errorHost);
        // The settings tell when they cannot be stored, and the source stays as it is.
        retrying.catch(() => undefined);
      },
    });
  }
}

/**
 * Decides both the wording of the question and the action that follows, so the user agrees to the
 * same thing that is then done.
 */
function isPrivateAddress({ errorCode }: EpgImportProgress): boolean {
  return errorCode === SECURITY_ERROR_CODES.EpgPrivateNetworkBlocked;
}

/**
 * Whatever is not a blocked private address gets the TLS texts, also an unrelated error. Callers
 * therefore have to know that the error is one of the two; entries asks isActionableSecurityError
 * first. The results are translation keys, not texts to show.
 */
function trustTexts(entry: EpgImportProgress): { title: string; message: string; confirmLabel: string } {
  return isPrivateAddress(entry)
    ? {
        title: 'EPG.ALLOW_PRIVATE_SOURCE_TITLE',
        message: 'EPG.ALLOW_PRIVATE_SOURCE_WARNING',
        confirmLabel: 'EPG.ALLOW_PRIVATE_SOURCE',
      }
    : {
        title: 'EPG.TRUST_TLS_HOST_TITLE',
        message: 'EPG.TRUST_TLS_HOST_WARNING',
        confirmLabel: 'EPG.TRUST_TLS_HOST',
      };
}
