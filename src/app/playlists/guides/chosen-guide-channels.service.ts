import { inject, Injectable, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { guideChannelKey, type GuideChannelChoice } from '~common/epg/guide-channel';
import { PlaylistsService } from '../records/playlists.service';
import { PlaylistActions } from '../store/playlist.actions';
import { selectAllPlaylists } from '../store/playlist.selectors';
import { chosenGuideKey } from './guide-keys';

/** The guide channels that the user chose for channels of any source. */
@Injectable({ providedIn: 'root' })
export class ChosenGuideChannels {
  private readonly store = inject(Store);
  private readonly playlists = inject(PlaylistsService);
  private readonly listed = this.store.selectSignal(selectAllPlaylists);

  /** As it is now: who shows its programmes asks for them again after a change. */
  keyOf(playlistId: string | null | undefined, channel: string | number): string | undefined {
    const playlist = untracked(this.listed).find(({ _id }) => _id === playlistId);
    return chosenGuideKey(playlist?.guideChannels, channel);
  }

  /** Null takes the choice back. Rejects when it could not be stored. */
  async choose(
    playlistId: string,
    channel: string | number,
    choice: GuideChannelChoice | null,
  ): Promise<void> {
    const name = `${channel}`.trim();
    const stored = await this.playlists.transformPlaylistMeta(playlistId, (playlist) => {
      const { [name]: _before, ...others } = playlist.guideChannels ?? {};
      return {
        ...playlist,
        guideChannels: choice ? { ...others, [name]: guideChannelKey(choice) } : others,
      };
    });
    if (!stored) throw new Error('This source no longer exists');
    const { _id, guideChannels } = stored;
    this.store.dispatch(
      PlaylistActions.updatePlaylistMeta({ playlist: { _id, guideChannels }, persist: false }),
    );
  }
}
