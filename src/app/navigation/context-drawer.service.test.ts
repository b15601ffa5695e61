/*
 * Checks what closes the drawer: the end of a navigation, and a window wide enough for the panel.
 * Each test begins with an open drawer in a narrow window.
 */
import { BreakpointObserver } from '@angular/cdk/layout';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { ContextDrawerService } from './context-drawer.service';

@Component({ template: '' })
class Page {}

/**
 * Gives its current value on subscribing, so the service knows the width from the start.
 */
const narrow = new BehaviorSubject({ matches: true });
let drawer: ContextDrawerService;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'page', component: Page },
        { path: 'refused', component: Page, canActivate: [() => false] },
      ]),
      { provide: BreakpointObserver, useValue: { observe: () => narrow } },
    ],
  });
  drawer = TestBed.inject(ContextDrawerService);
  drawer.toggle();
});

it('the drawer closes when another page has come, not when the way there was refused', async () => {
  const router = TestBed.inject(Router);
  // A guard that returns false cancels the navigation, so no `NavigationEnd` comes and the drawer
  // stays.
  await router.navigateByUrl('/refused');
  expect(drawer.isOpen()).toBe(true);
  await router.navigateByUrl('/page');
  expect(drawer.isOpen()).toBe(false);
});

it('the drawer closes in a window that has room for the panel, and stays so', () => {
  narrow.next({ matches: false });
  expect(drawer.isOpen()).toBe(false);
  // Closing is final: a window that gets narrow again must not bring the drawer back.
  narrow.next({ matches: true });
  expect(drawer.isOpen()).toBe(false);
});
