/*
 * Gives a form with an Xtream account its connection test: signals to show, and a test() that
 * fills them. A test takes a ticket from a request tracker, and reset() takes another, so a change
 * of the form or the end of the component outdates the running test and its answer is dropped. The
 * message is not stored but computed from the signals for a running test, a missing login and the
 * last result.
 */
import { computed, DestroyRef, inject, type Signal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormControl } from '@angular/forms';
import type { Observable } from 'rxjs';
import { createLatestRequestTracker } from '~/core/async/request-order';
import {
  type XtreamConnectionTestResult,
  XtreamConnectionTestService,
} from './xtream-connection-test.service';

const TEXTS = 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST';

/** A form with an Xtream account among its fields. */
export interface XtreamAccountForm {
  readonly controls: Record<'serverUrl' | 'username' | 'password', FormControl<string>> &
    Partial<Record<'userAgent', FormControl<string>>>;
  readonly valueChanges: Observable<unknown>;
  readonly invalid: boolean;
}

export interface XtreamConnectionTest {
  readonly testing: Signal<boolean>;
  /** Until the form changes. */
  readonly result: Signal<XtreamConnectionTestResult | null>;
  /** What to show below the form; empty when there is nothing to say. */
  readonly messageKey: Signal<string>;
  /**
   * Values for the placeholders of the message; both are undefined when there was no failure.
   */
  readonly messageParams: Signal<{ status?: number; host?: string }>;
  /** May write the address over plain http into the form. */
  test(allowHttpFallback?: boolean): Promise<void>;
}

/** The connection test of a form. To be called while the component with the form is created. */
export function createXtreamConnectionTest(form: XtreamAccountForm): XtreamConnectionTest {
  const service = inject(XtreamConnectionTestService);
  const destroyRef = inject(DestroyRef);
  const tests = createLatestRequestTracker();
  const testing = signal(false);
  const result = signal<XtreamConnectionTestResult | null>(null);
  const isLoginMissing = signal(false);

  function reset(): void {
    // This ticket is used by nobody. Taking it outdates the earlier ones, without which a late
    // answer would fill the signals that are cleared here.
    tests.start();
    testing.set(false);
    result.set(null);
    isLoginMissing.set(false);
  }
  form.valueChanges.pipe(takeUntilDestroyed(destroyRef)).subscribe(reset);
  destroyRef.onDestroy(reset);

  return {
    testing: testing.asReadonly(),
    result: result.asReadonly(),
    messageKey: computed(() => {
      // The first match wins: a running test hides all else, and three kinds of failure have texts
      // from outside TEXTS.
      if (testing()) return `${TEXTS}.TESTING`;
      if (isLoginMissing()) return `${TEXTS}.CREDENTIALS_REQUIRED`;
      const outcome = result();
      if (outcome?.failure?.kind === 'protection') return 'HOME.STALKER_PORTAL.PROTECTED';
      if (outcome?.failure?.kind === 'page') return 'PORTALS.ERROR_VIEW.PORTAL_MOVED.DESCRIPTION';
      if (outcome?.failure?.kind === 'private') return 'HOST.NOT_ALLOWED';
      return outcome ? `${TEXTS}.${messageOf(outcome)}` : '';
    }),
    messageParams: computed(() => {
      const { status, host } = result()?.failure ?? {};
      return { status, host };
    }),

    async test(allowHttpFallback = false): Promise<void> {
      if (testing()) return;
      const { serverUrl, username, password, userAgent } = form.controls;
      // Comes before the check of the whole form, which would end the call without a message.
      if (!username.value.trim() || !password.value.trim()) {
        reset();
        isLoginMissing.set(true);
        return;
      }
      if (form.invalid) return;
      reset();
      testing.set(true);
      // Has to come after reset(), which takes a ticket itself and would outdate this one at once.
      const ticket = tests.start();
      const isCurrent = (): boolean => tests.isLatest(ticket);
      const account = {
        serverUrl: serverUrl.value,
        username: username.value,
        password: password.value,
        userAgent: userAgent?.value,
      };
      // The service rejects when the address can't be a server. That becomes an unavailable
      // result, so that testing is switched off below.
      const outcome = await service
        .test(account, isCurrent, allowHttpFallback)
        .catch((): XtreamConnectionTestResult => ({
          status: 'unavailable',
          serverUrl: account.serverUrl,
          usedHttpFallback: false,
        }));
      // There is nothing to tidy up here, since the reset() that outdated the ticket has cleared
      // the signals already.
      if (!isCurrent()) return;
      if (outcome.usedHttpFallback) {
        // Without an event, valueChanges stays silent and this write does not count as a change by
        // the user, which would call reset().
        serverUrl.setValue(outcome.serverUrl, { emitEvent: false });
        // setValue() leaves a control pristine, so an owner that looks at dirty would not see the
        // new address as something to save.
        serverUrl.markAsDirty();
      }
      result.set(outcome);
      testing.set(false);
    },
  };
}

function messageOf({ usedHttpFallback, failure, status }: XtreamConnectionTestResult): string {
  if (usedHttpFallback) return 'HTTP_CONNECTED';
  // So do servers that answer a wrong login by its status.
  if (failure?.status === 401 || failure?.status === 403) return 'INACTIVE';
  // A failure of kind tls gives TLS_ERROR; without a failure, the status expired gives EXPIRED.
  return failure ? `${failure.kind.toUpperCase()}_ERROR` : status.toUpperCase();
}
