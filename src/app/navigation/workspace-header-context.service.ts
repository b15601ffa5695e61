import { Injectable, signal } from '@angular/core';
import type { WorkspaceCommand } from './view-commands.service';

/** A button in the header that belongs to the current page. It is also a command of the palette. */
export interface HeaderAction {
  id: string;
  icon: string;
  tooltipKey: string;
  ariaLabelKey: string;
  /** Whether that which the button opens is open, in the place of what the header's search filters. */
  active?: () => boolean;
  disabled?: () => boolean;
  /** What the command has of its own; without a label it is called like the button. */
  palette?: Partial<Omit<WorkspaceCommand, 'id' | 'icon' | 'run'>>;
  run: () => void;
}

/** Holds the one button that the current page puts into the header. */
@Injectable({ providedIn: 'root' })
export class WorkspaceHeaderContextService {
  private readonly current = signal<HeaderAction | null>(null);
  readonly action = this.current.asReadonly();

  setAction(action: HeaderAction): void {
    this.current.set(action);
  }

  /** A page that goes gives its id, so that the button of the next page stays. */
  clearAction(id?: string): void {
    this.current.update((action) => (id === undefined || action?.id === id ? null : action));
  }
}
