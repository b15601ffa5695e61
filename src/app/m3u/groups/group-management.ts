/*
 * Reads the hidden and locked groups of the active playlist and saves changes to them. Hidden
 * titles go through the store as playlist data, locked ones through the parental lock service.
 * Both ways of changing them ask for the unlock first and then compare the playlist's id again,
 * since another list may have been opened during the wait.
 */
import { computed, inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { Store } from '@ngrx/store';
import { firstValueFrom } from 'rxjs';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { NoticesService } from '~/core/dialogs/notices.service';
import { type LockUpdate, ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { selectChannels } from '~/playlists/store/playlist.selectors';
import { groupChannelsByTitle } from './group-list';
import { GroupManagementDialogComponent } from './group-management-dialog.component';

/** Which groups of the open list the user has hidden or locked. Only a list that is kept has any. */
@Injectable()
export class GroupManagement {
  private readonly store = inject(Store);
  private readonly dialogs = inject(MatDialog);
  private readonly notices = inject(NoticesService);
  private readonly lock = inject(ParentalLockService);
  private readonly context = inject(PlaylistContextService);
  /**
   * Null for every source that isn't of type `m3u`, which gives the values below their empty form.
   */
  private readonly playlist = computed(() => {
    const playlist = this.context.activePlaylist();
    return playlist && sourceTypeOf(playlist) === 'm3u' ? playlist : null;
  });
  private readonly channels = this.store.selectSignal(selectChannels);
  private readonly playlistId = computed(() => this.playlist()?._id);

  readonly isPossible = computed(() => this.playlist() !== null);
  readonly hiddenGroupTitles = computed(() => this.playlist()?.hiddenGroupTitles ?? []);
  /** Null while groups can't be locked. */
  readonly lockedGroupTitles = computed(() => {
    // Null and an empty list differ: null means that locking is off, an empty list that nothing is
    // locked yet.
    const id = this.playlistId();
    return id && this.lock.enabled() ? this.lock.lockedGroupTitles(id) : null;
  });

  /** Lets the user choose, after the PIN where there is a lock. */
  async open(): Promise<void> {
    const id = this.playlistId();
    if (!id || !(await this.lock.requestUnlock())) return;
    // If the locks can't be read, the dialog still opens, but only for hiding. Offering an empty
    // choice could overwrite the stored locks on saving.
    const canLock = this.lock.enabled() && (await this.lock.ensureLocksReadable());
    // During the waits the lock may have closed again or the list changed; `channels` would then
    // belong to another list than `id`.
    if (this.lock.active() || id !== this.playlistId()) return;

    const dialog = GroupManagementDialogComponent.open(this.dialogs, {
      groups: groupChannelsByTitle(this.channels()),
      hiddenGroupTitles: this.hiddenGroupTitles(),
      lockedGroupTitles: canLock ? this.lock.lockedGroupTitles(id) : undefined,
    });
    const result = await firstValueFrom(dialog.afterClosed(), { defaultValue: undefined });
    if (!result || id !== this.playlistId()) return;
    const { hiddenGroupTitles, lockedGroupTitles } = result;
    // Dispatched before the locks are saved, so a failure there doesn't take back the hidden
    // groups.
    this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist: { _id: id, hiddenGroupTitles } }));
    if (lockedGroupTitles) await this.saveLocks(id, lockedGroupTitles);
  }

  async setLocked(title: string, isLocked: boolean): Promise<void> {
    const id = this.playlistId();
    if (!id || !(await this.lock.requestUnlock()) || id !== this.playlistId()) return;
    // Passes a function of the titles instead of a finished list. The title is taken out before it
    // is added, so it can't appear twice: locking A in A, B gives B, A.
    await this.saveLocks(id, (titles) => {
      const others = titles.filter((other) => other !== title);
      return isLocked ? [...others, title] : others;
    });
  }

  requestUnlock(): void {
    void this.lock.requestUnlock();
  }

  private async saveLocks(id: string, titles: LockUpdate<string>): Promise<void> {
    if (await this.lock.setM3uLocks(id, titles)) return;
    this.notices.show('PARENTAL_LOCK.SAVE_FAILED', { action: 'CLOSE', duration: 5000, error: true });
  }
}
