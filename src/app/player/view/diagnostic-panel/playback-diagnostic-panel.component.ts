/*
 * Shows why playback failed and passes the user's choice on. The texts, facts and codecs are
 * computed from the inputs, so a new diagnostic or stream updates them without further calls.
 * Retrying, changing the player and switching to another copy are emitted for the parent to carry
 * out. Copying the report or the address is done here, and its outcome is kept until the
 * diagnostic changes.
 */
import { Clipboard } from '@angular/cdk/clipboard';
import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { readHostText } from '~common/text/host-texts';
import { redactForLog } from '~common/text/redaction';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { APP_VERSION } from '~/core/environment';
import { translateHostText } from '~/core/locale/host-text';
import { injectTranslator } from '~/core/locale/translator';
import { StreamAddressCopies } from '~/library/parental-lock/stream-address-copies.service';
import { isPlaybackExternallyTransferable } from '../../controller/resolved-playback';
import type { PlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import type {
  PlaybackRecommendation,
  RecommendationTarget,
} from '../../diagnostics/playback-recommendations';
import { detectedCodecLabels } from '../../diagnostics/stream-facts';
import { VodSourceRowComponent } from '../../movie-copies/picker/vod-source-row.component';
import type { VodSourceEntry } from '../../movie-copies/vod-source';
import type { ExternalRecoveryStates } from '../recovery/external-recovery';
import { externalPlayerOf } from '../recovery/view-recommendations';
import { diagnosticDetailRows } from './diagnostic-details';
import { diagnosticDescriptionKey, diagnosticHeadlineKey, diagnosticTitleKey } from './diagnostic-texts';
import { buildPlaybackDiagnosticReport } from './playback-diagnostic-report';
import { RecommendationCardComponent } from './recommendation-card.component';

/**
 * How many other copies are listed; the rest are merely counted.
 */
const MOST_SOURCES = 5;

/** Covers a player that failed: says why, and offers the ways out. */
@Component({
  selector: 'app-playback-diagnostic-panel',
  templateUrl: './playback-diagnostic-panel.component.html',
  styleUrl: './playback-diagnostic-panel.component.scss',
  imports: [
    MatButton,
    MatIcon,
    MatTooltip,
    RecommendationCardComponent,
    TranslatePipe,
    VodSourceRowComponent,
  ],
})
export class PlaybackDiagnosticPanelComponent {
  readonly diagnostic = input.required<PlaybackDiagnostic>();
  readonly recommendations = input.required<readonly PlaybackRecommendation[]>();
  readonly playback = input.required<ResolvedPlayback>();
  /** Whether this program can open mpv and VLC. */
  readonly hasExternalPlayers = input.required<boolean>();
  /**
   * Comes from outside, so what became of an external player isn't tracked here.
   */
  readonly externalStates = input.required<ExternalRecoveryStates>();
  /** Other copies of the same film. */
  readonly alternativeSources = input<readonly VodSourceEntry[]>([]);
  /** One way out is being tried. */
  readonly pending = input(false);

  readonly retryRequested = output();
  /**
   * Carries the target of the recommendation, whereas retryRequested carries nothing, as it
   * concerns the current player.
   */
  readonly playerRequested = output<RecommendationTarget>();
  /** This and the next one with the id of the copy. */
  readonly alternativeSourceRequested = output<string>();
  readonly sourceCheckRequested = output<string>();

  private readonly translate = injectTranslator();
  private readonly clipboard = inject(Clipboard);
  private readonly copies = inject(StreamAddressCopies);
  /**
   * Read once, since the shell doesn't change while the page runs. It goes into the report as
   * desktop or browser.
   */
  private readonly isDesktop = inject(RuntimeService).isDesktopShell;

  /**
   * Shared by headline and description, so that both judge the stream alike.
   */
  private readonly isTransferable = computed(() => isPlaybackExternallyTransferable(this.playback()));
  protected readonly titleKey = computed(
    () => this.diagnostic().titleKey ?? diagnosticTitleKey(this.diagnostic().code),
  );
  protected readonly headlineKey = computed(() =>
    diagnosticHeadlineKey(this.recommendations().some(externalPlayerOf), this.isTransferable()),
  );
  protected readonly descriptionKey = computed(() =>
    diagnosticDescriptionKey(this.diagnostic(), {
      isTransferable: this.isTransferable(),
      hasExternalPlayers: this.hasExternalPlayers(),
    }),
  );
  /** The one fact that says most. Without an address there is none about the stream, and the description says why. */
  protected readonly fact = computed(() => {
    const { httpStatus, videoCodecs, audioCodecs, container, mimeType, details, withoutAddress } =
      this.diagnostic();
    // Comes first, so that neither a status nor a codec is shown beside a description that is
    // about the missing address.
    if (withoutAddress) return '';
    if (httpStatus) return `HTTP ${httpStatus}`;
    // Details count only if readHostText() recognises them as a text that can be translated. Raw
    // words of a player are passed over here and appear in the detail rows, redacted.
    if (details && readHostText(details)) return translateHostText(details, this.translate);
    // Uses || because an empty list joins to '', which has to fall through to the container and
    // then the MIME type. With avc1.64001f and mp4a.40.2 it shows "avc1.64001f, mp4a.40.2".
    return [...videoCodecs, ...audioCodecs].join(', ') || container || mimeType;
  });
  protected readonly codecs = computed(() => detectedCodecLabels(this.diagnostic()).join(', '));
  protected readonly details = computed(() => diagnosticDetailRows(this.diagnostic()));

  /**
   * Of 7 copies 5 are shown and hiddenSourceCount is 2; of 3 all are shown and it is 0. The count
   * is taken from the slice, so it can't go negative.
   */
  protected readonly shownSources = computed(() => this.alternativeSources().slice(0, MOST_SOURCES));
  protected readonly hiddenSourceCount = computed(
    () => this.alternativeSources().length - this.shownSources().length,
  );

  /** The address holds the login of its account. It is copied whole, but not shown. */
  protected readonly shownUrl = computed(() => redactForLog(this.playback().streamUrl));
  /** What came of copying, as the key of its text. */
  protected readonly copyResult = linkedSignal<PlaybackDiagnostic, string | null>({
    source: this.diagnostic,
    // Runs again for each new diagnostic, which clears the message about copying that belonged to
    // the failure before. In between, tell() can set it like a plain signal.
    computation: () => null,
  });

  /**
   * Any action other than player counts as a retry, so a new kind of recommendation needs its own
   * branch here.
   */
  protected choose(recommendation: PlaybackRecommendation): void {
    if (recommendation.action === 'player') this.playerRequested.emit(recommendation.target);
    else this.retryRequested.emit();
  }

  protected copyReport(): void {
    // Built at the moment of the click from the current diagnostic. The user agent is passed in
    // whole, but the report takes just the name of the system from it.
    const report = buildPlaybackDiagnosticReport(this.diagnostic(), {
      appVersion: APP_VERSION,
      userAgent: navigator.userAgent,
      isDesktop: this.isDesktop,
    });
    // The clipboard of the CDK reports failure with false instead of throwing, and null makes
    // tell() say that copying failed.
    this.tell(this.clipboard.copy(report) ? 'PLAYBACK_DIAGNOSTICS.REPORT_COPIED' : null);
  }

  protected async copyUrl(): Promise<void> {
    const { streamUrl, place } = this.playback();
    // Takes the address from the playback and not shownUrl, whose redacted form wouldn't play. The
    // id of the playlist goes along if the place is known and is undefined otherwise.
    const outcome = await this.copies.copy(streamUrl, place?.playlistId);
    // A refusal is neither success nor failure: nothing is told, and an earlier message stays as
    // it was.
    if (outcome !== 'refused') this.tell(outcome === 'copied' ? 'PORTALS.STREAM_URL_COPIED' : null);
  }

  /**
   * Null stands for failure, so both ways of copying share one text for it and differ only in that
   * for success.
   */
  private tell(successKey: string | null): void {
    this.copyResult.set(successKey ?? 'PLAYBACK_DIAGNOSTICS.COPY_FAILED');
  }
}
