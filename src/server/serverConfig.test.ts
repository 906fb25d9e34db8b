import { expect, test } from 'vitest';
import { normalizeServerConfig, SERVER_DEFAULTS } from './serverConfig.ts';

const points = {
  id: 'points',
  label: 'Points',
  type: 'number',
  path: 'points',
  default: 200,
  min: 1,
  max: 500,
} as const;
const sharing = {
  id: 'sharing',
  label: 'Sharing',
  type: 'boolean',
  path: 'sharing',
  default: false,
} as const;
const installed = {
  maps: { city: {}, island: {} },
  modes: {
    war: { label: 'War', multiplayer: true, aliases: ['conquest'], sessionFields: [points] },
    solo: { label: 'Solo' },
    build: { label: 'Build', multiplayer: true, sessionFields: [sharing] },
  },
};
const normalize = (input: unknown) => normalizeServerConfig(input, installed);

test.each<[object, object, ...string[]]>([
  [{ _note: 1, port: '28000', mode: 'conquest' }, { port: 28000 }],
  [{ Port: 1 }, {}, 'Unknown setting "Port" ignored'],
  [{ maxPlayers: 100 }, { maxPlayers: 64 }, '"maxPlayers" set to 64 (allowed 1-64)'],
  [{ maxPlayers: 16.5 }, { maxPlayers: 17 }, '"maxPlayers" set to 17 (allowed 1-64)'],
  [{ tickRate: 'fast', port: null }, {}, '"port" must be a number', '"tickRate" must be a number'],
  [
    { tickRate: 30, snapshotRate: 40 },
    { tickRate: 30, snapshotRate: 30 },
    `"snapshotRate" can't exceed "tickRate"`,
  ],
  [{ name: ' \u0007 ', motd: 'm'.repeat(300), owner: 7 }, { motd: 'm'.repeat(240) }, '"owner" must be text'],
  [
    { password: 1234, adminPassword: 99 },
    { password: '1234', adminPassword: '99' },
  ],
  [{ adminPassword: 2024.1 }, {}, '"adminPassword" must be text'],
  [{ masterServer: 'http://example.com' }, {}, '"masterServer" must be an https URL'],
  [{ banner: 'javascript:1' }, {}, '"banner" must be an http(s) image URL'],
  [
    { public: 'yes', voiceEnabled: 1, compression: true },
    { voiceEnabled: false, compression: true },
  ],
  [
    { communication: { textDefault: 'proximity', other: 1 } },
    { communication: { textDefault: 'proximity' } },
  ],
  [{ communication: [] }, {}, '"communication" must be an object'],
  [
    { settings: { points: 50, lives: 3 } },
    { settings: { points: 50 } },
    'War has no setting "lives"; it has: points',
  ],
  [{ settings: { points: 900 } }, { settings: { points: 500 } }, `War's "points" set to 500`],
  [{ settings: { points: '50' } }, { settings: { points: 50 } }],
  [
    { mode: 'build', settings: { sharing: 'true' } },
    { mode: 'build', settings: { sharing: false } },
    `Build's "sharing" set to false: it takes true or false, without quotes`,
  ],
  [{ systems: ['b', 'a', 'b'] }, { systems: ['b', 'a'] }],
  [{ systems: 'a', settings: 1 }, {}, '"settings" must be an object', '"systems" must be a list of names'],
])('%j', (input, changes, ...warnings) => {
  expect(normalize(input)).toEqual({
    config: { ...SERVER_DEFAULTS, settings: { points: 200 }, ...changes },
    warnings,
  });
});

test.each([
  [[], 'The server settings must be a JSON object'],
  [{ map: 'constructor' }, 'Unknown map "constructor". Maps: city, island'],
  [{ mode: 'tag' }, 'Unknown mode "tag". Modes: war, solo, build'],
  [{ mode: 'solo' }, "Solo can't run on a server yet (it isn't a multiplayer mode)"],
])('%j stops the server', (input, sentence) => {
  expect(() => normalize(input)).toThrow(sentence);
});
