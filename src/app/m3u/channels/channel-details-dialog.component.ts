/*
 * Turns one channel into groups of labelled texts for the dialog's template. Everything is worked
 * out once, while the fields are initialized: the channel comes from the dialog's data, the
 * archive days from the channel, and the groups from both. Later changes to the channel are
 * therefore not followed. The dialog closes itself when the version of the parental lock moves on.
 */
import { CdkCopyToClipboard } from '@angular/cdk/clipboard';
import { NgTemplateOutlet } from '@angular/common';
import { Component, effect, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { countKey } from '~/core/locale/count-key';
import { injectTranslator } from '~/core/locale/translator';
import { EpgMapping } from '~/epg/mapping/epg-mapping.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { catchupDaysOf, hasCatchup } from '~/playlists/channels/channel-catchup';
import { isRadioChannel } from '~common/playlists/channel-kind';
import { PictureDirective } from '~/widgets/picture.directive';

/**
 * The data that the dialog must be opened with. Without a `playlistId` the facts are still shown,
 * but programmes can't be mapped.
 */
export interface ShownChannel {
  channel: M3uChannel;
  /** Absent for a list that is not kept. */
  playlistId?: string;
}

/**
 * Made by `fact`, which trims the value, so a test against the empty string is enough to find a
 * missing one.
 */
interface Fact {
  labelKey: string;
  /** Empty where the list says nothing. */
  value: string;
  /** For codes and addresses. */
  monospace: boolean;
}

/** What the list says about a channel. */
@Component({
  selector: 'app-channel-details-dialog',
  templateUrl: './channel-details-dialog.component.html',
  styleUrl: './channel-details-dialog.component.scss',
  imports: [
    CdkCopyToClipboard,
    MatButton,
    MatDialogModule,
    MatIcon,
    MatIconButton,
    NgTemplateOutlet,
    PictureDirective,
    TranslatePipe,
  ],
})
export class ChannelDetailsDialogComponent {
  private readonly translate = injectTranslator();
  private readonly data = inject<ShownChannel>(MAT_DIALOG_DATA);
  protected readonly channel = this.data.channel;
  protected readonly mapping = inject(EpgMapping);
  /**
   * Needs both a platform that can map and a list to keep the mapping for.
   */
  protected readonly canMap = this.mapping.isPossible && !!this.data.playlistId;
  protected readonly logoError = signal(false);

  /** Past programmes are chosen in it. */
  private readonly hasGuide = inject(RuntimeService).supportsEpg;
  /**
   * Must stay above `marks` and `stats`: fields are initialized from top to bottom, and both read
   * it.
   */
  private readonly archiveDays = catchupDaysOf(this.channel);
  /**
   * Without a guide both archive marks are dropped, whatever the channel offers, and only the
   * radio mark can remain. The days and `hasCatchup` are asked separately, so one of the two marks
   * can appear without the other.
   */
  protected readonly marks = [
    { labelKey: 'RADIO', isShown: isRadioChannel(this.channel) },
    { labelKey: 'CATCHUP_AVAILABLE', isShown: this.hasGuide && this.archiveDays > 0 },
    { labelKey: 'PLAYBACK_SUPPORTED', isShown: this.hasGuide && hasCatchup(this.channel) },
  ].filter(({ isShown }) => isShown);

  /**
   * These rows stay even when they have no value, so each brings a `missingKey` along. The
   * sections further down are judged as a whole instead.
   */
  protected readonly stats = [
    { icon: 'tag', missingKey: 'EMPTY', ...fact('CHANNEL_ID', this.channel.id, true) },
    { icon: 'folder', missingKey: 'EMPTY', ...fact('GROUP', this.channel.group.title) },
    { icon: 'history', missingKey: 'NOT_AVAILABLE', ...fact('WINDOW', this.archiveText()) },
    { icon: 'schedule', missingKey: 'NOT_AVAILABLE', ...fact('TIMESHIFT', this.channel.timeshift) },
  ];
  protected readonly streamFields = [
    fact('EPG_PARAMS', this.channel.epgParams, true),
    fact('TVG_LOGO', this.channel.tvg.logo, true),
  ];
  protected readonly tvgFields = [
    fact('TVG_ID', this.channel.tvg.id, true),
    fact('TVG_NAME', this.channel.tvg.name),
    fact('TVG_URL', this.channel.tvg.url, true),
    fact('TVG_REC', this.channel.tvg.rec),
  ];
  protected readonly catchupFields = [
    fact('CATCHUP_SOURCE', this.channel.catchup.source, true),
    fact('CATCHUP_DAYS', this.channel.catchup.days),
  ];
  protected readonly httpFields = [
    fact('HTTP_ORIGIN', this.channel.http.origin, true),
    fact('HTTP_REFERRER', this.channel.http.referrer, true),
    fact('HTTP_USER_AGENT', this.channel.http['user-agent'], true),
  ];
  /** Sections that say nothing are left out. */
  protected readonly hasTvgData = this.tvgFields.some(({ value }) => value !== '');
  /**
   * One filled field is enough. Values of blanks only were trimmed to nothing and don't count.
   */
  protected readonly hasHttpData = this.httpFields.some(({ value }) => value !== '');

  constructor() {
    const dialog = inject(MatDialogRef);
    const { version } = inject(ParentalLockService);
    // Read outside the effect, as the state to compare with. The effect also runs once at the
    // start, and without this comparison it would close the dialog right away.
    const versionAtFirst = version();
    // The channel may be a locked one now.
    effect(() => {
      if (version() !== versionAtFirst) dialog.close();
    });
  }

  /**
   * The channel's name serves both as the key of the mapping and as the name to show. The check
   * repeats a part of `canMap` because `playlistId` is optional in the type.
   */
  protected map(): void {
    const { playlistId, channel } = this.data;
    if (playlistId) void this.mapping.open({ playlistId, channel: channel.name, channelName: channel.name });
  }

  /**
   * Runs while `stats` is being initialized, so `translate` and `archiveDays` have to be declared
   * before it. No days give an empty text, which leaves the row to its `missingKey`. Otherwise the
   * number chooses the key, as 1 and 7 days may need different words, and also fills in the count.
   */
  private archiveText(): string {
    if (this.archiveDays === 0) return '';
    const key = countKey('CHANNELS.DETAILS_DIALOG.DAYS_', this.archiveDays);
    return this.translate(key, { count: this.archiveDays });
  }
}

/**
 * An absent value becomes an empty text through the default, which applies to undefined but not to
 * null. For example, ' News ' becomes 'News'.
 */
function fact(labelKey: string, value = '', monospace = false): Fact {
  return { labelKey, value: value.trim(), monospace };
}
