/*
 * Shows the copies of a film as a button, a menu and single rows. The shorter of two signals feeds
 * the button and the rows, the longer one the menu. Play, pin and check all go through change(),
 * which maps both lists, so what is done in one widget shows in the others.
 */
import { Component, signal } from '@angular/core';
import { toVodSourceCandidate } from '~/player/movie-copies/vod-source-discovery.service';
import type { VodSourceEntry } from '~/player/movie-copies/vod-source';
import { VodSourceRowComponent } from '~/player/movie-copies/picker/vod-source-row.component';
import { VodSourcesChipComponent } from '~/player/movie-copies/picker/vod-sources-chip.component';
import { VodSourcesMenuComponent } from '~/player/movie-copies/picker/vod-sources-menu.component';
import { sampleCopies } from './sample-copies';
import { SAMPLE_NAMES } from './samples';
import { WidgetStateComponent } from './widget-state.component';

/**
 * Builds an entry in layers of which the later win: the candidate, the resting state, then the
 * given fields. A 'fuzzy' in the fields thus replaces 'exact' after the candidate was made. The
 * year is taken out first because the candidate needs it.
 */
function sampleCopy(
  playlistName: string,
  title: string,
  { year = 1995, ...fields }: Partial<VodSourceEntry> = {},
): VodSourceEntry {
  // The length of the title serves as the id: 'Heat' gives 4 and 'DE | Heat 720p' gives 14. Copies
  // of one playlist need titles of different length to get different ids.
  const xtreamId = title.length;
  const found = { playlistId: playlistName, playlistName, xtreamId, title, year };
  return {
    ...toVodSourceCandidate({ ...found, matchConfidence: 'exact', categoryNames: ['EN | Crime'] }),
    isActive: false,
    isPinned: false,
    isTried: false,
    probe: { status: 'idle' },
    ...fields,
  };
}

const provided = (value: string) => ({ value, provenance: 'api' }) as const;
const FILE = { quality: provided('1080p'), codec: provided('H.264'), container: provided('mkv') };

const COPIES: VodSourceEntry[] = [
  sampleCopy('Home TV', 'Heat', { ...FILE, audio: provided('ac3'), isActive: true }),
  sampleCopy('Home TV', 'DE | Heat 720p', { matchConfidence: 'fuzzy' }),
  sampleCopy('Cinema box', 'Heat.1995.2160p.HEVC', {
    isPinned: true,
    probe: { status: 'ok', latencyMs: 1234 },
  }),
  sampleCopy('Old provider', 'Heat 480p Eng', { probe: { status: 'fail' } }),
  sampleCopy('http://tv.example/get.php?username=anna&password=secret', 'Heat', {
    probe: { status: 'probing' },
  }),
];
/**
 * All four get the id 10 from the same title, so only the playlist tells them apart.
 */
const MORE = [SAMPLE_NAMES.long, SAMPLE_NAMES.arabic, SAMPLE_NAMES.japanese, SAMPLE_NAMES.hindi].map((name) =>
  sampleCopy(name, 'Heat 1080p'),
);

@Component({
  selector: 'app-movie-copies-section',
  template: `
    <app-widget-state label="The button on a movie page">
      <app-vod-sources-chip title="Heat" [copies]="filmCopies" />
      <p class="last-event" role="status">{{ lastEvent() }}</p>
    </app-widget-state>
    <app-widget-state label="A list that can be searched">
      <app-vod-sources-menu
        title="Heat"
        [playbackLive]="true"
        [sources]="manyCopies()"
        (playRequested)="play($event)"
        (pinRequested)="pin($event)"
        (checkRequested)="check($event)"
      />
    </app-widget-state>
    <app-widget-state label="After a failure">
      @for (copy of copies().slice(2); track copy.id) {
        <app-vod-source-row
          [source]="copy"
          [showPin]="false"
          (playRequested)="play($event)"
          (checkRequested)="check($event)"
        />
      }
    </app-widget-state>
  `,
  styleUrl: './section.scss',
  host: { style: '--state-width: 480px' },
  imports: [VodSourceRowComponent, VodSourcesChipComponent, VodSourcesMenuComponent, WidgetStateComponent],
})
export class MovieCopiesSection {
  /**
   * Holds the entries of copies and four more. The two lists agree only as long as each edit goes
   * through change().
   */
  protected readonly manyCopies = signal([...COPIES, ...MORE]);
  protected readonly copies = signal(COPIES);
  /**
   * The action is used as a method name, so 'pin' calls this.pin(id), and the three methods must
   * keep their names. Fields are set in order, so this one must stay below copies.
   */
  protected readonly filmCopies = sampleCopies(this.copies, (action, id) => this[action](id));
  protected readonly lastEvent = signal('');

  protected play(id: string): void {
    this.lastEvent.set(`play ${id}`);
    // Clears the mark on the other copies in the same pass.
    this.change((copy) => ({ ...copy, isActive: copy.id === id }));
  }

  protected pin(id: string): void {
    this.lastEvent.set(`pin ${id}`);
    // Asking again for a pinned copy releases it, and pinning one takes the pin from the others.
    this.change((copy) => ({ ...copy, isPinned: copy.id === id && !copy.isPinned }));
  }

  protected check(id: string): void {
    this.lastEvent.set(`check ${id}`);
    // Succeeds at once for whichever copy is asked, also one whose probe had failed, and adds the
    // file details to it.
    this.change((copy) =>
      copy.id === id ? { ...copy, ...FILE, probe: { status: 'ok', latencyMs: 400 } } : copy,
    );
  }

  /**
   * The callback must return a new entry and not alter the old one. Both lists start with the same
   * objects, so a pin switched in place would be switched twice and end as it began.
   */
  private change(change: (copy: VodSourceEntry) => VodSourceEntry): void {
    for (const copies of [this.copies, this.manyCopies]) copies.update((list) => list.map(change));
  }
}
