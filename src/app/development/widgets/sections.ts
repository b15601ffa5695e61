/*
 * Lists the sections of the widgets page in one table that pairs a name for the address and a
 * title with the component to draw. The classes are imported directly, so loading this table loads
 * them all. A new section needs both its import and a row, and its place in the table decides its
 * place on the page. Its id must not repeat another, or the address could no longer tell the two
 * apart.
 */
import type { Type } from '@angular/core';
import { CardMarksSection } from './card-marks.section';
import { ChannelRowsSection } from './channel-rows.section';
import { ContentCardsSection } from './content-cards.section';
import { EmptyStatesSection } from './empty-states.section';
import { EpisodesSection } from './episodes.section';
import { ExternalPlayersSection } from './external-players.section';
import { FullscreenPanelSection } from './fullscreen-panel.section';
import { GridStatesSection } from './grid-states.section';
import { LargeGridSection } from './large-grid.section';
import { LongChannelListSection } from './long-channel-list.section';
import { MovieCopiesSection } from './movie-copies.section';
import { RadioSection } from './radio.section';
import { RailsSection } from './rails.section';
import { SearchPagesSection } from './search-pages.section';
import { SidePanelsSection } from './side-panels.section';

export interface WidgetsSection {
  /** Its name in the address. */
  id: string;
  /**
   * Text for the reader, which can change freely, while a changed id breaks addresses that use it.
   */
  title: string;
  /**
   * The class and not an instance, so whoever draws the page creates it. The type says nothing
   * about inputs, so a section has to work without being given any.
   */
  component: Type<unknown>;
}

/** Everything that the widgets page shows, in this order. */
export const WIDGETS_SECTIONS: readonly WidgetsSection[] = [
  { id: 'channel-rows', title: 'Channel rows', component: ChannelRowsSection },
  { id: 'long-channel-list', title: 'A list of 100,000 channels', component: LongChannelListSection },
  { id: 'content-cards', title: 'Content cards', component: ContentCardsSection },
  { id: 'card-marks', title: 'Marks on covers, and the way to the source', component: CardMarksSection },
  { id: 'rails', title: 'Rails', component: RailsSection },
  { id: 'grid-states', title: 'Grids', component: GridStatesSection },
  { id: 'large-grid', title: 'A grid of 100,000 films, page by page', component: LargeGridSection },
  { id: 'empty-states', title: 'Nothing to show', component: EmptyStatesSection },
  { id: 'side-panels', title: 'Side panels and categories', component: SidePanelsSection },
  { id: 'search-pages', title: 'Search', component: SearchPagesSection },
  { id: 'episodes', title: 'Seasons and episodes', component: EpisodesSection },
  { id: 'radio', title: 'Radio', component: RadioSection },
  { id: 'external-players', title: 'What plays in mpv or VLC', component: ExternalPlayersSection },
  { id: 'movie-copies', title: 'Copies of a film', component: MovieCopiesSection },
  { id: 'fullscreen-panel', title: 'The list of a fullscreen player', component: FullscreenPanelSection },
];
