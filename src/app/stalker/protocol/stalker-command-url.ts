import { readFlag } from '~common/portals/fields';

/** Whether an item's command has to go through the portal; absent where the portal doesn't say. */
export interface StalkerLinkFlags {
  use_http_tmp_link?: unknown;
  use_load_balancing?: unknown;
}

export function hasStalkerLinkFlags(item: StalkerLinkFlags | null | undefined): item is StalkerLinkFlags {
  return item?.use_http_tmp_link != null || item?.use_load_balancing != null;
}

/** The address in an item's command, when the portal says that it lasts and others can reach it. */
export function directStalkerStreamUrl(
  item: StalkerLinkFlags | null | undefined,
  cmd: string,
): string | undefined {
  if (!hasStalkerLinkFlags(item) || readFlag(item.use_http_tmp_link) || readFlag(item.use_load_balancing)) {
    return undefined;
  }
  const address = addressIn(cmd);
  if (!/^https?:\/\/[^/?#]/i.test(address) || !URL.canParse(address)) return undefined;
  return isLoopbackHost(new URL(address).hostname) ? undefined : address;
}

/** Addresses that only the portal's own machine can reach. */
export function isLoopbackHost(host: string): boolean {
  const name = host
    .toLowerCase()
    .replace(/^\[(.*)\]$/, '$1')
    .replace(/\.$/, '');
  return (
    /^(?:localhost(?:\.localdomain)?|.*\.localhost|::1?)$/.test(name) ||
    /^(?:::ffff:)?(?:0\.0\.0\.0|127(?:\.\d{1,3}){3})$/.test(name) ||
    /^::ffff:(?:7f[\da-f]{2}:[\da-f]{1,4}|0{1,4}:0{1,4})$/.test(name)
  );
}

/** The address that a portal means by its command; empty when it gave none. */
export function resolveStalkerCmdUrl(portalUrl: string, requestedCmd: string, returnedCmd: string): string {
  const address = addressIn(returnedCmd);
  if (!URL.canParse(portalUrl)) return address;
  if (!/^[/?]/.test(address)) return completeAddress(address, new URL(portalUrl), requestedCmd);

  const { origin, pathname } = new URL(portalUrl);
  const base = origin + basePathOf(pathname);
  if (address.startsWith('/')) return base + address;
  const requested = addressIn(requestedCmd);
  return isAbsolute(requested) ? requested + address : base + requested + address;
}

/** Some portals name their own machine as `localhost`, or leave the number of the channel to the box. */
function completeAddress(address: string, portal: URL, requestedCmd: string): string {
  const url = /^https?:/i.test(address) ? URL.parse(address) : null;
  if (!url) return address;
  const [, id] = /(?:\/ch\/|[?&]stream=)(\d+)/.exec(requestedCmd) ?? [];
  const filled = id ? address.replace(/([?&]stream=)(?=&|$)/, `$1${id}`) : address;
  const isOwnMachine = isLoopbackHost(url.hostname) && !(url.port && isLoopbackHost(portal.hostname));
  return isOwnMachine
    ? filled.replace(/^(https?:\/\/)[^/?#]+/i, `${portal.protocol}//${portal.host}`)
    : filled;
}

/** Commands begin with the name of a player: "ffmpeg http://…". */
function addressIn(cmd: string): string {
  const text = cmd.trim();
  const [, rest] = /^\S+ (.*)$/s.exec(text) ?? [];
  const address = rest?.trim() ?? '';
  return isAbsolute(address) || /^[/?]/.test(address) ? address : text;
}

/** Some channels come by rtmp, rtsp or udp. */
function isAbsolute(address: string): boolean {
  return /^[a-z][a-z\d+.-]*:\/\//i.test(address);
}

/** Where the portal's own paths begin. */
function basePathOf(path: string): string {
  const [, folder] = /^(.*?)(?:\/server\/load|\/[^/]+)\.php$/i.exec(path) ?? [];
  return folder ?? /^.*?\/(?:stalker_portal|c|portal)(?=\/|$)/.exec(path)?.[0] ?? '';
}
