import { expect, test } from 'vitest';
import { joinAddresses } from './joinAddresses.ts';

const address = (name: string, address: string) => ({
  name,
  address,
  family: address.includes(':') ? 'IPv6' : 'IPv4',
  internal: name === 'lo',
});
const loopback = [address('lo', '127.0.0.1'), address('lo', '::1')];
const home = [
  ...loopback,
  address('Wi-Fi', '192.168.1.20'),
  address('Wi-Fi', 'fe80::1'),
  address('Wi-Fi', 'fd00::1'),
  address('Wi-Fi', '2001:db8::1'),
];

test.each([
  ['0.0.0.0', home, ['192.168.1.20:27500']],
  ['::', home, ['192.168.1.20:27500 (Wi-Fi)', '[2001:db8::1]:27500 (Wi-Fi)']],
  ['::', loopback, ['127.0.0.1:27500']],
  ['2001:db8::1', home, ['[2001:db8::1]:27500']],
])('a server on %s names the addresses by which others can join', (host, machine, expected) => {
  expect(joinAddresses(host, 27500, machine)).toEqual(expected);
});
