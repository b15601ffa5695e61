/*
 * Lists combinations of known and unknown facts as a table and checks which of four behaviours
 * `lockStateOf` derives from each.
 */
import { expect, it } from 'vitest';
import { lockStateOf } from './lock-state';

const yes = true;
const no = false;
/**
 * Stands for a setting or PIN that could not be read, which must not be treated like `no`: with
 * unreadable settings, a missing PIN switches the lock off, but an unknown one leaves it on.
 */
const unknown = null;

it.each([
  // switched on, PIN, locks known, host filters, unlocked -> what the program does
  [no, yes, yes, yes, no, 'off'],
  [no, unknown, no, no, no, 'off'],
  [no, yes, yes, yes, yes, 'off'],
  [yes, yes, yes, yes, no, 'withholds what is locked'],
  [yes, no, yes, yes, no, 'withholds what is locked'],
  [yes, yes, no, yes, no, 'withholds everything'],
  [yes, yes, yes, no, no, 'withholds everything'],
  [yes, yes, no, no, yes, 'shows everything'],
  // The settings can't be read.
  [unknown, no, yes, yes, no, 'off'],
  [unknown, yes, yes, yes, no, 'withholds what is locked'],
  [unknown, unknown, yes, yes, no, 'withholds what is locked'],
  [unknown, yes, yes, yes, yes, 'shows everything'],
  // Nothing is read yet.
  [unknown, unknown, no, no, no, 'withholds everything'],
])(
  'switched on %s, PIN %s, locks known %s, host filters %s, unlocked %s: %s',
  (isSwitchedOn, hasPin, knowsLocks, hostFilters, isUnlocked, expected) => {
    const state = lockStateOf({ isSwitchedOn, hasPin, knowsLocks, hostFilters, isUnlocked });
    // The whole state follows from the phrase, so being unlocked while the lock is off must still
    // give `unlocked: false`.
    expect(state).toEqual({
      enabled: expected !== 'off',
      unlocked: expected === 'shows everything',
      active: expected.startsWith('withholds'),
      withholdsEverything: expected === 'withholds everything',
    });
  },
);
