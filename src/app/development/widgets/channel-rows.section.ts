/*
 * Holds the sample data for channel rows in their various forms: a short and a long programme,
 * troublesome logos and several widths. These are fixed, while the order of the sortable rows, the
 * favourite mark and the last event are signals that can change while the page is open.
 */
import { moveItemInArray } from '@angular/cdk/drag-drop';
import { Component, signal } from '@angular/core';
import { RowFocusDirective } from '~/tv/focus/row-focus.directive';
import { ChannelListItemComponent } from '~/widgets/channels/channel-list-item.component';
import { ChannelListSkeletonComponent } from '~/widgets/channels/channel-list-skeleton.component';
import { RowOrderDirective } from '~/widgets/channels/row-order.directive';
import { BROKEN_PICTURE, SAMPLE_NAMES, sampleLogo, samplePicture, sampleProgram } from './samples';
import { WidgetStateComponent } from './widget-state.component';

@Component({
  selector: 'app-channel-rows-section',
  templateUrl: './channel-rows.section.html',
  styleUrl: './section.scss',
  imports: [
    ChannelListItemComponent,
    ChannelListSkeletonComponent,
    RowFocusDirective,
    RowOrderDirective,
    WidgetStateComponent,
  ],
})
export class ChannelRowsSection {
  protected readonly program = sampleProgram('The secret life of rivers');
  protected readonly longProgram = sampleProgram(SAMPLE_NAMES.long);
  protected readonly logo = sampleLogo('RIV');
  protected readonly names = Object.entries(SAMPLE_NAMES);
  protected readonly logos = [
    { label: 'Missing', logo: '' },
    { label: 'Broken', logo: BROKEN_PICTURE },
    { label: 'Huge', logo: samplePicture(3, 9000, 3000) },
  ];
  protected readonly widths = [340, 300, 260, 200];
  protected readonly sortable = signal(['River HD', 'Channel One', 'North Sea HD']);
  protected readonly isFavorite = signal(true);
  protected readonly lastEvent = signal('');

  protected move(from: number, to: number): void {
    // moveItemInArray changes the array it is given, and the signal would not notice the same
    // array being set again, hence the copy. Moving 0 to 2 gives 'Channel One', 'North Sea HD',
    // 'River HD'.
    const names = [...this.sortable()];
    moveItemInArray(names, from, to);
    this.sortable.set(names);
  }
}
