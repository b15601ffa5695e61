import { Component, contentChild, input, output } from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import type { VodDetailsViewModel } from '~/library/metadata/vod-details';
import {
  DetailActionsDirective,
  DetailMetaDirective,
  DetailTagsDirective,
} from '~/widgets/detail/detail-slots';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { createDiscoverNavigator, type DiscoverLinkContext } from '../discover/discover-navigator';
import { PersonStripComponent } from './person-strip.component';
import type { SimilarTitle } from './similar-titles.component';
import { TitleExtrasComponent } from './title-extras.component';
import { TitleTagsComponent } from './title-tags.component';

/** A film or series as its page shows it. What is missing takes no room. */
export interface ShownTitle extends Partial<Omit<VodDetailsViewModel, 'title' | 'year'>> {
  title: string;
  /** Where its tags and people lead to others. */
  source?: Pick<DiscoverLinkContext, 'portal' | 'playlistId'>;
  year?: string | number | null;
  /** In place of a description: why there is none. */
  note?: string;
  /** Of a series: the text for its production status. */
  statusKey?: string;
  /** What the actors are called, where that isn't "Actors". */
  castKey?: string;
  /** Already in words, after the usual ones. */
  moreTags?: readonly string[];
  moreFacts?: readonly TitleFact[];
}

export interface TitleFact {
  labelKey: string;
  value: string;
  /** Ids and the like. */
  monospace?: boolean;
}

const MEDIA_TYPES = { film: 'movie', series: 'tv' } as const;

/**
 * The page of any film or series, without what plays it. The page around it gives its buttons as `appDetailActions`, a
 * running player as `detail-player`, and episodes as `detail-episodes`.
 */
@Component({
  selector: 'app-title-view',
  templateUrl: './title-view.component.html',
  styleUrl: './title-view.component.scss',
  imports: [
    DetailActionsDirective,
    DetailMetaDirective,
    DetailTagsDirective,
    MatButton,
    NgTemplateOutlet,
    PersonStripComponent,
    PortalDetailShellComponent,
    TitleExtrasComponent,
    TitleTagsComponent,
    TranslatePipe,
  ],
})
export class TitleViewComponent {
  readonly kind = input<'film' | 'series'>('film');
  /** Another one begins at the top and takes the focus. */
  readonly titleId = input.required<string | number | null>();
  readonly shown = input.required<ShownTitle>();
  readonly isLoading = input(false);
  readonly errorMessage = input<string>();
  /** Whether the page plays in `detail-player`. */
  readonly playbackActive = input(false);
  readonly similar = input<readonly SimilarTitle[]>([]);

  readonly backClicked = output();
  readonly closePlayerRequested = output();
  /** After `errorMessage`. */
  readonly reloadRequested = output();

  protected readonly actions = contentChild(DetailActionsDirective);
  protected readonly discover = createDiscoverNavigator(() => {
    const { source, tmdbMediaType } = this.shown();
    return source ? { ...source, mediaType: tmdbMediaType ?? MEDIA_TYPES[this.kind()] } : null;
  });
}
