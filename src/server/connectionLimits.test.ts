import { EventEmitter } from 'node:events';
import type { Socket } from 'node:net';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { addressOf, ConnectionLimits } from './connectionLimits.ts';

let now = 0;
const players = new Set<string>();

beforeEach(() => {
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
});

function listen(perAddress: number) {
  const limits = new ConnectionLimits({ perAddress, playing: () => players });
  return (address: string) => {
    const socket = Object.assign(new EventEmitter(), {
      remoteAddress: address,
      destroyed: false,
      destroy() {
        socket.destroyed = true;
        socket.emit('close');
        return socket;
      },
    });
    limits.accept(socket as unknown as Socket);
    return socket;
  };
}

test('connections that never ask for anything make room for new players, and close nobody who plays', () => {
  const connect = listen(32);
  players.add('10.0.1.0');
  const inUse = Array.from({ length: 32 }, () => connect('10.0.1.0'));
  const idle = Array.from({ length: 2000 }, (_, n) => connect(`10.0.0.${n % 60}`));
  const newcomers = Array.from({ length: 20 }, (_, n) => connect(`10.0.2.${n}`));
  const left = (sockets: typeof idle) => sockets.filter(({ destroyed }) => !destroyed).length;
  expect({ inUse: left(inUse), newcomers: left(newcomers), idle: left(idle) }).toEqual({
    inUse: 32,
    newcomers: 20,
    idle: 1024 - 32 - 20,
  });
});

test('an address that keeps reconnecting must wait, and others need not', () => {
  const connect = listen(8);
  const reconnect = (address: string): boolean => {
    const socket = connect(address);
    const isAccepted = !socket.destroyed;
    socket.destroy();
    return isAccepted;
  };
  const accepted = (address: string) => Array.from({ length: 100 }, () => reconnect(address)).filter(Boolean);
  expect(accepted('10.0.0.1')).toHaveLength(16);
  expect(reconnect('10.0.0.2')).toBe(true);
  now += 10_001;
  expect(reconnect('10.0.0.1')).toBe(true);
});

test.each([
  ['::ffff:203.0.113.5', '203.0.113.5'],
  ['203.0.113.5', '203.0.113.5'],
  ['2001:db8:1:2:fe37:27f1:9d3d:4468', '2001:db8:1:2::/64'],
  ['2001:db8:1:2::5', '2001:db8:1:2::/64'],
  ['2001:db8::5', '2001:db8:0:0::/64'],
  ['2001:db8:9::5', '2001:db8:9::5'],
  ['fe80::5%eth0', 'fe80::5%eth0'],
  ['::1', '::1'],
])('bans and limits of %s are for %s', (remoteAddress, expected) => {
  expect(addressOf({ remoteAddress, localAddress: '2001:db8:9::1' })).toBe(expected);
});
