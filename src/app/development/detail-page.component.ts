/*
 * Shows the detail frame with a choice of fixed titles and states, without any provider behind it.
 * The titles vary in pictures and text: plain white or black backdrops, a missing backdrop,
 * pictures that fail, very long or right-to-left text. The component holds only signals for the
 * chosen title, the state and the user's actions; the template combines them.
 */
import { Component, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import {
  DetailActionsDirective,
  DetailMetaDirective,
  DetailTagsDirective,
} from '~/widgets/detail/detail-slots';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { BROKEN_PICTURE, SAMPLE_NAMES, samplePicture } from './widgets/samples';

const PLOT =
  "A young navigator follows her grandfather's last map across the ice, with a crew that doubts every mile.";

/** The titles that the page can show; each tries something that providers send. */
const TITLES = {
  film: {
    title: 'The long way north',
    description: PLOT,
    posterUrl: samplePicture(2),
    backdropUrl: samplePicture(5, 1600, 900),
  },
  white: {
    title: 'White picture',
    description: `${PLOT} `.repeat(12),
    posterUrl: samplePicture(2),
    backdropUrl: plain('#fff'),
  },
  black: {
    title: 'Black picture',
    description: `${PLOT} `.repeat(12),
    posterUrl: samplePicture(2),
    backdropUrl: plain('#000'),
  },
  posterOnly: {
    title: 'Film_with__a  poster',
    description: PLOT,
    posterUrl: samplePicture(8),
    backdropUrl: '',
  },
  broken: {
    title: 'Broken pictures',
    description: PLOT,
    posterUrl: BROKEN_PICTURE,
    backdropUrl: BROKEN_PICTURE,
  },
  long: {
    title: SAMPLE_NAMES.unbroken,
    description: SAMPLE_NAMES.markup.repeat(20),
    posterUrl: '',
    backdropUrl: '',
  },
  arabic: { title: SAMPLE_NAMES.arabic, description: SAMPLE_NAMES.arabic, posterUrl: '', backdropUrl: '' },
};

/**
 * Encoding is needed because a bare # would begin the fragment of the address and cut the picture
 * off there: '#fff' becomes '%23fff'. The SVG measures 1600 by 900, like the film's sample
 * backdrop.
 */
function plain(colour: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="1600" height="900"><rect width="100%" height="100%" fill="${colour}"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** A detail page from fixed data, in every state that its frame has. */
@Component({
  selector: 'app-detail-page',
  templateUrl: './detail-page.component.html',
  styleUrl: './detail-page.component.scss',
  imports: [
    DetailActionsDirective,
    DetailMetaDirective,
    DetailTagsDirective,
    MatButton,
    MatIcon,
    PortalDetailShellComponent,
  ],
})
export class DetailPageComponent {
  /**
   * Object.keys is typed as string[], hence the cast. The names come in the order in which TITLES
   * declares them, so a new entry there appears here by itself.
   */
  protected readonly names = Object.keys(TITLES) as (keyof typeof TITLES)[];
  protected readonly name = signal<keyof typeof TITLES>('film');
  /**
   * With 'as const' the signal below accepts just these four words.
   */
  protected readonly states = ['ready', 'loading', 'failed', 'playing'] as const;
  protected readonly state = signal<(typeof this.states)[number]>('ready');
  protected readonly isFavorite = signal(false);
  protected readonly wentBack = signal(0);
  protected readonly titles = TITLES;

  protected toggleTheme(): void {
    // The class sits on the body, outside this component, so it stays after the page is left.
    document.body.classList.toggle('dark-theme');
  }
}
