/*
 * Joins what several shared sources know about one channel into the inputs of the list item, and
 * turns the item's events into actions. Number, logo and programme come from services that the
 * surrounding list feeds through their follow() methods; the row itself only reads them. Playing
 * goes to the watched channel, favourites go through the store, and removal and the context menu
 * are passed up to the list.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { SettingsStore } from '~/core/settings/settings.store';
import { WatchedChannel } from '~/player/live/watched-channel';
import { isRadioChannel } from '~common/playlists/channel-kind';
import { FavoritesActions } from '~/playlists/store/playlist.actions';
import { selectActivePlaylistFavorites } from '~/playlists/store/playlist.selectors';
import { ChannelListItemComponent } from '~/widgets/channels/channel-list-item.component';
import { ChannelListPreviews } from './channel-list-previews';
import { ListedChannels } from './listed-channels';

/** A channel in any list of an M3U source: it can be watched and made a favourite. */
@Component({
  selector: 'app-channel-row',
  template: `
    <app-channel-list-item
      [number]="listed.numberOf(channel())"
      [name]="channel().name.trim() ? channel().name : ('CHANNELS.UNNAMED_CHANNEL' | translate)"
      [logo]="previews.logoOf(channel())"
      [isRadio]="isRadio() || !previews.isKnown(channel())"
      [showEpg]="previews.shouldShowEpg()"
      [epgProgram]="program()"
      [progressPercentage]="previews.progressOf(program())"
      [selected]="isActive()"
      [isDraggable]="isDraggable()"
      [showFavoriteButton]="!isHistory()"
      [isFavorite]="isFavorite()"
      [showAuxActionButton]="isHistory()"
      [auxActionTooltip]="'WORKSPACE.DASHBOARD.REMOVE_FROM_HISTORY' | translate"
      [showDetailsContextMenu]="true"
      (clicked)="select()"
      (activated)="openOnDoubleClick() && play()"
      (keyboardActivated)="play()"
      (favoriteToggled)="toggleFavorite()"
      (auxActionClicked)="removeRequested.emit()"
      (contextMenuRequested)="menuRequested.emit($event)"
    />
  `,
  imports: [ChannelListItemComponent, TranslatePipe],
})
export class ChannelRowComponent {
  private readonly store = inject(Store);
  private readonly watched = inject(WatchedChannel);
  protected readonly listed = inject(ListedChannels);
  protected readonly previews = inject(ChannelListPreviews);
  /**
   * While this is off, the template ignores the item's activated event; the keyboard plays in
   * either case.
   */
  protected readonly openOnDoubleClick = inject(SettingsStore).openStreamOnDoubleClick;
  /**
   * These are addresses, not ids.
   */
  private readonly favorites = this.store.selectSignal(selectActivePlaylistFavorites);

  readonly channel = input.required<M3uChannel>();
  /** Whether it is the one that is watched. */
  readonly isActive = input(false);
  readonly isDraggable = input(false);
  /** Whether the channel can be removed from the list instead of being made a favourite. */
  readonly isHistory = input(false);
  /**
   * Carries no channel, since the list that draws the row knows which one it passed in.
   */
  readonly removeRequested = output();
  readonly menuRequested = output<MouseEvent>();

  /**
   * The template also passes true to the item while the guide has not answered for this channel,
   * so an unknown channel is laid out like a radio station until then.
   */
  protected readonly isRadio = computed(() => isRadioChannel(this.channel()));
  /**
   * Null both before the guide answers and when it has no programme; the progress is then worked
   * out from null too.
   */
  protected readonly program = computed(() => this.previews.programOf(this.channel()));
  /**
   * Compared by address, so entries that share one are all marked together: starring one of two
   * channels with the same url marks both.
   */
  protected readonly isFavorite = computed(() => this.favorites().includes(this.channel().url));

  protected select(): void {
    void this.watched.play(this.channel());
  }

  /** An external player opens also where a selection doesn't open it. */
  protected play(): void {
    void this.watched.play(this.channel(), true);
  }

  /**
   * Nothing is changed here; the star follows once the store's favourites do.
   */
  protected toggleFavorite(): void {
    this.store.dispatch(FavoritesActions.updateFavorites({ channel: this.channel() }));
  }
}
