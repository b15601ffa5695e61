import { BlockList, isIP, isIPv6 } from 'node:net';
import { normalizeHost } from '../../common/epg/epg-source-reference.ts';
import { PRIVATE_HOST } from '../../common/portals/portal-requests.ts';
import { hostText } from '../../common/text/host-texts.ts';
import { ownNetworks } from './local-network.ts';
import { IP_BLOCKED, RequestFailure, refusedAddress } from './request-failure.ts';

const PRIVATE_NETWORKS = [
  '10.0.0.0/8',
  '127.0.0.0/8',
  '172.16.0.0/12',
  '192.168.0.0/16',
  '::1/128',
  'fc00::/7',
];

/** Link-local, shared, multicast and reserved: no provider is there, but the secrets of a cloud machine may be. */
const FORBIDDEN_NETWORKS = [
  '0.0.0.0/8',
  '100.64.0.0/10',
  '169.254.0.0/16',
  '192.0.0.0/24',
  '192.0.2.0/24',
  '192.88.99.0/24',
  '198.18.0.0/15',
  '198.51.100.0/24',
  '203.0.113.0/24',
  '224.0.0.0/4',
  '240.0.0.0/4',
];

/** Of IPv6 all that is neither private, nor public (2000::/3), nor another way to write an IPv4 address. */
const FORBIDDEN_RANGES_6 = [
  ['::', '::'],
  ['::2', '::fffe:ffff:ffff'],
  ['::1:0:0:0', '64:ff9a:ffff:ffff:ffff:ffff:ffff:ffff'],
  ['64:ff9b::1:0:0', '1fff:ffff:ffff:ffff:ffff:ffff:ffff:ffff'],
  ['2001::', '2001:1ff:ffff:ffff:ffff:ffff:ffff:ffff'],
  ['2001:db8::', '2001:db8:ffff:ffff:ffff:ffff:ffff:ffff'],
  ['3fff::', '3fff:fff:ffff:ffff:ffff:ffff:ffff:ffff'],
  ['4000::', 'fbff:ffff:ffff:ffff:ffff:ffff:ffff:ffff'],
  ['fe00::', 'ffff:ffff:ffff:ffff:ffff:ffff:ffff:ffff'],
];

/** Ports of other services, to which browsers send no HTTP either. */
const FORBIDDEN_PORTS = new Set([
  0, 1, 7, 9, 11, 13, 15, 17, 19, 20, 21, 22, 23, 25, 37, 42, 43, 53, 69, 77, 79, 87, 95, 101, 102, 103, 104,
  109, 110, 111, 113, 115, 117, 119, 123, 135, 137, 139, 143, 161, 179, 389, 427, 465, 512, 513, 514, 515,
  526, 530, 531, 532, 540, 548, 554, 556, 563, 587, 601, 636, 989, 990, 993, 995, 1719, 1720, 1723, 2049,
  3659, 4045, 4190, 5060, 5061, 6000, 6566, 6665, 6666, 6667, 6668, 6669, 6679, 6697, 10080,
]);

export interface AddressOptions {
  privateAddresses: boolean;
  /** Names or addresses of hosts that may be private all the same, at one port where that is named. */
  allowedHosts: string[];
  /** Nothing is refused: the user has confirmed the very address. */
  confirmed?: boolean;
}

/** Which addresses may be asked. Private ones and the own only where they are allowed, or by the hosts named. */
export class AddressRules {
  readonly #allowedHosts: ReadonlySet<string>;
  readonly #privateAddresses: boolean;
  /** What nobody may ask. */
  readonly #forbidden = new BlockList();

  constructor({ privateAddresses, allowedHosts, confirmed }: AddressOptions) {
    // People copy the provider's address.
    const hosts = allowedHosts.map((host) => host.replace(/^https?:\/\/|\/.*$/gi, ''));
    this.#allowedHosts = new Set(hosts.map(plainHost));
    this.#privateAddresses = privateAddresses || confirmed === true;
    if (confirmed) return;
    forbid(this.#forbidden, FORBIDDEN_NETWORKS);
    for (const [first, last] of FORBIDDEN_RANGES_6) this.#forbidden.addRange(first, last, 'ipv6');
  }

  /**
   * The addresses that a connection to `url` must not reach, for the socket to test: a name may lead
   * somewhere else each time it is looked up. Throws for what is refused whatever the name leads to.
   */
  blockedFor(url: URL): BlockList {
    if (url.protocol !== 'http:' && url.protocol !== 'https:') {
      throw new RequestFailure('refused', hostText('Only http and https addresses can be asked'));
    }
    if (FORBIDDEN_PORTS.has(portOf(url))) throw refusedAddress(url.host);
    const names = [plainHost(url.hostname), `${url.hostname.replace(/\.$/, '')}:${portOf(url)}`];
    if (this.#privateAddresses || names.some((name) => this.#allowedHosts.has(name))) return this.#forbidden;
    const blocked = new BlockList();
    blocked.fromJSON(this.#forbidden.toJSON());
    forbidPrivate(blocked);
    return blocked;
  }
}

/** Whether an address, not a name, belongs to this machine or to a network without a way from outside. */
export function isPrivateAddress(address: string): boolean {
  const networks = new BlockList();
  forbidPrivate(networks);
  return networks.check(address, isIPv6(address) ? 'ipv6' : 'ipv4');
}

/** Where the setting for private hosts would have let a request pass, the same failure with the name of it. */
export function nameSetting(failure: RequestFailure): RequestFailure {
  const { code, host } = failure;
  if (code !== IP_BLOCKED || !host) return failure;
  const address = normalizeHost(new URL(`http://${host}`).hostname);
  if (isIP(address) && !isPrivateAddress(address)) return failure;
  const text = hostText('Only with TIVOX_ALLOWED_HOSTS may {{host}} be asked', { host });
  return new RequestFailure('refused', text, { code: PRIVATE_HOST, host });
}

export function portOf(url: URL): number {
  return Number(url.port || (url.protocol === 'https:' ? 443 : 80));
}

/** Without the dot that may end a full name. */
function plainHost(host: string): string {
  return normalizeHost(host).replace(/\.$/, '');
}

/** The own networks may change while the host runs. */
function forbidPrivate(list: BlockList): void {
  forbid(list, [...PRIVATE_NETWORKS, ...ownNetworks()]);
}

/** Those of IPv4 also in the forms in which an IPv6 address carries them. */
function forbid(list: BlockList, networks: string[]): void {
  for (const network of networks) {
    const [address, bits] = network.split('/');
    const prefix = Number(bits);
    if (isIPv6(address)) {
      list.addSubnet(address, prefix, 'ipv6');
      continue;
    }
    const [a, b, c, d] = address.split('.').map((part) => Number(part).toString(16).padStart(2, '0'));
    list.addSubnet(address, prefix, 'ipv4');
    list.addSubnet(`64:ff9b::${address}`, 96 + prefix, 'ipv6');
    list.addSubnet(`2002:${a}${b}:${c}${d}::`, 16 + prefix, 'ipv6');
  }
}
