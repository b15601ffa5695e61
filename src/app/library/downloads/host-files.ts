import { computed, inject, signal } from '@angular/core';
import type { DesktopOperations } from '~common/bridge/desktop-bridge';
import type { ContentPlace } from '~common/content-place';
import type { DownloadActionResult } from '~common/downloads/download';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { translateHostText } from '~/core/locale/host-text';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { isLockedLibraryItem } from '../parental-lock/item-lock';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import { ListLoadState } from './list-load-state';

type Operation = Extract<keyof DesktopOperations, `${'downloads' | 'recordings'}${string}`>;

/** Files that the desktop host stores, as a list. Without a host, or when it fails, the answers say so; nothing rejects. */
export abstract class HostFiles<Item extends { readonly place?: ContentPlace }> {
  protected readonly logger = createLogger('HostFiles');
  protected readonly translate = injectTranslator();
  private readonly lock = inject(ParentalLockService);
  protected readonly all = signal<readonly Item[]>([]);
  protected readonly loadState = new ListLoadState();

  /** All but those that the parental lock withholds. */
  protected readonly shown = computed(() =>
    this.all().filter(({ place }) => !place || !isLockedLibraryItem(this.lock, place)),
  );

  protected abstract read(): Promise<Item[]>;

  protected async load(): Promise<void> {
    if (!desktopBridge()) return;
    await this.loadState.run(async () => {
      try {
        this.all.set(await this.read());
      } catch (error) {
        this.logger.error('The list could not be loaded:', error);
        throw error;
      }
    });
  }

  /** When this fails, the list knows already whether the file is gone. */
  protected async openFile(name: Operation, filePath: string): Promise<DownloadActionResult> {
    const answer = await this.ask(name, filePath);
    if (!answer.success) await this.load();
    return answer;
  }

  /** What came of it, with an error in the user's language. */
  protected async ask<Name extends Operation>(
    name: Name,
    ...args: Parameters<DesktopOperations[Name]>
  ): Promise<DownloadActionResult> {
    try {
      const answer = (await askDesktopHost(name, ...args)) as DownloadActionResult;
      return answer.error ? { ...answer, error: translateHostText(answer.error, this.translate) } : answer;
    } catch (error) {
      this.logger.error(`${name} failed:`, error);
      const message = error instanceof Error ? error.message : String(error);
      return { success: false, error: translateHostText(message, this.translate) };
    }
  }
}
