import { describe, expect, it } from 'vitest';
import { PasswordLogin } from '#core/passwordLogin.ts';
import { registerCoreCommands } from './commands/coreCommands.ts';
import { ConsoleRegistry, type ConsoleResult } from './consoleRegistry.ts';
import { RemoteConsole } from './remoteConsole.ts';

const participant = { id: 1, name: 'Ann', alive: true };
const world = {
  modeId: 'war',
  map: { def: { id: 'town' } },
  replication: { round: 1 },
  participants: [participant],
};

function connect(password: string) {
  const registry = new ConsoleRegistry();
  registerCoreCommands(registry);
  const clock = { now: 0 };
  const now = () => clock.now;
  const login = new PasswordLogin(password, now);
  const console = (address: string) => {
    const host = { bans: () => [] };
    const remote = new RemoteConsole({ registry, login, address, participant, version: '1', host, now });
    return (line: string, action = 'execute'): ConsoleResult => {
      clock.now += 1000;
      return remote.handleRequest({ action, line }, world);
    };
  };
  return { console, clock };
}

describe('the console of a connected player', () => {
  it("gives an administrator's rights for the password", () => {
    const send = connect('sesame').console('here');
    expect(send('bans').lines).toEqual(['Requires admin permission']);
    expect(send('auth ""').ok).toBe(false);
    expect(send('auth sesam').lines).toEqual(['Wrong password']);
    expect(send('auth sesame').ok).toBe(true);
    expect(send('bans').lines).toEqual(['No bans']);
    expect(send('pause').lines).toEqual(['Requires developer permission in local play']);
    expect(send('', 'list').commands?.find(({ id }) => id === 'bans')?.allowed).toBe(true);
    expect(send('logout').ok).toBe(true);
    expect(send('bans').ok).toBe(false);
  });

  it('disables login when no password is set', () => {
    const send = connect('').console('here');
    for (const line of ['auth ""', 'auth x']) {
      expect(send(line)).toEqual({ ok: false, lines: ['Administrator login is off on this server'] });
    }
  });

  it('locks out a brute-forcing address for a minute, across connections', () => {
    const { console, clock } = connect('sesame');
    for (let guess = 0; guess < 5; guess++) {
      expect(console('there')(`auth ${guess}`).lines).toEqual(['Wrong password']);
    }
    const again = console('there');
    expect(again('auth sesame').lines).toEqual(['Too many attempts. Try again in a minute.']);
    expect(console('elsewhere')('auth sesame').ok).toBe(true);
    clock.now += 60_000;
    expect(again('auth sesame').ok).toBe(true);
  });

  it('rate-limits requests with a token bucket', () => {
    const { console, clock } = connect('');
    const send = console('here');
    const flood = Array.from({ length: 20 }, () => {
      clock.now -= 1000;
      return send('version').ok;
    });
    expect(flood.filter(Boolean)).toHaveLength(16);
    expect(send('version').ok).toBe(true);
  });
});
