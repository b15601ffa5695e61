/** What is known of the lock at a moment. Null: not read yet, or not readable. */
export interface LockFacts {
  /** By the settings. */
  isSwitchedOn: boolean | null;
  hasPin: boolean | null;
  /** Whether it is known what is locked. */
  knowsLocks: boolean;
  /** Whether the host leaves out what is locked. True also where there is no host. */
  hostFilters: boolean;
  /** Whether the PIN was entered. */
  isUnlocked: boolean;
}

export interface LockState {
  enabled: boolean;
  unlocked: boolean;
  /** Locked categories are gone from the program. */
  active: boolean;
  /** Every category counts as locked, because it can't be told which ones are. */
  withholdsEverything: boolean;
}

/** Whatever is not known counts against showing. Without the settings, only a PIN that surely isn't there means "off". */
export function lockStateOf(facts: LockFacts): LockState {
  const enabled = facts.isSwitchedOn ?? facts.hasPin !== false;
  const active = enabled && !facts.isUnlocked;
  return {
    enabled,
    unlocked: enabled && facts.isUnlocked,
    active,
    withholdsEverything: active && !(facts.knowsLocks && facts.hostFilters),
  };
}
