import type { NetworkInterfaceInfo } from 'node:os';
import { expect, it } from 'vitest';
import { isLocalAddress, localIpAddresses } from './local-network.ts';

const at = (cidr: string, internal = false, mac = ''): NetworkInterfaceInfo[] => [
  { family: 'IPv4', address: cidr.split('/')[0], cidr, internal, netmask: '', mac },
];
const interfaces = {
  lo: at('127.0.0.1/8', true),
  wlan0: [
    ...at('192.168.1.20/24'),
    {
      family: 'IPv6',
      address: 'fe80::1',
      cidr: 'fe80::1/64',
      internal: false,
      netmask: '',
      mac: '',
      scopeid: 2,
    },
  ] as NetworkInterfaceInfo[],
  docker0: at('172.17.0.1/16'),
  'VMware Network Adapter VMnet8': at('192.168.142.1/24'),
  'Ethernet 3': at('192.168.56.1/24', false, '0a:00:27:00:00:0b'),
  bridge100: at('192.168.64.1/24'),
  campus: at('131.130.7.9/22'),
};

it('names the addresses that a phone can use', () => {
  expect(localIpAddresses(interfaces)).toEqual(['192.168.1.20', '131.130.7.9']);
});

it.each([
  ['192.168.1.33', true],
  ['10.9.8.7', true],
  ['100.101.1.2', true],
  ['131.130.4.200', true],
  ['131.130.8.1', false],
  ['8.8.8.8', false],
  ['172.32.0.1', false],
])('%s is in the local network: %s', (address, isLocal) => {
  expect(isLocalAddress(address, interfaces)).toBe(isLocal);
});
