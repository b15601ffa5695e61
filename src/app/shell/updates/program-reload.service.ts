import { inject, Injectable, Injector } from '@angular/core';
import { SwUpdate } from '@angular/service-worker';
import { filter } from 'rxjs';
import { followHost } from '~/core/bridge/follow-host';
import { NoticesService } from '~/core/dialogs/notices.service';
import { isAudioPlaying } from '~/core/dom/page-state';
import { PlaybackKeepAwakeService } from '~/core/playback-keep-awake.service';
import { showStartFailure } from '../start/splash';

/** Long enough to come back to the page and see it. */
const NOTICE_MS = 15_000;

/** Offers to load the page again when there is a newer program or a part of this one is missing. */
@Injectable({ providedIn: 'root' })
export class ProgramReloadService {
  private readonly notices = inject(NoticesService);
  private readonly keepAwake = inject(PlaybackKeepAwakeService);
  private readonly updates = inject(SwUpdate);
  private readonly injector = inject(Injector);

  followUpdates(): void {
    this.updates.versionUpdates
      .pipe(filter(({ type }) => type === 'VERSION_READY'))
      .subscribe(() => this.tellNewVersion());
    this.updates.unrecoverable.subscribe(() => this.tellMissingPart());
    followHost('onReplacementRequested', (request) => void this.makeWay(request));
  }

  private async makeWay(request: number): Promise<void> {
    const { ReplacementService } = await import('./replacement.service');
    this.injector.get(ReplacementService).makeWay(request);
  }

  tellMissingPart(): void {
    if (showStartFailure()) return;
    this.notices.show('STARTUP.PART_MISSING', {
      action: 'RETRY',
      onAction: () => void this.reloadWhenThere(),
      duration: NOTICE_MS,
      error: true,
    });
  }

  /** The program in use goes on working, so this can wait for the next start while something plays. */
  private tellNewVersion(): void {
    if (this.keepAwake.hasPlayingVideo() || isAudioPlaying()) return;
    this.notices.show('STARTUP.UPDATED', {
      action: 'STARTUP.RELOAD',
      onAction: () => location.reload(),
      duration: NOTICE_MS,
    });
  }

  /** Without its server the page would be lost. */
  private async reloadWhenThere(): Promise<void> {
    const isThere = await fetch(document.baseURI, { cache: 'no-store' }).then(
      ({ ok }) => ok,
      () => false,
    );
    if (isThere) location.reload();
    else this.tellMissingPart();
  }
}
