import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { IllustratedMessageComponent } from './illustrated-message.component';

/** Fills an area of a live page: an icon, a message and at most one way on. All texts are translated already. */
@Component({
  selector: 'app-portal-empty-state',
  template: `
    <app-illustrated-message [icon]="icon()" [title]="message()" [description]="hint()">
      @if (actionLabel()) {
        <button matButton="outlined" type="button" (click)="action.emit()">
          @if (actionIcon()) {
            <mat-icon>{{ actionIcon() }}</mat-icon>
          }
          {{ actionLabel() }}
        </button>
      }
    </app-illustrated-message>
  `,
  styleUrl: './portal-empty-state.component.scss',
  imports: [IllustratedMessageComponent, MatButton, MatIcon],
})
export class PortalEmptyStateComponent {
  readonly icon = input('live_tv');
  readonly message = input.required<string>();
  readonly hint = input<string>();
  readonly actionLabel = input<string>();
  readonly actionIcon = input<string>();

  readonly action = output();
}
