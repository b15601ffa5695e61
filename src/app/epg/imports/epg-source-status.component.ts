/*
 * Shows a badge for one guide address, drawn from two origins: the running import in the progress
 * service, and the host's answer on how fresh the stored guide is. A change of address starts a
 * delayed question to the host, whose answer is kept together with the address it was about. The
 * status prefers the import and falls back to that answer only if the address still matches. A
 * completed import is written down as fresh, so the badge outlasts the entry in the progress list.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { EpgProgressService } from './epg-progress.service';

const FRESH_HOURS = 12;
const TYPING_DELAY_MS = 500;

/**
 * The keys are the possible statuses, and the exported type is derived from them. A null icon
 * makes the template show the spinner.
 */
const BADGES = {
  loading: { icon: null, label: 'LOADING' },
  queued: { icon: 'schedule', label: 'EPG.QUEUED' },
  fresh: { icon: 'check_circle', label: 'SETTINGS.EPG_STATUS_FRESH' },
  stale: { icon: 'schedule', label: 'SETTINGS.EPG_STATUS_STALE' },
  error: { icon: 'error', label: 'SETTINGS.EPG_STATUS_ERROR' },
};

export type EpgSourceBadgeStatus = keyof typeof BADGES;

/** Says beside the address of a guide source how it is; nothing while that is not known. */
@Component({
  selector: 'app-epg-source-status',
  template: `
    @if (badge(); as badge) {
      <span class="badge" [attr.data-status]="status()" [matTooltip]="error()">
        @if (badge.icon) {
          <mat-icon>{{ badge.icon }}</mat-icon>
        } @else {
          <mat-spinner diameter="12" aria-hidden="true" />
        }
        {{ badge.label | translate }}
      </span>
    }
  `,
  styleUrl: './epg-source-status.component.scss',
  imports: [MatIcon, MatProgressSpinner, MatTooltip, TranslatePipe],
})
export class EpgSourceStatusComponent {
  private readonly progress = inject(EpgProgressService);

  /** May change while the user types. */
  readonly url = input.required<string>();

  /** What the host said of which address. */
  private readonly freshness = signal<{ url: string; isFresh: boolean } | null>(null);
  private readonly running = computed(() => this.progress.imports().find(({ url }) => url === this.url()));

  /**
   * A complete import reads as fresh, and any other running state is passed on as it is. Only a
   * missing or cancelled import lets the host's answer through, and an answer about another
   * address counts as unknown.
   */
  protected readonly status = computed<EpgSourceBadgeStatus | null>(() => {
    const status = this.running()?.status;
    if (status === 'complete') return 'fresh';
    if (status && status !== 'cancelled') return status;
    const freshness = this.freshness();
    if (freshness?.url !== this.url()) return null;
    return freshness.isFresh ? 'fresh' : 'stale';
  });
  protected readonly badge = computed(() => {
    const status = this.status();
    return status && BADGES[status];
  });
  protected readonly error = computed(() => (this.status() === 'error' ? this.running()?.error : ''));

  constructor() {
    // The first question goes out without delay, for an address that is already there; later ones
    // wait until the typing pauses.
    let delayMs = 0;
    effect((onCleanup) => {
      // Read here and not inside the timer, because an effect tracks only what it reads while it
      // runs.
      const url = this.url();
      const timer = setTimeout(() => void this.askForFreshness(url), delayMs);
      // Each new address cancels the waiting question, so of several quick changes only the last
      // reaches the host.
      onCleanup(() => clearTimeout(timer));
      delayMs = TYPING_DELAY_MS;
    });
    // The finished import leaves its list after some seconds.
    effect(() => {
      // Without this the badge would fall back to an older answer, perhaps stale, once the entry
      // is gone.
      if (this.running()?.status === 'complete') this.freshness.set({ url: this.url(), isFresh: true });
    });
  }

  private async askForFreshness(url: string): Promise<void> {
    if (url === '') return;
    // Unknown after a failure, until an import reports itself.
    const report = await askDesktopHost('checkEpgFreshness', [url], FRESH_HOURS).catch(() => undefined);
    // The wait may have outlasted the address, or an import may have succeeded meanwhile; an
    // answer from before that must not turn fresh into stale.
    const isOutdated = untracked(this.url) !== url || untracked(this.status) === 'fresh';
    if (report === undefined || isOutdated) return;
    this.freshness.set({ url, isFresh: report.freshUrls.includes(url) });
  }
}
