import { BlockList, isIPv6 } from 'node:net';
import { networkInterfaces } from 'node:os';
import type { NetworkInterfaceInfo } from 'node:os';

type Interfaces = NodeJS.Dict<NetworkInterfaceInfo[]>;

/** Private, of this machine, link-local, and shared as virtual networks between homes use it. */
const WITHOUT_INTERNET = new BlockList();
for (const [address, prefix] of [
  ['10.0.0.0', 8],
  ['127.0.0.0', 8],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['169.254.0.0', 16],
  ['100.64.0.0', 10],
] as const) {
  WITHOUT_INTERNET.addSubnet(address, prefix);
}

/** They lead to containers and virtual machines only. VirtualBox gives its own any name and always such a number. */
const INWARD =
  /^(docker|veth|virbr|vboxnet|VirtualBox|vmnet|VMware|vEthernet|vmenet|bridge\d{3}$|br-[0-9a-f]{12}$)/;

/** The IPv4 addresses under which other devices reach this machine. */
export function localIpAddresses(interfaces: Interfaces = networkInterfaces()): string[] {
  return Object.entries(interfaces)
    .filter(([name]) => !INWARD.test(name))
    .flatMap(([, addresses = []]) => addresses)
    .filter(({ family, internal, mac }) => family === 'IPv4' && !internal && !mac.startsWith('0a:00:27'))
    .map(({ address }) => address);
}

/** Whether an IPv4 address is a neighbour's and not somewhere in the internet. */
export function isLocalAddress(address: string, interfaces?: Interfaces): boolean {
  if (WITHOUT_INTERNET.check(address)) return true;
  // Some networks, such as those of universities, give public addresses to all their devices.
  const own = new BlockList();
  for (const { family, cidr } of Object.values(interfaces ?? networkInterfaces()).flatMap(
    (all = []) => all,
  )) {
    const [network, prefix] = cidr?.split('/') ?? [];
    if (family === 'IPv4' && network) own.addSubnet(network, Number(prefix));
  }
  return own.check(address);
}

/**
 * Those that a request for others must not reach beside the private ones: this machine under its public addresses, and
 * its neighbours of IPv6, which have public ones too, behind the same firewall.
 */
export function ownNetworks(interfaces: Interfaces = networkInterfaces()): string[] {
  return Object.values(interfaces)
    .flatMap((addresses = []) => addresses)
    .map(({ address, family, internal }) => {
      if (family === 'IPv4') return `${address}/32`;
      return `${address}/${internal ? 128 : 64}`;
    });
}

/** By which a visitor is known: whoever has an IPv6 address has all of its network, more than can be counted. */
export function networkOf(address: string): string {
  if (!isIPv6(address) || address.includes('.')) return address;
  const zeros = '0:'.repeat(9 - address.split(':').length);
  return address.replace('::', `:${zeros}`).split(':', 4).join(':');
}
