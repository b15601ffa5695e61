/*
 * Checks which addresses `AddressRules` blocks under three sets of rules: private ones allowed,
 * the user's confirmation, and public ones with a few named hosts. `blocks` builds the list for a
 * URL and tests an address against it, so no connection is made. The URL matters only for the
 * named hosts, the port and the scheme.
 */
import { syncBuiltinESMExports } from 'node:module';
import { isIPv6 } from 'node:net';
import os from 'node:os';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { AddressRules } from './address-rules.ts';

const everything = new AddressRules({ privateAddresses: true, allowedHosts: [] });
/**
 * Confirmation leaves the forbidden list empty, so even link-local addresses pass.
 */
const confirmed = new AddressRules({ privateAddresses: false, allowedHosts: [], confirmed: true });
/**
 * A bare name counts at any port, one with a port only there. Scheme and path are cut off first,
 * so the last entry becomes `[fd00::2]:80`.
 */
const allowedHosts = ['Home.lan', '[FD00::1]', 'box.lan:8000', 'http://[fd00::2]:80/c/'];
const publicOnly = new AddressRules({ privateAddresses: false, allowedHosts });

const blocks = (rules: AddressRules, address: string, url = 'http://provider.test') =>
  rules.blockedFor(new URL(url)).check(address, isIPv6(address) ? 'ipv6' : 'ipv4');

describe('AddressRules', () => {
  it.each([
    ['public', ['8.8.8.8', '172.32.0.1', '2001:4860:4860::8888', '::ffff:8.8.8.8', '64:ff9b::808:808']],
    [
      'private',
      ['127.0.0.1', '10.1.1.1', '172.31.0.1', '192.168.9.9', '::1', 'fd00::1']
        // The same addresses as IPv6 may write them: mapped, translated, tunnelled.
        .concat('::ffff:127.0.0.1', '::ffff:7f00:1', '64:ff9b::a01:101', '2002:c0a8:101::1'),
    ],
    [
      'forbidden',
      ['0.0.0.0', '169.254.169.254', '100.64.0.1', '224.0.0.1', '255.255.255.255', '198.18.0.1']
        .concat('::', '::127.0.0.1', 'fe80::1', 'fec0::1', 'ff02::1', '2001::1', '64:ff9b:1::1')
        .concat('::ffff:169.254.169.254', '64:ff9b::a9fe:a9fe', '2002:a9fe:a9fe::'),
    ],
  ])('knows %s addresses', (kind, addresses) => {
    for (const address of addresses) {
      // Pairing the address with the result makes a failed comparison show which address it was.
      expect([address, blocks(everything, address)]).toEqual([address, kind === 'forbidden']);
      expect([address, blocks(publicOnly, address)]).toEqual([address, kind !== 'public']);
      expect([address, blocks(confirmed, address)]).toEqual([address, false]);
    }
  });

  it('forbids this machine under its public addresses, and its neighbours of IPv6', () => {
    const own = (address: string, family: string) => ({ address, family, internal: false });
    const addresses = [own('5.5.5.5', 'IPv4'), own('2a01:5::5', 'IPv6')] as os.NetworkInterfaceInfo[];
    vi.spyOn(os, 'networkInterfaces').mockReturnValue({ eth0: addresses });
    // Modules that import `networkInterfaces` by name see the spy only after this. The cleanup
    // needs it again, after the mocks are restored.
    syncBuiltinESMExports();
    onTestFinished(() => {
      vi.restoreAllMocks();
      syncBuiltinESMExports();
    });
    const asked = ['5.5.5.5', '::ffff:5.5.5.5', '2002:505:505::1', '2a01:5::5', '2a01:5::6'];
    expect(asked.filter((address) => !blocks(publicOnly, address))).toEqual([]);
    expect(['5.5.5.6', '2a01:5:0:1::5'].filter((address) => blocks(publicOnly, address))).toEqual([]);
    expect(blocks(publicOnly, '5.5.5.5', 'http://home.lan/')).toBe(false);
    expect(blocks(everything, '5.5.5.5')).toBe(false);
  });

  it('opens the private network, and nothing else, to the hosts named', () => {
    expect(blocks(publicOnly, '192.168.1.2', 'http://home.lan.:8080')).toBe(false);
    expect(blocks(publicOnly, 'fd00::1', 'http://[fd00:0::1]/')).toBe(false);
    // A named host skips the private networks only; the forbidden ones remain in its list.
    expect(blocks(publicOnly, '169.254.169.254', 'http://home.lan')).toBe(true);
    expect(blocks(publicOnly, '192.168.1.3', 'http://Box.lan:8000/')).toBe(false);
    expect(blocks(publicOnly, 'fd00::2', 'http://[fd00::2]/')).toBe(false);
    // Without a port the URL means 80, and neither `box.lan` nor `box.lan:80` was named.
    expect(blocks(publicOnly, '192.168.1.3', 'http://box.lan/')).toBe(true);
  });

  // Thrown before any list is built, so allowing private addresses doesn't help.
  it.each([
    'ftp://provider.test/',
    'file:///etc/passwd',
    'http://provider.test:25/',
    'https://provider.test:22/',
  ])('refuses %s', (url) =>
    expect(() => everything.blockedFor(new URL(url))).toThrow(/^(Only http|Requests to)/),
  );
});
