import { Component } from '@angular/core';

/** The sources page. */
@Component({ selector: 'app-workspace-sources', template: '' })
export class WorkspaceSourcesComponent {}
