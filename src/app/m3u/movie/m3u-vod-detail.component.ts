/*
 * Shows one movie of a list with its player and the facts found for it. The name of the channel is
 * the only key to the metadata: title and year are taken from it and looked up, while the playback
 * comes ready from outside. The two paths are independent, so the movie doesn't wait for the
 * lookup.
 */
import { Component, computed, inject, input, linkedSignal, output, resource } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { titleYear } from '~common/text/years';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import type { PlaybackSessionKey } from '~/player/playback/playback-session-key';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { PersonStripComponent } from '~/portal/details/person-strip.component';
import {
  DetailActionsDirective,
  DetailMetaDirective,
  DetailTagsDirective,
} from '~/widgets/detail/detail-slots';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { movieFacts } from './movie-facts';

/** An entry of a list that is a movie: it plays at once, above what the metadata service knows of it. */
@Component({
  selector: 'app-m3u-vod-detail',
  templateUrl: './m3u-vod-detail.component.html',
  styleUrl: './m3u-vod-detail.component.scss',
  imports: [
    DetailActionsDirective,
    DetailMetaDirective,
    DetailTagsDirective,
    MatIcon,
    PersonStripComponent,
    PortalDetailShellComponent,
    PortalInlinePlayerComponent,
    TranslatePipe,
  ],
})
export class M3uVodDetailComponent {
  private readonly metadata = inject(TmdbEnrichmentService);

  /** Another record each time that the user chooses it. */
  readonly channel = input.required<M3uChannel>();
  /** Null where the movie plays in mpv or VLC. */
  readonly playback = input<ResolvedPlayback | null>(null);
  readonly playbackSessionKey = input.required<PlaybackSessionKey>();
  readonly externalFallbackRequested = output<ExternalFallbackRequest>();

  /**
   * A string of its own, so that choosing the same movie again, which brings a new record with an
   * equal name, does not start another lookup.
   */
  private readonly name = computed(() => this.channel().name);
  private readonly movie = resource({
    params: () => ({ title: this.name(), year: titleYear(this.name()) }),
    loader: ({ params }) => this.metadata.enrichMovie(params),
  });
  /**
   * The value is undefined until the lookup answers, and again after the name changes, so
   * movieFacts has to accept that.
   */
  protected readonly facts = computed(() => movieFacts(this.movie.value()));
  /**
   * Can be set by hand, and that holds until the channel or the playback changes. The source makes
   * a new object each time, so choosing the same movie again also starts it again. Without a
   * playback for the page it begins as false.
   */
  protected readonly isPlaying = linkedSignal({
    source: () => ({ channel: this.channel(), playback: this.playback() }),
    computation: ({ playback }) => playback !== null,
  });
}
