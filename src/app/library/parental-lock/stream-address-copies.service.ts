import { Clipboard } from '@angular/cdk/clipboard';
import { inject, Injectable } from '@angular/core';
import { redactForLog } from '~common/text/redaction';
import { ParentalLockService } from './parental-lock.service';

/** Gives out addresses of streams. Many hold the login of their account, which gives away all of the source. */
@Injectable({ providedIn: 'root' })
export class StreamAddressCopies {
  private readonly clipboard = inject(Clipboard);
  private readonly lock = inject(ParentalLockService);

  /** `refused`: the user was asked for the PIN and did not enter it, which needs no further word. */
  async copy(address: string, playlistId: string | undefined): Promise<'copied' | 'failed' | 'refused'> {
    if (!(await this.mayShow(address, playlistId))) return 'refused';
    return this.clipboard.copy(address) ? 'copied' : 'failed';
  }

  /** Asks for the PIN where a text with addresses has a login in it and something of its source is locked. */
  async mayShow(text: string, playlistId: string | undefined): Promise<boolean> {
    const holdsLogin = redactForLog(text) !== text;
    return !playlistId || !holdsLogin || this.lock.requestFullAccess(playlistId);
  }
}
