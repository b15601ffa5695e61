import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { membersOf, readText } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import { NoticesService } from '~/core/dialogs/notices.service';

const DURATION_MS = 20_000;

/** Shows what portals tell their users, once: they repeat it until they know that it was read. */
@Injectable({ providedIn: 'root' })
export class StalkerPortalMessages {
  private readonly notices = inject(NoticesService);
  private readonly shown = new Set<string>();

  showGreeting({ _id: id }: PlaylistMeta, message: string): void {
    this.show(`${id} ${message}`, message);
  }

  /** Takes what comes with the answer to a report. Gives the id of a message that is to be confirmed. */
  showEvent({ _id }: PlaylistMeta, answer: unknown): string | undefined {
    const { id, event, msg } = membersOf(answer);
    const eventId = toTrimmedString(id);
    const key = `${_id} ${String(event)} ${eventId}`;
    if (event === 'cut_off') {
      this.notify(key, 'HOME.STALKER_PORTAL.PORTAL_REFUSED', { error: true });
      return undefined;
    }
    const message = event === 'send_msg' || event === 'send_msg_with_video' ? readText(msg) : '';
    if (!message) return undefined;
    this.show(key, message);
    return eventId || undefined;
  }

  private show(key: string, message: string): void {
    this.notify(key, 'HOME.STALKER_PORTAL.PORTAL_MESSAGE', { params: { message } });
  }

  private notify(
    key: string,
    text: string,
    options: { params?: Record<string, string>; error?: true },
  ): void {
    if (this.shown.has(key)) return;
    this.shown.add(key);
    this.notices.show(text, { ...options, action: 'CLOSE', duration: DURATION_MS });
  }
}
