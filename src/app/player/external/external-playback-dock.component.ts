/*
 * Shows one session of an external player and derives title, status, error and picture from it.
 * All of these are computed from the `session` input, so a new session object updates them
 * together. Clicks leave as outputs: ending the player or hiding the card is up to the parent.
 */
import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { redactForLog } from '~common/text/redaction';
import { HostTextPipe } from '~/core/locale/host-text';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { PictureDirective } from '~/widgets/picture.directive';

/**
 * The record type asks for an entry for each status, so a new status does not compile without one.
 */
const STATUS: Readonly<Record<ExternalPlayerSession['status'], { icon: string; text: string }>> = {
  launching: { icon: '', text: 'OPENING' },
  playing: { icon: 'play_circle', text: 'PLAYING' },
  error: { icon: 'error_outline', text: 'FAILED' },
  closed: { icon: 'open_in_new', text: 'CLOSED' },
};

/** What runs in mpv or VLC, with the buttons that end it. */
@Component({
  selector: 'app-external-playback-dock',
  templateUrl: './external-playback-dock.component.html',
  styleUrl: './external-playback-dock.component.scss',
  host: {
    '[class.failed]': "session().status === 'error'",
    '[attr.aria-busy]': "session().status === 'launching'",
  },
  imports: [HostTextPipe, MatButton, MatIcon, MatProgressSpinner, PictureDirective, TranslatePipe],
})
export class ExternalPlaybackDockComponent {
  readonly session = input.required<ExternalPlayerSession>();
  readonly closeClicked = output();
  readonly dismissClicked = output();
  readonly artworkClicked = output();

  private readonly settings = inject(SettingsStore);

  /** Films and episodes keep their title as it is. */
  protected readonly title = computed(() => {
    // With `contentInfo` the second argument is false whatever the setting says; without it, the
    // setting decides.
    const { title, contentInfo } = this.session();
    return channelDisplayName(title, !contentInfo && this.settings.stripCountryPrefix());
  });
  protected readonly status = computed(() => STATUS[this.session().status]);
  /** Players quote the address of the stream, which may hold a password. */
  protected readonly error = computed(() => {
    // Empty unless the status is 'error', even if the session still carries a text.
    const { status, error } = this.session();
    return status === 'error' && error ? redactForLog(error) : '';
  });

  /**
   * Kept apart from `artwork` so that news of the same session with an equal address does not set
   * that again: a picture that failed stays null until the address changes.
   */
  private readonly thumbnail = computed(() => this.session().thumbnail?.trim());
  /** Null when it could not be loaded. */
  protected readonly artwork = linkedSignal<string | null | undefined>(() => this.thumbnail());
  /**
   * No content type counts as live television; what is neither that nor 'vod' gets the library
   * icon.
   */
  protected readonly kindIcon = computed(() => {
    const contentType = this.session().contentInfo?.contentType;
    if (!contentType) return 'live_tv';
    return contentType === 'vod' ? 'movie' : 'video_library';
  });
}
