/*
 * Acts as a page that offers its list to a fullscreen player. The component provides itself under
 * the panel token, so the panels can inject it and read title, search flag, template and kind from
 * it. All four follow the one kind signal, which fillScreen() sets before the stage goes
 * fullscreen. A chosen episode changes the playing id, from which the seasons are computed again.
 */
import {
  afterNextRender,
  Component,
  computed,
  type ElementRef,
  forwardRef,
  inject,
  Injector,
  signal,
  type TemplateRef,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatMenuModule } from '@angular/material/menu';
import type { FullscreenPanelContext } from '~/player/side-panel/fullscreen-channel-panel';
import { FULLSCREEN_CHANNEL_PANEL } from '~/player/side-panel/fullscreen-channel-panel';
import { FullscreenChannelPanelComponent } from '~/player/side-panel/fullscreen-channel-panel.component';
import { buildEpisodePanelSeasons } from '~/player/episodes/episode-panel-seasons';
import { FullscreenEpisodePanelComponent } from '~/player/episodes/fullscreen-episode-panel.component';
import { ChannelListItemComponent } from '~/widgets/channels/channel-list-item.component';
import { PLAYING_EPISODE, SAMPLE_POSITIONS, sampleSeries } from './sample-series';

const CHANNELS = [
  'River HD',
  'Channel One',
  'North Sea HD',
  'Piazza',
  'Primera',
  'Fjord',
  'Aurora 2',
  'Lumen',
];

/** A page that lends its list to a player; the stage stands for that. */
@Component({
  selector: 'app-fullscreen-panel-section',
  templateUrl: './fullscreen-panel.section.html',
  styleUrl: './fullscreen-panel.section.scss',
  providers: [{ provide: FULLSCREEN_CHANNEL_PANEL, useExisting: forwardRef(() => FullscreenPanelSection) }],
  imports: [
    ChannelListItemComponent,
    FullscreenChannelPanelComponent,
    FullscreenEpisodePanelComponent,
    MatButton,
    MatMenuModule,
  ],
})
export class FullscreenPanelSection {
  private readonly injector = inject(Injector);
  private readonly stage = viewChild.required<ElementRef<HTMLElement>>('stage');
  /**
   * Not a required query, so it is undefined until the view has been created, and panelTemplate
   * passes that undefined on.
   */
  private readonly channelList = viewChild<TemplateRef<FullscreenPanelContext>>('channelList');
  private readonly episodeList = viewChild<TemplateRef<FullscreenPanelContext>>('episodeList');

  protected readonly chosen = signal('');
  protected readonly kind = signal<'channels' | 'episodes'>('channels');
  /**
   * Not protected like the members above: what is offered under the panel token must be reachable
   * from other classes.
   */
  readonly panelTitle = computed(() => (this.kind() === 'channels' ? 'Documentary' : 'Rivers'));
  readonly panelSearchEnabled = computed(() => this.kind() === 'channels');
  readonly panelTemplate = computed(() =>
    this.kind() === 'channels' ? this.channelList() : this.episodeList(),
  );
  /**
   * A plain getter, yet a template or computed that reads it still follows the change, because the
   * signal is read inside.
   */
  get panelKind(): 'channels' | 'episodes' {
    return this.kind();
  }

  private readonly playingId = signal(PLAYING_EPISODE);
  /**
   * Season 3 is marked 'unloaded' although its ten episodes are in the data; the other two are
   * given no load state.
   */
  protected readonly seasons = computed(() =>
    buildEpisodePanelSeasons({
      episodesBySeason: sampleSeries(3),
      currentEpisodeId: this.playingId(),
      playbackPositions: SAMPLE_POSITIONS,
      seasonLoadStates: { '3': 'unloaded' },
    }),
  );

  protected fillScreen(kind: 'channels' | 'episodes'): void {
    this.kind.set(kind);
    // Waiting for the render lets the stage hold the list of the new kind before it fills the
    // screen. An event handler has no injection context, so afterNextRender() would throw without
    // the injector. Browsers grant fullscreen only shortly after a user's gesture, so no long wait
    // may come in between.
    afterNextRender(() => void this.stage().nativeElement.requestFullscreen(), { injector: this.injector });
  }

  /**
   * Upper and lower case count as the same: 'hd' finds River HD and North Sea HD. An empty term
   * gives the whole list.
   */
  protected channels(searchTerm: string): string[] {
    return CHANNELS.filter((name) => name.toLowerCase().includes(searchTerm.toLowerCase()));
  }

  protected playEpisode(id: number): void {
    this.playingId.set(id);
    this.chosen.set(String(id));
  }
}
