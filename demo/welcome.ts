/*
 * Builds two plain texts from a server address: the logins to begin with, and the further cases
 * for trying odd providers. Both functions return a string and print nothing themselves. The
 * habits and failures come from the imported tables, so a new entry there shows up in the text
 * without a change here.
 */
import { FAILURES } from './failures.ts';
import { METADATA_KEY } from './metadata.ts';
import { HABITS } from './xtream/habits.ts';
import { LOGIN, USUAL_MACS, macWithHabit } from './stalker/boxes.ts';
import { HABITS as PORTAL_HABITS } from './stalker/habits.ts';
import type { Habit } from './stalker/habits.ts';

/** What to type into Tivox. */
export function welcomeText(address: string): string {
  return `Tivox demo provider

  M3U list            ${address}/playlist.m3u
  Xtream server       ${address}
    user, password    ${LOGIN.username}, ${LOGIN.password}
  Stalker portal      ${address}/c/
    MAC address       ${USUAL_MACS[0]}
  Guide (XMLTV)       ${address}/guide.xml

More to try           ${address}/
`;
}

/** For those who look how Tivox gets on with odd providers. */
export function moreToTry(address: string): string {
  // The order of `USUAL_MACS` counts: the first is skipped because `welcomeText` shows it, the
  // second is listed with a login, and the rest are named as refused or expired.
  const [, boxWithLogin, ...refusedBoxes] = USUAL_MACS;
  // Further lines are indented by 22 characters, the width of the label column: 4 spaces, a label
  // of 16 characters and 2 spaces.
  const habits = Object.entries(HABITS)
    .map(([name, text]) => `${name.padEnd(16)}  ${text}`)
    .join(`\n${' '.repeat(22)}`);
  const portalHabits = Object.entries(PORTAL_HABITS)
    .map(([name, text]) => `${macWithHabit(name as Habit)}  ${name.padEnd(16)}  ${text}`)
    .join(`\n${' '.repeat(22)}`);
  return `
  List of any size    ${address}/playlist.m3u?channels=100000
  List by hand        ${address}/untidy.m3u
  Xtream users        trial, forever, expired, disabled, banned (password demo)
    with odd servers  ${habits}
  Full portal         ${address}/stalker_portal/c/
    wants a login     ${boxWithLogin} (${LOGIN.username}, ${LOGIN.password})
    refused, expired  ${refusedBoxes.join(', ')}
    odd portals       ${portalHabits}
  Film metadata       ${address}/tmdb/3 (key ${METADATA_KEY})

Any address fails on demand: add ?fail= and one of
  ${FAILURES.join(', ')}
or tell ${address}/control (see demo/control.ts).
`;
}
