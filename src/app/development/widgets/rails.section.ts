/*
 * Draws two rails of cards, a long one with a link to see all and a short one of three series,
 * both with generated artwork.
 */
import { Component } from '@angular/core';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { ContentRailShellComponent } from '~/widgets/rails/content-rail-shell.component';
import { samplePicture } from './samples';

@Component({
  selector: 'app-rails-section',
  template: `
    <app-content-rail-shell
      label="Recently added movies"
      seeAllLink="/dev/widgets"
      seeAllLabel="See all"
      [totalCount]="24"
    >
      @for (index of long; track index) {
        <app-content-card role="listitem" [title]="'Film ' + (index + 1)" [posterUrl]="picture(index)" />
      }
    </app-content-rail-shell>
    <app-content-rail-shell label="Short enough to fit">
      @for (index of short; track index) {
        <app-content-card
          role="listitem"
          type="series"
          [title]="'Series ' + (index + 1)"
          [posterUrl]="picture(index + 9)"
        />
      }
    </app-content-rail-shell>
  `,
  styleUrl: './rails.section.scss',
  imports: [ContentCardComponent, ContentRailShellComponent],
})
export class RailsSection {
  /**
   * Its length matches the totalCount of 24 in the template, so the two have to change together.
   */
  protected readonly long = Array.from({ length: 24 }, (_, index) => index);
  protected readonly short = [0, 1, 2];
  /**
   * The function itself, called by the template for each card. The short rail adds 9, so its cards
   * take pictures 9 to 11 and not those of the first three films.
   */
  protected readonly picture = samplePicture;
}
