import { Component, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { CoverComponent } from '~/widgets/cards/cover.component';
import { ContentRailShellComponent } from '~/widgets/rails/content-rail-shell.component';

export interface SimilarTitle {
  title: string;
  posterUrl: string | null;
  /** From the root: detail pages also stand inside of other pages. */
  link: readonly (string | number)[];
  /** Where the title is another source's. */
  sourceName?: string;
}

/** Titles that are like the one on the page, as a rail that leads to their pages. */
@Component({
  selector: 'app-similar-titles',
  template: `
    <app-content-rail-shell [label]="'XTREAM.SIMILAR' | translate">
      @for (one of titles(); track $index) {
        <div role="listitem">
          <a
            [routerLink]="one.link"
            [matTooltip]="one.sourceName ? one.title + ' — ' + one.sourceName : one.title"
          >
            <app-cover placeholderIcon="movie" [url]="one.posterUrl" [title]="one.title" />
            <span class="title" dir="auto">{{ one.title }}</span>
            @if (one.sourceName) {
              <span class="source" dir="auto">{{ one.sourceName }}</span>
            }
          </a>
        </div>
      }
    </app-content-rail-shell>
  `,
  styleUrl: './similar-titles.component.scss',
  imports: [ContentRailShellComponent, CoverComponent, MatTooltip, RouterLink, TranslatePipe],
})
export class SimilarTitlesComponent {
  readonly titles = input.required<readonly SimilarTitle[]>();
}
