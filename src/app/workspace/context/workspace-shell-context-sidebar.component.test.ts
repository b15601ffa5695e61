/*
 * Checks when the sidebar's column gives way on live pages, by rendering it for an address, a
 * stored sidebar level and a selected category, and reading the inert attribute.
 */
import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it } from 'vitest';
import { SampleCatalog } from '~/development/side-panel/sample-catalog';
import {
  type LiveSidebarLevel,
  LiveSidebarStateService,
} from '~/navigation/live-panels/live-sidebar-state.service';
import { parseWorkspaceRoute } from '~/navigation/workspace-route';
import { PortalStores } from '~/navigation/portal-stores';
import { XtreamStore } from '~/xtream/store/xtream.store';
import { WorkspaceShellContextSidebarComponent } from './workspace-shell-context-sidebar.component';

// The storage outlives a single case, so it is emptied before the next one starts.
afterEach(() => localStorage.clear());

// 'categories-hidden' takes effect only with a category selected, as the rows with 3 and null
// show. 'collapsed' needs no selection, but does nothing on a page that is not live, such as vod.
it.each<[string, LiveSidebarLevel, number | null, boolean]>([
  ['/workspace/xtreams/x/live', 'expanded', 3, false],
  ['/workspace/xtreams/x/live', 'categories-hidden', 3, true],
  ['/workspace/xtreams/x/live', 'categories-hidden', null, false],
  ['/workspace/stalker/s/itv', 'categories-hidden', null, false],
  ['/workspace/stalker/s/radio', 'collapsed', null, true],
  ['/workspace/stalker/s/vod', 'collapsed', 3, false],
])('at %s, %s, with category %s: makes room: %s', async (url, level, category, isCollapsed) => {
  TestBed.configureTestingModule({
    providers: [provideRouter([]), provideTranslateService(), { provide: XtreamStore, useValue: {} }],
  });
  TestBed.overrideComponent(WorkspaceShellContextSidebarComponent, {
    set: {
      providers: [SampleCatalog, { provide: PortalStores, useFactory: () => inject(SampleCatalog).stores }],
    },
  });
  // Set before the component exists, so that its first rendering already sees this level.
  TestBed.inject(LiveSidebarStateService).setState('portal', level);
  const sidebar = TestBed.createComponent(WorkspaceShellContextSidebarComponent);
  // The override provides the catalog on the component itself, so it has to come from that
  // injector; TestBed.inject would not find this instance.
  sidebar.debugElement.injector.get(SampleCatalog).xtream.setSelectedCategory(category);
  const { context, section, contextPanel } = parseWorkspaceRoute(url);
  // The variant is a required input, so it must be set before the first rendering reads it.
  sidebar.componentRef.setInput('variant', contextPanel);
  sidebar.componentRef.setInput('context', context);
  sidebar.componentRef.setInput('section', section);
  await sidebar.whenStable();
  const column = (sidebar.nativeElement as HTMLElement).querySelector('aside');
  // Nothing opens the drawer here, so inert equals collapsed.
  expect(column?.hasAttribute('inert')).toBe(isCollapsed);
});
