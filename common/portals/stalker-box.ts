/** The set-top box that the program presents itself as. */
export const MAG250_USER_AGENT =
  'Mozilla/5.0 (QtEmbedded; U; Linux; C) AppleWebKit/533.3 (KHTML, like Gecko) MAG250';

/** What the box tells of itself at login, in the order in which it does. */
export const MAG250_VERSION_INFO = {
  ver:
    'ImageDescription: 0.2.18-r14-pub-250; ImageDate: Fri Jan 15 15:20:44 EET 2016; PORTAL version: 5.6.0; ' +
    'API Version: JS API version: 328; STB API version: 134; Player Engine version: 0x566',
  stb_type: 'MAG250',
  hw_version: '1.7-BD-00',
  image_version: '218',
  client_type: 'STB',
  num_banks: '2',
  video_out: 'hdmi',
  hd: '1',
} as const;

/** For portals and servers that let only known players in. */
export const VLC_USER_AGENT = 'VLC/3.0.18 LibVLC/3.0.18';

/** Stands in records of boxes without a serial number. */
const PLACEHOLDER_SERIAL = '7C2E90F13A5B8';
const COOKIE_LENGTH = 32;
const COOKIE_SUFFIX = '4d1f7a90c36be82507e';

/** What identifies a box besides its MAC address. */
export interface StalkerDeviceIdentity {
  serialNumber?: string;
  deviceId1?: string;
  deviceId2?: string;
  signature1?: string;
  signature2?: string;
}

type Text = string | null | undefined;

function stalkerSerialOrUndefined(serial: Text): string | undefined {
  const text = serial?.trim();
  return text && text.toUpperCase() !== PLACEHOLDER_SERIAL ? text : undefined;
}

/** Only the values that are given, trimmed. */
export function normalizeStalkerIdentity(
  identity: Partial<Record<keyof StalkerDeviceIdentity, Text>>,
): StalkerDeviceIdentity {
  const { serialNumber, deviceId1, deviceId2, signature1, signature2 } = identity;
  return withoutBlanks({
    serialNumber: stalkerSerialOrUndefined(serialNumber),
    deviceId1,
    deviceId2,
    signature1,
    signature2,
  });
}

/** The cookie `__cfduid` of a box: always the same for one serial number. */
export function buildStalkerCookieValue(serial: string): string {
  const digits = serial.toLowerCase().replace(/[^\da-f]/g, '');
  return (digits + COOKIE_SUFFIX).slice(0, COOKIE_LENGTH).padEnd(COOKIE_LENGTH, '0');
}

/** A box at its portal, as headers show it. */
export interface StalkerBox {
  portalUrl: Text;
  macAddress: string;
  serialNumber?: Text;
  userAgent?: Text;
  /** The session's token. */
  token?: Text;
}

/** In which portals tell a box the time where they write it as text. */
export const STALKER_BOX_TIME_ZONE = 'Europe/Berlin';

/** The headers of every request to a portal, and to streams on the portal's own host. */
export function buildStalkerBoxHeaders(box: StalkerBox): Record<string, string> {
  const serial = stalkerSerialOrUndefined(box.serialNumber);
  const token = box.token?.trim();
  const origin = originOf(box.portalUrl);
  const cookies = [
    `mac=${box.macAddress.trim()}`,
    'stb_lang=en_US@rg=dezzzz',
    `timezone=${STALKER_BOX_TIME_ZONE}`,
    ...(serial ? [`__cfduid=${buildStalkerCookieValue(serial)}`] : []),
  ];
  return withoutBlanks({
    Cookie: cookies.join('; '),
    'User-Agent': box.userAgent?.trim() || MAG250_USER_AGENT,
    'X-User-Agent': MAG250_USER_AGENT,
    SN: serial,
    Authorization: token && `Bearer ${token}`,
    Origin: origin,
    Referer: origin,
  });
}

function originOf(address: Text): string | undefined {
  try {
    const { origin } = new URL(address ?? '');
    // "portal.tv:80" parses too, as an address without a host.
    return origin === 'null' ? undefined : origin;
  } catch {
    return undefined;
  }
}

function withoutBlanks(texts: Record<string, Text>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(texts)
      .map(([name, text]) => [name, text?.trim() ?? ''])
      .filter(([, text]) => text !== ''),
  );
}
