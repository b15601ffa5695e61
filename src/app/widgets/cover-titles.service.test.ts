/*
 * Checks when covers stand without titles, with a faked settings store and a faked `matchMedia`.
 * The service asks for its media query once, in the constructor, so each case stubs the global
 * before `postersOnly` injects the service.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { SettingsStore } from '~/core/settings/settings.store';
import { CoverTitlesService } from './cover-titles.service';

afterEach(() => vi.unstubAllGlobals());

function postersOnly(showCoverTitles: boolean | undefined): () => boolean {
  const settings = { showCoverTitles: signal(showCoverTitles) };
  TestBed.configureTestingModule({ providers: [{ provide: SettingsStore, useValue: settings }] });
  return TestBed.inject(CoverTitlesService).postersOnly;
}

it('hides titles only when the user wants it and a pointer can hover', () => {
  // A real event target lets the test fire `change` by hand, and its `matches` can be written.
  const query = Object.assign(new EventTarget(), { matches: false });
  vi.stubGlobal('matchMedia', () => query);
  const isOn = postersOnly(false);
  expect(isOn()).toBe(false);
  // Must come before the event: the service reads `matches` again only when `change` fires.
  query.matches = true;
  query.dispatchEvent(new Event('change'));
  expect(isOn()).toBe(true);
});

it.each([
  [true, false],
  [undefined, false],
  [false, true],
])('takes a device that tells nothing for one that can hover: titles %s', (titles, expected) => {
  vi.stubGlobal('matchMedia', undefined);
  expect(postersOnly(titles)()).toBe(expected);
});
