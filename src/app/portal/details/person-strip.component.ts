import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';
import type { TmdbCredit } from '~common/title-metadata';
import { observeElementSize } from '~/core/dom/element-size';
import { ExpandableTextComponent } from '~/widgets/seasons/expandable-text.component';
import { PictureDirective } from '~/widgets/picture.directive';
import type { DiscoverNavigator } from '../discover/discover-navigator';

/**
 * Actors or directors in one line that scrolls sideways, for the facts of a detail page. Without people it shows the
 * provider's text, and nothing without either.
 */
@Component({
  selector: 'app-person-strip',
  templateUrl: './person-strip.component.html',
  styleUrl: './person-strip.component.scss',
  host: { '[class.text]': 'people().length === 0', '[class.empty]': 'people().length === 0 && !text()' },
  imports: [ExpandableTextComponent, MatTooltip, PictureDirective, RouterLink],
})
export class PersonStripComponent {
  /** Already translated. */
  readonly label = input.required<string>();
  readonly credits = input<readonly TmdbCredit[]>();
  readonly text = input<string | null>();
  /** Leads to the people's own pages. */
  readonly discover = input<DiscoverNavigator>();

  protected readonly people = computed(() =>
    (this.credits() ?? []).map((credit) => ({
      name: credit.name,
      picture: credit.profileUrl,
      description: credit.character ? `${credit.name} — ${credit.character}` : credit.name,
      // Without an address it is no link.
      link: this.discover()?.person(credit)?.link,
    })),
  );
  /** Whether there is more than the line has room for. */
  protected readonly isCut = signal(false);
  private readonly track = viewChild.required<ElementRef<HTMLElement>>('track');
  private readonly line = viewChild.required<ElementRef<HTMLElement>>('line');

  constructor() {
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const [track, line] = [this.track().nativeElement, this.line().nativeElement];
      const measure = (): void => this.isCut.set(line.offsetWidth > track.clientWidth + 1);
      for (const element of [track, line]) destroyRef.onDestroy(observeElementSize(element, measure));
    });
  }
}
