const TIME =
  /^\s*(\d{4})-?(\d\d)-?(\d\d)(?:[T ]?(\d\d):?(\d\d)(?::?(\d\d))?)?(?:\.\d+)?\s*(?:(?:GMT|UTC)?([+-])(\d\d?):?(\d\d)?(?!\d)|([A-Z]{3,4})\b)?/;

/** Hours from UTC. Letters that stand for several zones are left out. */
const ZONES: Partial<Record<string, number>> = {
  WEST: 1,
  BST: 1,
  CET: 1,
  MEZ: 1,
  CEST: 2,
  MESZ: 2,
  EET: 2,
  EEST: 3,
  MSK: 3,
  EST: -5,
  EDT: -4,
  CDT: -5,
  MST: -7,
  MDT: -6,
  PST: -8,
  PDT: -7,
};

/** Epoch seconds of a time such as "20260131203000 +0545" or "… CET". Without an offset it is UTC. */
export function readXmltvTime(text = ''): number | undefined {
  const match = TIME.exec(text);
  if (!match) return undefined;
  const [, year, month, day, hour = 0, minute = 0, second = 0, sign, hours = 0, minutes = 0, zone] = match;
  const offset = zone
    ? (ZONES[zone] ?? 0) * 3600
    : (Number(hours) * 60 + Number(minutes)) * (sign === '-' ? -60 : 60);
  const time = Date.UTC(
    Number(year),
    Number(month) - 1,
    Number(day),
    Number(hour),
    Number(minute),
    Number(second),
  );
  return time / 1000 - offset;
}

/** What a viewer can read; nothing for the numbers of other databases. */
export function readEpisodeNumber(text: string, system = 'onscreen'): string | undefined {
  if (system !== 'xmltv_ns') return /^(?:onscreen|common|SxxExx)$/i.test(system) ? text : undefined;
  // Season, episode and part, counted from 0, each perhaps with a total: "1.4/10."
  const [season, episode] = text.split('.').map((number) => /^\s*\d+/.exec(number)?.[0]);
  const parts = [season && `S${Number(season) + 1}`, episode && `E${Number(episode) + 1}`];
  return parts.filter(Boolean).join(' ') || undefined;
}
