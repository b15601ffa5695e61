/*
 * Opens real addresses through the router harness and checks what a page reads from the route
 * tree. The page builds its signals once, from its own injected route, and the same instance is
 * read again after later navigations. So the test covers values taken from outer routes, converted
 * values and updates.
 */
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter, RouterOutlet } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { expect, it } from 'vitest';
import { isWorkspaceLayoutRoute, routeParamSignal, routeQueryParamSignal } from './route-signals';

@Component({ template: '<router-outlet />', imports: [RouterOutlet] })
class Frame {}

@Component({ template: '' })
class Page {
  private readonly route = inject(ActivatedRoute);
  readonly isInWorkspace = isWorkspaceLayoutRoute(this.route);
  readonly id = routeParamSignal(this.route, 'id');
  /**
   * Null passes through unconverted, because `Number(null)` would be 0 and look like a category.
   */
  readonly category = routeParamSignal(this.route, 'category', (value) => value && Number(value));
  readonly search = routeQueryParamSignal(this.route, 'q', (value) => value?.trim() ?? '');
}

it('a page reads its own parameters and those of the routes around it, and follows them', async () => {
  const children = [{ path: 'live/:category', component: Page }];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'workspace/:id', component: Frame, data: { layout: 'workspace' }, children },
        { path: 'alone', component: Page },
      ]),
    ],
  });
  const harness = await RouterTestingHarness.create('/workspace/7/live/12?q=%20news');
  // Looks the page up anew each time, since `/alone` belongs to another route and creates another
  // instance.
  const read = (): unknown[] => {
    const page = harness.fixture.debugElement.query(
      ({ componentInstance }) => componentInstance instanceof Page,
    ).componentInstance as Page;
    return [page.isInWorkspace, page.id(), page.category(), page.search()];
  };
  expect(read()).toEqual([true, '7', 12, 'news']);
  // Only parameters change, so the router keeps the page, and its signals must move from 12 to 13
  // by themselves.
  await harness.navigateByUrl('/workspace/8/live/13');
  expect(read()).toEqual([true, '8', 13, '']);
  await harness.navigateByUrl('/alone');
  expect(read()).toEqual([false, '', null, '']);
});
