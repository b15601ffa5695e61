import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { firstValueFrom } from 'rxjs';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgMappingDialogComponent, type MappedChannel } from './epg-mapping-dialog.component';

/** Lets the user say which programmes belong to a channel. */
@Injectable({ providedIn: 'root' })
export class EpgMapping {
  private readonly dialogs = inject(MatDialog);
  readonly isPossible = inject(RuntimeService).supportsEpg;

  /** Resolves to whether the channel has other programmes now. */
  async open(channel: MappedChannel): Promise<boolean> {
    const dialog = this.dialogs.open<EpgMappingDialogComponent, MappedChannel, boolean>(
      EpgMappingDialogComponent,
      { data: channel, width: '500px', maxWidth: 'calc(100vw - 32px)' },
    );
    return (await firstValueFrom(dialog.afterClosed(), { defaultValue: false })) === true;
  }
}
