/*
 * Keeps one menu for many rows by remembering which channel it was last opened for. The caller
 * passes the pointer event and the channel to open(), which stores the channel in a signal that
 * the menu's entries read, and then has the directive show the menu. Mapping and details are
 * handled here through their services, while a removal is handed to the parent as an output.
 */
import { Component, inject, input, output, signal, viewChild } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { PointerMenuDirective } from '~/core/dialogs/pointer-menu.directive';
import { EpgMapping } from '~/epg/mapping/epg-mapping.service';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { ChannelDetailsService } from './channel-details.service';

/** The context menu that the rows of a channel list share. */
@Component({
  selector: 'app-channel-row-menu',
  template: `
    <span [appPointerMenu]="menu"></span>
    <mat-menu #menu>
      @if (channel(); as channel) {
        @if (mapping.isPossible && playlistId(); as playlistId) {
          <button mat-menu-item type="button" (click)="map(channel, playlistId)">
            <mat-icon>settings_remote</mat-icon>{{ 'CHANNELS.MAP_EPG' | translate }}
          </button>
        }
        <button mat-menu-item type="button" (click)="details.open(channel, playlistId() ?? undefined)">
          <mat-icon>info</mat-icon>{{ 'CHANNELS.SHOW_DETAILS' | translate }}
        </button>
        @if (isHistory()) {
          <button mat-menu-item type="button" (click)="removeRequested.emit(channel)">
            <mat-icon>delete</mat-icon>{{ 'WORKSPACE.DASHBOARD.REMOVE_FROM_HISTORY' | translate }}
          </button>
        }
      }
    </mat-menu>
  `,
  imports: [MatIcon, MatMenu, MatMenuItem, PointerMenuDirective, TranslatePipe],
})
export class ChannelRowMenuComponent {
  /**
   * Sits on the span in the template; being required, it can be read only once the view exists,
   * which holds for mouse events on rows.
   */
  private readonly pointer = viewChild.required(PointerMenuDirective);
  protected readonly mapping = inject(EpgMapping);
  protected readonly details = inject(ChannelDetailsService);
  /**
   * Without an id the mapping entry is left out, but details still open, with undefined in place
   * of null.
   */
  protected readonly playlistId = inject(PlaylistContextService).resolvedPlaylistId;
  /**
   * Null until the first opening, so the menu has no entries before that.
   */
  protected readonly channel = signal<M3uChannel | null>(null);

  /** Whether a channel can be removed from the list, which is a history then. */
  readonly isHistory = input(false);
  readonly removeRequested = output<M3uChannel>();

  /**
   * The name is passed twice, as the channel to map and as its name.
   */
  protected map({ name }: M3uChannel, playlistId: string): void {
    void this.mapping.open({ playlistId, channel: name, channelName: name });
  }

  /**
   * The channel is set before the menu opens, so that the entries act on this row and not on the
   * previous one.
   */
  open(event: MouseEvent, channel: M3uChannel): void {
    this.channel.set(channel);
    this.pointer().open(event);
  }
}
