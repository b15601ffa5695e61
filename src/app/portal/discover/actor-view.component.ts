/*
 * Shows one person of the metadata service, following the id in the route. The id and the switch
 * of the service feed one request, and both the profile and the filmography are computed from its
 * single answer. The filmography then goes through `createTitleMatches`, which says where each
 * title can be watched. While there is no answer, the profile is null, the line of life dates is
 * empty and the filmography has no titles.
 */
import { Component, computed, inject, resource } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { toPositiveIdString } from '~common/text/loose-values';
import { injectTranslator } from '~/core/locale/translator';
import { dayText } from '~/core/text/day-text';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { buildTmdbFilmography, toTmdbPersonProfile } from '~/library/metadata/tmdb-people';
import { routeParamSignal } from '~/navigation/route-signals';
import { PictureDirective } from '~/widgets/picture.directive';
import { ExpandableTextComponent } from '~/widgets/seasons/expandable-text.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { DiscoverPageComponent } from './discover-page.component';
import { createTitleMatches } from './title-matches';
import { TitleResultsComponent } from './title-results.component';

/** A person of the metadata service: their life and films, and which of these the user can watch. */
@Component({
  selector: 'app-actor-view',
  templateUrl: './actor-view.component.html',
  styleUrl: './actor-view.component.scss',
  imports: [
    DiscoverPageComponent,
    ExpandableTextComponent,
    IllustratedMessageComponent,
    PictureDirective,
    TitleResultsComponent,
    TranslatePipe,
  ],
})
export class ActorViewComponent {
  private readonly metadata = inject(TmdbEnrichmentService);
  private readonly translate = injectTranslator();
  private readonly personId = routeParamSignal(inject(ActivatedRoute), 'personId', (id) =>
    Number(toPositiveIdString(id)),
  );

  /**
   * The params are an object in every case, so the loader runs even while the service is off.
   * Having `isEnabled` among them makes the request run again when the service is switched on,
   * though the id stays the same.
   */
  protected readonly found = resource({
    params: () => ({ id: this.personId(), isEnabled: this.metadata.isEnabled() }),
    loader: ({ params }) => this.metadata.getPersonDetails(params.id),
  });
  protected readonly person = computed(() => {
    const details = this.found.value();
    return details ? toTmdbPersonProfile(details) : null;
  });
  /**
   * There is no person while the request is under way either, so this is true then too and means a
   * failure only once loading is over.
   */
  protected readonly hasFailed = computed(() => this.metadata.isEnabled() && !this.person());
  protected readonly life = computed(() => {
    const { birthday, deathday, placeOfBirth } = this.person() ?? {};
    // A place of birth alone makes no line; it only follows a date.
    if (!birthday && !deathday) return '';
    const dates = [
      birthday && this.translate('XTREAM.ACTOR_BORN', { date: dayText(birthday) }),
      deathday && this.translate('XTREAM.ACTOR_DIED', { date: dayText(deathday) }),
    ];
    // Drops what is unknown: with a birthday and a place but no day of death, two parts are joined
    // by one dot.
    return [...dates, placeOfBirth].filter(Boolean).join(' · ');
  });
  protected readonly matches = createTitleMatches(
    computed(() => {
      const details = this.found.value();
      return details ? buildTmdbFilmography(details) : [];
    }),
  );
}
