/*
 * Checks how the sidebar's level follows from the user's stored choice and, while there is none,
 * from the surface's usual level, which for portals depends on the window's width. Choices are
 * kept in localStorage, so each test ends by emptying it.
 */
import { BreakpointObserver } from '@angular/cdk/layout';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { afterEach, expect, it } from 'vitest';
import { LiveSidebarStateService, readLiveEpgPanelState } from './live-sidebar-state.service';

/**
 * A fresh injector builds the service anew, and it reads the stored choices again as after a
 * reload.
 */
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
  expect(sidebar.stateOf('m3u')()).toBe('collapsed');
  // What it begins with is a matter of the window's width.
  expect(sidebar.stateOf('portal')()).not.toBe('collapsed');
  sidebar.expand('m3u');
  expect(sidebar.stateOf('m3u')()).toBe('expanded');
});

it('where not all fits, the categories make room until the user wants them', () => {
  // The service needs a value at once on subscribing, which a BehaviorSubject gives.
  const tight = new BehaviorSubject({ matches: true });
  TestBed.configureTestingModule({
    providers: [{ provide: BreakpointObserver, useValue: { observe: () => tight } }],
  });
  const sidebar = TestBed.inject(LiveSidebarStateService);
  const level = sidebar.stateOf('portal');
  expect([level(), sidebar.stateOf('m3u')()]).toEqual(['categories-hidden', 'expanded']);
  // Collapsing leaves the remembered choice at null, so the second toggle restores null and the
  // width decides again.
  sidebar.toggle('portal');
  sidebar.toggle('portal');
  expect(level()).toBe('categories-hidden');
  tight.next({ matches: false });
  expect(level()).toBe('expanded');
  tight.next({ matches: true });
  // An explicit choice outranks the width, even in a tight window.
  sidebar.showCategories('portal');
  expect(level()).toBe('expanded');
});

it('an unknown choice counts as none', () => {
  localStorage.setItem('live-sidebar-state:m3u', 'half');
  localStorage.setItem('live-epg-panel-state', 'half');
  expect([openPage().stateOf('m3u')(), readLiveEpgPanelState()]).toEqual(['expanded', null]);
});
