import {
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
  inputBinding,
  type OnInit,
  output,
  outputBinding,
  signal,
  ViewContainerRef,
} from '@angular/core';
import { clampWidth, readPanelWidth, savePanelWidth } from './panel-width';
import { ResizeHandleComponent } from './resize-handle.component';

/**
 * Lets the user set the width of a side panel at its far edge, by pointer or arrow keys, and remembers it. A panel
 * that collapses hides the handle with `--resize-handle: none`.
 */
@Directive({
  selector: '[appResizable]',
  host: {
    class: 'resizable-element',
    '[class.is-resizing]': 'isResizing()',
    '[style.width.px]': 'currentWidth()',
  },
})
export class ResizableDirective implements OnInit {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly views = inject(ViewContainerRef);

  readonly minWidth = input(200);
  readonly maxWidth = input(600);
  /** Where the width is remembered; without a key it is shared with other side panels. */
  readonly storageKey = input('');
  readonly defaultWidth = input(400);

  readonly resizeStart = output();
  /** The width at each step of a drag. */
  readonly widthChange = output<number>();
  readonly resizeEnd = output<number>();

  protected readonly currentWidth = signal(0);
  protected readonly isResizing = signal(false);
  private startWidth = 0;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.isResizing() && this.save());
  }

  ngOnInit(): void {
    const stored = readPanelWidth(this.storageKey(), this.bounds());
    this.currentWidth.set(stored ?? this.defaultWidth());
    this.addHandle();
  }

  private addHandle(): void {
    const handle = this.views.createComponent(ResizeHandleComponent, {
      bindings: [
        inputBinding('width', this.currentWidth),
        inputBinding('minWidth', this.minWidth),
        inputBinding('maxWidth', this.maxWidth),
        outputBinding('dragStart', () => this.start()),
        outputBinding<number>('dragMove', (distance) => this.resizeBy(distance)),
        outputBinding('dragEnd', () => this.end()),
      ],
    });
    this.host.append(handle.location.nativeElement);
  }

  private start(): void {
    this.isResizing.set(true);
    this.startWidth = Math.round(this.host.getBoundingClientRect().width);
    this.resizeStart.emit();
  }

  private resizeBy(distance: number): void {
    this.currentWidth.set(clampWidth(Math.round(this.startWidth + distance), this.bounds()));
    this.widthChange.emit(this.currentWidth());
  }

  private end(): void {
    this.isResizing.set(false);
    this.save();
    this.resizeEnd.emit(this.currentWidth());
  }

  private save(): void {
    savePanelWidth(this.storageKey(), this.currentWidth());
  }

  private bounds(): { min: number; max: number } {
    return { min: this.minWidth(), max: this.maxWidth() };
  }
}
