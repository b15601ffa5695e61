/*
 * Draws the playback dock for three fixed sessions and can also ask the injected player for a real
 * playback. The dock's events only write a word into the pressed signal, and the sample sessions
 * stay as they are. The output line prefers the status of the active session and falls back to the
 * last pressed word.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYER } from '~/library/portal-tokens';
import { ExternalPlaybackDockComponent } from '~/player/external/external-playback-dock.component';
import { ExternalPlayerInfoDialogComponent } from '~/player/external/external-player-info-dialog.component';
import { samplePicture } from './samples';
import { WidgetStateComponent } from './widget-state.component';

/**
 * The states below spread this and override parts of it, so a change here reaches each state that
 * doesn't replace the field. The failure, for one, sets canClose to false for itself.
 */
const SESSION: ExternalPlayerSession = {
  id: 'sample',
  player: 'mpv',
  status: 'playing',
  canClose: true,
  streamUrl: 'http://tv.example/1',
  title: 'UK | The secret life of rivers',
  updatedAt: '2027-01-01T20:15:00.000Z',
};
/**
 * Without "as const" the contentType would widen from the literal 'vod' to string. The same object
 * serves the sample session and the film that play() sends.
 */
const FILM = { playlistId: 'home', contentXtreamId: 1, contentType: 'vod' } as const;

@Component({
  selector: 'app-external-players-section',
  template: `
    @for (state of states; track state.label) {
      <app-widget-state [label]="state.label">
        <app-external-playback-dock
          [session]="state.session"
          (closeClicked)="pressed.set('close')"
          (dismissClicked)="pressed.set('dismiss')"
          (artworkClicked)="pressed.set('artwork')"
        />
      </app-widget-state>
    }
    <p>
      <output class="last-event">{{ running()?.status ?? pressed() }}</output>
      <button matButton type="button" (click)="play()">Play the film of ?src= in mpv</button>
      <button matButton type="button" (click)="showNotice()">Notice</button>
      <a matButton routerLink="/workspace/sources">Sources</a>
    </p>
  `,
  styleUrl: './section.scss',
  host: { style: '--state-width: 600px' },
  imports: [ExternalPlaybackDockComponent, MatButton, RouterLink, WidgetStateComponent],
})
export class ExternalPlayersSection {
  private readonly dialogs = inject(MatDialog);
  private readonly player = inject(PORTAL_PLAYER);
  /**
   * Read once from the route's snapshot, so a later change of the query isn't picked up while this
   * component stays. Without the parameter it is an empty string and not null.
   */
  private readonly streamUrl = inject(ActivatedRoute).snapshot.queryParamMap.get('src') ?? '';

  /**
   * The signal and not its value, so that the template follows later sessions. Without a session
   * the status is undefined, and the output line shows pressed() instead.
   */
  protected readonly running = inject(PORTAL_EXTERNAL_PLAYBACK).activeSession;
  protected readonly pressed = signal('');
  /**
   * The loop tracks by label, so no two states may share one.
   */
  protected readonly states: readonly {
    label: string;
    session: ExternalPlayerSession;
  }[] = [
    { label: 'A channel', session: SESSION },
    {
      label: 'A film that is being opened',
      session: { ...SESSION, status: 'launching', contentInfo: FILM, thumbnail: samplePicture(3) },
    },
    {
      label: 'A failure that quotes a password',
      session: {
        ...SESSION,
        player: 'vlc',
        status: 'error',
        canClose: false,
        error: 'Could not open http://tv.example/live/anna/secret/1.ts',
      },
    },
  ];

  protected showNotice(): void {
    this.dialogs.open(ExternalPlayerInfoDialogComponent);
  }

  protected play(): void {
    const { streamUrl } = this;
    const film = { streamUrl, title: 'Rivers', contentInfo: FILM, startTime: 30 };
    // Nothing waits for this call; the output line reads the running signal and not a result from
    // here.
    void this.player.openExternalPlayback(film, 'mpv');
  }
}
