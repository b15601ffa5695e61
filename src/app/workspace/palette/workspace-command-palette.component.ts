/*
 * Narrows a list of commands by the typed text and closes the dialog with the id of the chosen
 * one. The text feeds the groups, the groups are flattened into one list, and the selection is an
 * index into that list. Arrow keys move the index, while Enter closes with the command at it. The
 * command isn't run here: the opener receives its id and has to do that.
 */
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  type ElementRef,
  inject,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { isApplePlatform } from '../shortcuts/shortcut-keys';
import type { PaletteCommand } from './palette-command';
import { buildPaletteGroups, nextSelectableIndex, type PaletteContent } from './palette-groups';

export interface PaletteDialogData extends PaletteContent {
  /** The text to begin with. */
  query?: string;
}

/**
 * The text goes along because running a command takes it as an argument. After Escape there is no
 * result at all.
 */
export interface PaletteDialogResult {
  commandId: string;
  query: string;
}

/** A search field over a list of commands. It closes with the one that was chosen. */
@Component({
  selector: 'app-workspace-command-palette',
  templateUrl: './workspace-command-palette.component.html',
  styleUrl: './workspace-command-palette.component.scss',
  imports: [MatIcon, TranslatePipe],
})
export class WorkspaceCommandPaletteComponent {
  /**
   * Has to stay above the fields that read it, since initializers run from top to bottom.
   */
  private readonly data = inject<PaletteDialogData>(MAT_DIALOG_DATA);
  private readonly dialog = inject<MatDialogRef<unknown, PaletteDialogResult>>(MatDialogRef);
  private readonly input = viewChild.required<ElementRef<HTMLInputElement>>('input');
  private readonly results = viewChild<ElementRef<HTMLElement>>('results');

  protected readonly isApple = isApplePlatform();
  protected readonly query = signal(this.data.query ?? '');
  private readonly paletteGroups = computed(() => buildPaletteGroups(this.data, this.query()));
  /**
   * One flat list lets the arrow keys step from one group into the next.
   */
  private readonly commands = computed(() => this.paletteGroups().flatMap(({ items }) => items));
  /** A place in the list of all groups; -1 for none. When another command comes there, it goes to the first. */
  protected readonly selectedIndex = linkedSignal<PaletteCommand[], number>({
    source: this.commands,
    // Keeps the index only while the very same object stands there. If 2 is selected and a new
    // text brings another command to 2, the search for a selectable one starts over from before
    // the first. The same happens on the first run, when there is no previous value.
    computation: (commands, previous) => {
      const index = previous?.value ?? -1;
      const isSame = index >= 0 && commands[index] === previous?.source[index];
      return isSame ? index : nextSelectableIndex(commands, -1, 1);
    },
  });
  /**
   * Rows are numbered by their place in the flat list, not in their group, so the numbers can be
   * compared with selectedIndex. After a group of three, the next group begins at 3.
   */
  protected readonly groups = computed(() =>
    this.paletteGroups().map(({ group, items }) => ({
      titleKey: `WORKSPACE.COMMAND_PALETTE.GROUP_${group.toUpperCase()}`,
      rows: items.map((command) => ({ command, index: this.commands().indexOf(command) })),
    })),
  );

  /**
   * Both hooks wait for the rendered page: the field doesn't exist yet while the constructor runs.
   */
  constructor() {
    // The text is that of the header; typing replaces it.
    afterNextRender(() => {
      this.input().nativeElement.focus();
      this.input().nativeElement.select();
    });
    afterRenderEffect({
      read: () => {
        // Reading the index here makes the effect run again after each move.
        const selected = this.results()?.nativeElement.querySelector(`#command-${this.selectedIndex()}`);
        // With nearest, a row that is already in view doesn't make the list jump.
        selected?.scrollIntoView?.({ block: 'nearest' });
      },
    });
  }

  protected onKey(event: KeyboardEvent): void {
    switch (event.key) {
      case 'ArrowDown':
        this.move(1);
        break;
      case 'ArrowUp':
        this.move(-1);
        break;
      case 'Enter':
        // Without a selection the index is -1 and this passes undefined, so Enter leaves the
        // dialog open.
        this.choose(this.commands()[this.selectedIndex()]);
        break;
      case 'Escape':
        this.dialog.close();
        break;
      default:
        // Leaves before preventDefault, so that other keys still type into the field and move its
        // cursor.
        return;
    }
    event.preventDefault();
    event.stopPropagation();
  }

  protected choose(command: PaletteCommand | undefined): void {
    if (command) this.dialog.close({ commandId: command.id, query: this.query().trim() });
  }

  private move(step: 1 | -1): void {
    this.selectedIndex.update((index) => nextSelectableIndex(this.commands(), index, step));
  }
}
