import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { WorkspaceShellRailComponent } from '../rail/workspace-shell-rail.component';
import { WorkspaceRouteStateService } from './workspace-route-state.service';

/** The frame around every page of the workspace. */
@Component({
  selector: 'app-workspace-shell',
  templateUrl: './workspace-shell.component.html',
  styleUrl: './workspace-shell.component.scss',
  providers: [WorkspaceRouteStateService],
  imports: [RouterOutlet, WorkspaceShellRailComponent],
})
export class WorkspaceShellComponent {
  protected readonly runtime = inject(RuntimeService);
  protected readonly routeState = inject(WorkspaceRouteStateService);
}
