import {
  type EnvironmentProviders,
  inject,
  provideEnvironmentInitializer,
  type Provider,
  type Type,
} from '@angular/core';

/** Lets a service live as long as the user is on the pages below a route. */
export function provideRouteSession(session: Type<unknown>): (Provider | EnvironmentProviders)[] {
  return [session, provideEnvironmentInitializer(() => void inject(session))];
}
