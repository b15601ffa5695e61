import { computed, inject, Injectable, signal } from '@angular/core';
import { type HeaderAction, WorkspaceHeaderContextService } from './workspace-header-context.service';

/** Functions are asked each time the palette opens. */
type Live<T> = T | (() => T);

export interface WorkspaceCommand {
  id: string;
  group: 'view' | 'playlist' | 'global' | 'settings';
  icon: string;
  labelKey: string;
  labelParams?: Live<Record<string, unknown>>;
  descriptionKey?: string;
  descriptionParams?: Live<Record<string, unknown>>;
  /** The lowest comes first in its group. */
  priority?: number;
  /** More words to find the command by. */
  keywords?: Live<string[]>;
  visible?: Live<boolean>;
  enabled?: Live<boolean>;
  /** Gets the text typed into the palette. */
  run: (options: { query: string }) => void;
}

/** The commands that pages and services add to the palette. */
@Injectable({ providedIn: 'root' })
export class ViewCommandsService {
  private readonly header = inject(WorkspaceHeaderContextService);
  private readonly registered = signal<readonly { command: WorkspaceCommand }[]>([]);

  /** The header's action first, then the others as they came. */
  readonly commands = computed<WorkspaceCommand[]>(() => {
    const action = this.header.action();
    const registered = this.registered().map(({ command }) => command);
    return action ? [this.toHeaderCommand(action), ...registered] : registered;
  });

  /** Returns the function that takes this command away again. */
  registerCommand(command: WorkspaceCommand): () => void {
    const registration = { command };
    this.registered.update((all) => [...all, registration]);
    return () => this.registered.update((all) => all.filter((other) => other !== registration));
  }

  toHeaderCommand({ id, icon, tooltipKey, disabled, palette, run }: HeaderAction): WorkspaceCommand {
    const enabled = palette?.enabled;
    return {
      group: 'view',
      labelKey: tooltipKey,
      priority: 0,
      ...palette,
      id,
      icon,
      enabled: disabled
        ? () => !disabled() && ((typeof enabled === 'function' ? enabled() : enabled) ?? true)
        : enabled,
      run: () => run(),
    };
  }
}
