import type { Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ActivatedRoute } from '@angular/router';
import { combineLatest, map } from 'rxjs';

/** Whether the page stands inside the workspace's frame, which has a header and a search field of its own. */
export function isWorkspaceLayoutRoute(route: ActivatedRoute): boolean {
  return route.pathFromRoot.some(({ snapshot }) => snapshot.data['layout'] === 'workspace');
}

/**
 * A parameter of the route, or of one around it when the route has none of that name. The function gets null when no
 * route has it; without a function that is an empty text.
 */
export function routeParamSignal(route: ActivatedRoute, name: string): Signal<string>;
export function routeParamSignal<T>(
  route: ActivatedRoute,
  name: string,
  read: (value: string | null) => T,
): Signal<T>;
export function routeParamSignal(
  route: ActivatedRoute,
  name: string,
  read: (value: string | null) => unknown = (value) => value ?? '',
): Signal<unknown> {
  const value = combineLatest(route.pathFromRoot.map(({ paramMap }) => paramMap)).pipe(
    map((params) => params.findLast((all) => all.get(name))?.get(name) ?? null),
  );
  return toSignal(value.pipe(map(read)), { requireSync: true });
}

/** As `routeParamSignal`, for a parameter of the address's query. */
export function routeQueryParamSignal(route: ActivatedRoute, name: string): Signal<string>;
export function routeQueryParamSignal<T>(
  route: ActivatedRoute,
  name: string,
  read: (value: string | null) => T,
): Signal<T>;
export function routeQueryParamSignal(
  route: ActivatedRoute,
  name: string,
  read: (value: string | null) => unknown = (value) => value ?? '',
): Signal<unknown> {
  return toSignal(route.queryParamMap.pipe(map((params) => read(params.get(name)))), { requireSync: true });
}
