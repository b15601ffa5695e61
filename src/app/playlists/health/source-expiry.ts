/** What is known of the end of a subscription. */
export interface SourceExpiryFacts {
  expiresAtSeconds: number | null;
  /** The provider says so itself, whatever the date. */
  reportedExpired: boolean;
}

export type SourceExpiryBadgeState = { kind: 'expired' } | { kind: 'expiring'; days: number };

const DAY_SECONDS = 86_400;
/** From how many days before the end a source carries a badge. */
const WARNING_DAYS = 7;

/** Null: nothing to warn of. */
export function sourceExpiryBadgeState(
  facts: SourceExpiryFacts | undefined,
  now: number,
): SourceExpiryBadgeState | null {
  if (!facts) return null;
  const days = daysLeft(facts, now);
  if (facts.reportedExpired || days <= 0) return { kind: 'expired' };
  return days <= WARNING_DAYS ? { kind: 'expiring', days } : null;
}

/** Begun days count; endless without a date. */
function daysLeft({ expiresAtSeconds }: SourceExpiryFacts, now: number): number {
  if (!expiresAtSeconds || expiresAtSeconds <= 0) return Infinity;
  return Math.ceil((expiresAtSeconds - now / 1000) / DAY_SECONDS);
}
