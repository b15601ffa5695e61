/*
 * Shows one sample guide as a timeline and as a day list, with buttons for the guide, the empty
 * states and the archive. The chosen name selects a generator whose programmes feed both views;
 * events from them come back as a line of text and, for a timeshift, as the programme that plays.
 * Changing the guide drops that programme.
 */
import { Component, computed, linkedSignal, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { DayKey } from '~/core/epg/program-days';
import { EpgListViewComponent } from '~/epg/list/epg-list-view.component';
import type { EpgEmptyReason, EpgProgramActivation } from '~/epg/panel/epg-panel';
import { EpgTimelineComponent } from '~/epg/timeline/epg-timeline.component';
import { sampleLogo } from '../widgets/samples';
import { SAMPLE_GUIDES } from './sample-programs';

type GuideName = keyof typeof SAMPLE_GUIDES;

/** A channel's timeline and day list with fixed programmes, as high as below a player. */
@Component({
  selector: 'app-guide-page',
  templateUrl: './guide-page.component.html',
  styleUrl: './guide-page.component.scss',
  imports: [EpgListViewComponent, EpgTimelineComponent, MatButton],
})
export class GuidePageComponent {
  protected readonly guides = Object.keys(SAMPLE_GUIDES) as GuideName[];
  protected readonly states = ['loading', 'm3u-needs-setup', 'source-not-allowed', 'error'] as const;
  protected readonly guide = signal<GuideName>('days');
  protected readonly state = signal<(typeof this.states)[number] | null>(null);
  /**
   * The generator runs again only when another guide is chosen, so both views work on one array.
   */
  protected readonly programs = computed(() => SAMPLE_GUIDES[this.guide()]());
  /**
   * Loading is no reason for emptiness, so it counts as 'none', like the normal state; the other
   * three names are passed on.
   */
  protected readonly emptyReason = computed<EpgEmptyReason>(() => {
    const state = this.state();
    return state === null || state === 'loading' ? 'none' : state;
  });
  protected readonly logo = sampleLogo('RIV');

  protected readonly hasArchive = signal(true);
  protected readonly offsetMinutes = signal(0);
  protected readonly collapsed = signal(false);
  protected readonly day = signal<DayKey | null>(null);
  /**
   * Writable, but reset to null whenever the programmes change. Reading them is what ties the two,
   * since their value is not used.
   */
  protected readonly playing = linkedSignal<EpgProgramActivation['program'] | null>(() => {
    this.programs();
    return null;
  });
  /**
   * A programme played from the archive comes first, then the one on air. A programme without an
   * end has '' as its stop; that parses to NaN, fails the comparison and is never on air.
   */
  protected readonly summary = computed(() => {
    const now = Date.now();
    const isOn = ({ start, stop }: { start: string; stop: string }): boolean =>
      Date.parse(start) <= now && Date.parse(stop) > now;
    return this.playing() ?? this.programs().find(isOn) ?? null;
  });
  protected readonly lastEvent = signal('');

  protected show(guide: GuideName): void {
    this.guide.set(guide);
    // Otherwise the new guide would stay behind the loading or error state chosen before.
    this.state.set(null);
  }

  protected onProgram({ program, type }: EpgProgramActivation): void {
    this.lastEvent.set(`${type}: ${program.title}`);
    // Other activations are only reported and leave the playback as it is.
    if (type === 'timeshift') this.playing.set(program);
  }

  protected onLive(): void {
    this.lastEvent.set('live');
    this.playing.set(null);
  }

  protected toggleTheme(): void {
    document.body.classList.toggle('dark-theme');
  }
}
