/*
 * Turns a source and the account data of its portal into the figures, panels and state that the
 * account dialog shows. It asks for nothing itself: the time and the translator are handed in, so
 * the same input gives the same days and tones. The expiry date is worked out first, because the
 * state, the first figure and the warning tones depend on it. Missing account data leaves out rows
 * and figures, while the address and MAC address of the source are still shown.
 */
import type { PlaylistMeta } from '~common/playlists/playlist';
import { firstText } from '~common/text/loose-values';
import { formatMoment } from '~/core/locale/formats';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import type { AccountFact, AccountFigure, AccountPanel } from '~/portal/account/account-dialog.component';
import type { StalkerAccountInfo } from './stalker-account-record';

const TEXTS = 'STALKER.ACCOUNT_INFO';
const DAY_MS = 86_400_000;
const SOON_DAYS = 7;

/** What is known of an account, ready to be shown. */
export interface AccountFacts {
  /** Undefined where the portal has a status of its own. */
  state?: 'active' | 'inactive' | 'expired';
  figures: readonly AccountFigure[];
  panels: readonly AccountPanel[];
}

export function sourceNameOf({ title, portalUrl }: PlaylistMeta): string {
  // An empty text counts as missing too, so the name is never blank.
  return firstText(title, portalUrl) || '-';
}

export function accountFacts(
  playlist: PlaylistMeta,
  account: StalkerAccountInfo | null,
  { now, translate }: { now: number; translate: (key: string) => string },
): AccountFacts {
  // Without an account each of these is undefined, and the rest runs on without a case of its own.
  const { login, tariffPlanName: tariff, status, phone, expireDate } = account ?? {};
  // From seconds to the milliseconds that now is in. A 0 counts as no date.
  const expiry = expireDate ? expireDate * 1000 : undefined;
  const date = expiry === undefined ? '' : formatMoment(expiry, 'date');
  // Rounds up, so a day that has begun counts: 36 hours left give 2. An account that ends right
  // now gives 0 and has already expired.
  const daysLeft = expiry === undefined ? undefined : Math.ceil((expiry - now) / DAY_MS);
  const hasExpired = expiry !== undefined && expiry <= now;
  const named = status === 1 ? 'active' : status === 0 ? 'inactive' : undefined;
  // Portals go on calling an account active that has ended.
  const state = hasExpired ? 'expired' : named;
  // Days below zero are under the limit as well, so an expired account gets the warning through
  // the same test.
  const expiryTone = daysLeft !== undefined && daysLeft <= SOON_DAYS ? 'warning' : undefined;
  const key = (name: string): string => `${TEXTS}.${name}`;
  const macAddress = firstText(playlist.macAddress) || '-';

  const figures: AccountFigure[] = [];
  if (daysLeft !== undefined) {
    figures.push({
      icon: 'timer',
      labelKey: key(hasExpired ? 'EXPIRED' : 'DAYS_LEFT'),
      value: hasExpired ? date : String(daysLeft),
      tone: expiryTone,
    });
  }
  if (tariff) figures.push({ icon: 'loyalty', labelKey: key('TARIFF_PLAN'), value: tariff });
  // Prefers the address that the portal reported; the portal panel further down shows the one
  // stored with the source.
  figures.push({ icon: 'router', labelKey: key('MAC_ADDRESS'), value: account?.mac ?? macAddress });

  // Unknown values are empty texts here and are filtered out below, so the tone of a status
  // without a text is not seen.
  const facts: AccountFact[] = [
    {
      labelKey: key('STATUS'),
      value: state ? translate(key(state.toUpperCase())) : '',
      tone: state === 'active' ? 'good' : 'warning',
    },
    { labelKey: key('LOGIN'), value: login ?? '', isCode: true },
    { labelKey: key('TARIFF_PLAN'), value: tariff ?? '' },
    { labelKey: key('EXPIRES'), value: date, tone: expiryTone },
    { labelKey: key('PHONE'), value: phone ?? '', isCode: true },
  ];
  return {
    state,
    figures,
    panels: [
      {
        headingKey: key('ACCOUNT'),
        title: login ?? sourceNameOf(playlist),
        facts: facts.filter(({ value }) => value !== ''),
        emptyKey: key('NO_ACCOUNT_DATA_DESCRIPTION'),
      },
      {
        headingKey: key('PORTAL_INFO'),
        title: translate(key(isFullStalkerPortal(playlist) ? 'PORTAL_TYPE_FULL' : 'PORTAL_TYPE_LEGACY')),
        facts: [
          { labelKey: key('PORTAL_URL'), value: firstText(playlist.portalUrl) || '-', isCode: true },
          { labelKey: key('MAC_ADDRESS'), value: macAddress, isCode: true },
        ],
      },
    ],
  };
}
