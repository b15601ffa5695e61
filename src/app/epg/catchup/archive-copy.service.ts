import { inject, Injectable } from '@angular/core';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { StreamAddressCopies } from '~/library/parental-lock/stream-address-copies.service';

/** Gives the address of a past programme; it may have to ask the provider first. */
export type ArchiveUrlSource = () => string | null | undefined | Promise<string | null | undefined>;

/** Copies the address of a past programme, and says whether that worked. */
@Injectable({ providedIn: 'root' })
export class ArchiveCopyService {
  private readonly copies = inject(StreamAddressCopies);
  private readonly notices = inject(NoticesService);
  private readonly requests = createLatestRequestTracker();

  /** Of several requests on their way only the newest copies and reports. */
  async copy(getUrl: ArchiveUrlSource, playlistId: string | null | undefined): Promise<void> {
    const request = this.requests.start();
    let url: string | null | undefined;
    try {
      url = await getUrl();
    } catch {
      // The notice below says it.
    }
    if (!this.requests.isLatest(request)) return;
    const outcome = isWebAddress(url) ? await this.copies.copy(url, playlistId ?? undefined) : 'failed';
    if (outcome !== 'refused')
      this.notices.show(`EPG.PROGRAM_DIALOG.ARCHIVE_URL_${outcome.toUpperCase()}`, { duration: 4000 });
  }
}

function isWebAddress(text: string | null | undefined): text is string {
  return !!text && URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);
}
