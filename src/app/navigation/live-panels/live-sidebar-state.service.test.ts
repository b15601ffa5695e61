import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { LiveSidebarStateService, readLiveEpgPanelState } from './live-sidebar-state.service';

function openPage(): LiveSidebarStateService {
  TestBed.resetTestingModule();
  return TestBed.inject(LiveSidebarStateService);
}

afterEach(() => localStorage.clear());

it('a collapsed sidebar opens to what it showed before', () => {
  const sidebar = openPage();
  const level = sidebar.stateOf('portal');
  sidebar.hideCategories('portal');
  sidebar.toggle('portal');
  expect([level(), sidebar.areCategoriesHiddenFor('portal')()]).toEqual(['collapsed', true]);
  sidebar.toggle('portal');
  expect(level()).toBe('categories-hidden');
  sidebar.showCategories('portal');
  sidebar.collapse('portal');
  sidebar.expand('portal');
  expect(level()).toBe('expanded');
});

it('each kind of live page keeps its own choice', () => {
  openPage().collapse('m3u');
  const sidebar = openPage();
  expect([sidebar.stateOf('m3u')(), sidebar.stateOf('portal')()]).toEqual(['collapsed', 'expanded']);
  sidebar.expand('m3u');
  expect(sidebar.stateOf('m3u')()).toBe('expanded');
});

it('an unknown choice counts as none', () => {
  localStorage.setItem('live-sidebar-state:m3u', 'half');
  localStorage.setItem('live-epg-panel-state', 'half');
  expect([openPage().stateOf('m3u')(), readLiveEpgPanelState()]).toEqual(['expanded', 'expanded']);
});
