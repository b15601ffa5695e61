import { inject, Injectable, InjectionToken, type Type } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { createLogger } from '~/core/logging/logger';
import type {
  StalkerAccountInfoData,
  WorkspaceShellActions,
  XtreamAccountInfoData,
} from '~/navigation/workspace-frame';

type LoadDialog = () => Promise<Type<unknown>>;

/** The dialogs with account details, by kind of source, loaded on first use. A kind without one has no details yet. */
export const ACCOUNT_DIALOGS = new InjectionToken<{ xtream?: LoadDialog; stalker?: LoadDialog }>(
  'ACCOUNT_DIALOGS',
  { factory: () => ({}) },
);

const logger = createLogger('WorkspaceShellActionsService');

@Injectable({ providedIn: 'root' })
export class WorkspaceShellActionsService implements WorkspaceShellActions {
  private readonly router = inject(Router);
  private readonly dialogs = inject(MatDialog);
  private readonly accountDialogs = inject(ACCOUNT_DIALOGS);

  openGlobalSearch(query = ''): void {
    const q = query.trim();
    void this.router.navigate(['/workspace/search'], { queryParams: q ? { q } : {} });
  }

  openGlobalRecent(): void {
    void this.router.navigate(['/workspace/global-recent']);
  }

  openAccountInfo(data: XtreamAccountInfoData): void {
    void this.openDialog(this.accountDialogs.xtream, data);
  }

  openStalkerAccountInfo(data: StalkerAccountInfoData): void {
    void this.openDialog(this.accountDialogs.stalker, data);
  }

  private async openDialog(load: LoadDialog | undefined, data: unknown): Promise<void> {
    try {
      const dialog = await load?.();
      if (dialog) this.dialogs.open(dialog, { data, width: '80%', maxWidth: '1200px', maxHeight: '90vh' });
    } catch (error) {
      logger.warn('Could not load the account details.', error);
    }
  }
}
