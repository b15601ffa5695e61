/*
 * Feeds the audio player with two stations in turn, the second without name or icon. A switch
 * request raises the index by one, which changes both the station and the address.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { AudioPlayerComponent } from '~/player/radio/audio-player.component';
import { sampleLogo } from './samples';

const STATIONS = [
  { name: 'River Radio', icon: sampleLogo('RIVER') },
  { name: '', icon: '' },
];

/** Plays the address that the page gets as `?src=`. */
@Component({
  selector: 'app-radio-section',
  template: `
    <app-audio-player
      style="display: grid; height: 520px"
      [url]="address + '?' + index()"
      [icon]="station().icon"
      [channelName]="station().name"
      (channelSwitchRequested)="index.set(index() + 1)"
    />
  `,
  imports: [AudioPlayerComponent],
})
export class RadioSection {
  protected readonly address = inject(ActivatedRoute).snapshot.queryParamMap.get('src') ?? '';
  /**
   * Grows without wrapping, and the remainder picks the station: 0, 1 and 2 give River Radio, the
   * nameless one and River Radio again.
   */
  protected readonly index = signal(0);
  protected readonly station = computed(() => STATIONS[this.index() % STATIONS.length]);
}
