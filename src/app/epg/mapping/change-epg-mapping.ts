import type { MatDialog } from '@angular/material/dialog';
import { firstValueFrom } from 'rxjs';
import type { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { EpgMappingDialogComponent, type EpgMappingDialogData } from './epg-mapping-dialog.component';

/** Lets the user link a channel to the guide. Resolves to whether the link is another one than before. */
export async function changeEpgMapping(
  data: EpgMappingDialogData,
  { dialog, bridge }: { dialog: MatDialog; bridge: EpgBridgeService },
): Promise<boolean> {
  const linkedId = async (): Promise<string | undefined> =>
    (await bridge.getEpgMapping(data.channelKey).catch(() => null))?.epgChannelId;
  const before = await linkedId();
  await firstValueFrom(EpgMappingDialogComponent.open(dialog, data).afterClosed(), {
    defaultValue: undefined,
  });
  return (await linkedId()) !== before;
}
