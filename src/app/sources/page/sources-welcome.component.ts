/*
 * Greets the user with a general button for adding a source and one button for each kind of
 * source. It opens nothing itself: every button only emits through the chosen output, and the
 * parent decides what follows. The general button emits undefined, the others the kind of their
 * entry.
 */
import { Component, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { SourceType } from '~common/playlists/playlist-kind';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import type { NewSourceKind } from '../add/add-playlist-dialog.component';
import { SourceIconComponent } from '../source-icon.component';

/**
 * The type picks the icon, while the kind is what gets emitted. They are separate because they can
 * differ: the M3U entry has the type "m3u" but starts with the kind "url". The template tracks the
 * buttons by kind, so no kind may occur twice. The texts are translation keys, and the order is
 * that of the buttons.
 */
const WAYS: { type: SourceType; kind: NewSourceKind; title: string; needs: string }[] = [
  {
    type: 'm3u',
    kind: 'url',
    title: 'WORKSPACE.SOURCES.WELCOME_M3U',
    needs: 'WORKSPACE.SOURCES.WELCOME_M3U_NEEDS',
  },
  {
    type: 'xtream',
    kind: 'xtream',
    title: 'WORKSPACE.SOURCES.WELCOME_XTREAM',
    needs: 'WORKSPACE.SOURCES.WELCOME_XTREAM_NEEDS',
  },
  {
    type: 'stalker',
    kind: 'stalker',
    title: 'WORKSPACE.SOURCES.WELCOME_STALKER',
    needs: 'WORKSPACE.SOURCES.WELCOME_STALKER_NEEDS',
  },
];

/** Stands in the place of the sources until there is one. */
@Component({
  selector: 'app-sources-welcome',
  template: `
    <app-empty-state type="welcome-sources">
      <app-illustrated-message
        illustration="WELCOME"
        [title]="'WORKSPACE.SOURCES.WELCOME_TITLE' | translate"
        [description]="'WORKSPACE.SOURCES.WELCOME_DESCRIPTION' | translate"
      >
        <button matButton="filled" type="button" (click)="chosen.emit(undefined)">
          <mat-icon>add</mat-icon>{{ 'WORKSPACE.SOURCES.ADD' | translate }}
        </button>
      </app-illustrated-message>
      <div class="ways">
        @for (way of ways; track way.kind) {
          <button type="button" (click)="chosen.emit(way.kind)">
            <app-source-icon [type]="way.type" />
            <span>
              <b>{{ way.title | translate }}</b>
              <small>{{ way.needs | translate }}</small>
            </span>
          </button>
        }
      </div>
    </app-empty-state>
  `,
  styleUrl: './sources-welcome.component.scss',
  imports: [
    EmptyStateComponent,
    IllustratedMessageComponent,
    MatButton,
    MatIcon,
    SourceIconComponent,
    TranslatePipe,
  ],
})
export class SourcesWelcomeComponent {
  /** Undefined leaves the choice to the dialog. */
  readonly chosen = output<NewSourceKind | undefined>();
  /**
   * Templates reach only members of the class, not constants of the module.
   */
  protected readonly ways = WAYS;
}
