import { expect, it, test } from 'vitest';
import {
  PACKAGE_ISSUES,
  readInstalledPackages,
  reportPackageFailure,
} from '#content/packages/installedPackages.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { resolveModeId } from '#game/world/rounds/resolveModeId.ts';
import { availableModes } from './availableModes.ts';
import { GameMode } from './gameMode.ts';
import { loadModes, MODES } from './modeCatalogue.ts';

const manifest = (id: string, fields: object = {}) => ({
  id,
  type: 'mode',
  version: '1.0.0',
  entry: 'index.js',
  directory: 'gamemodes',
  folder: id,
  requires: [],
  ...fields,
});
/** Installs modes, given as id → the entry's export and the manifest's fields. */
async function install(modes: Record<string, [exported: unknown, fields?: object]>): Promise<void> {
  await readInstalledPackages(
    {
      catalog: async () => Object.entries(modes).map(([id, [, fields]]) => manifest(id, fields)),
      module: async (address) => ({ default: modes[address.split('/')[1] ?? '']?.[0] }),
    },
    () => {},
  );
  await loadModes();
}

it('shows a mode as its manifest says, in load order', async () => {
  class Duel extends GameMode {
    static override label = 'hidden';
    static override about = 'x'.repeat(250);
  }
  await install({
    duel: [Duel, { apiVersion: 1, label: 'Duel', author: 'Ann' }],
    plain: [class extends GameMode {}, { order: 1 }],
  });
  expect(PACKAGE_ISSUES).toEqual([]);
  expect(Object.entries(MODES).map(([id, mode]) => [id, mode?.label])).toEqual([
    ['plain', 'Game mode'],
    ['duel', 'Duel'],
  ]);
  expect([Duel.about.length, Duel.packageMetadata?.author, Duel.packageManifest?.id]).toEqual([
    200,
    'Ann',
    'duel',
  ]);
  expect(GameMode.label).toBe('Game mode');
});

test.each([
  ['nothing', undefined],
  ['the base class', GameMode],
  ['a function', () => {}],
  ['a class of its own', class {}],
])('a mode package that exports %s is rejected, with every mode that needs it', async (_name, exported) => {
  await install({
    bad: [exported],
    early: [class extends GameMode {}, { order: 1, requires: ['mode:bad'] }],
    other: [class extends GameMode {}],
  });
  expect(Object.keys(MODES)).toEqual(['other']);
  expect(PACKAGE_ISSUES[0]).toMatch('mode:bad (gamemodes/bad) unavailable: Mode bad must extend GameMode');
});

test.each(['roles', 'provides'])(
  'a mode whose %s cannot be read is rejected, with every mode that needs it',
  async (name) => {
    class Broken extends GameMode {}
    const get = (): never => {
      throw new Error('No table');
    };
    Object.defineProperty(Broken, name, { get });
    class Early extends GameMode {
      static override readonly roles = { early: {} };
    }
    await install({
      broken: [Broken],
      early: [Early, { order: 1, requires: ['mode:broken'] }],
      other: [class extends GameMode {}],
    });
    expect(Object.keys(MODES)).toEqual(['other']);
    expect(PACKAGE_ISSUES[0]).toMatch('mode:broken (gamemodes/broken) unavailable: No table');
    expect(spawnRegistry.get('npc:early')).toBeUndefined();
  },
);

test('a mode is resolved by its id first, then by a unique name', () => {
  const modes = { war: { aliases: ['battle', 'fight'] }, duel: { aliases: ['fight', 'war'] }, odd: {} };
  expect(['war', 'battle', 'nothing', 'constructor'].map((id) => resolveModeId(id, modes))).toEqual([
    'war',
    'war',
    'nothing',
    'constructor',
  ]);
  expect(() => resolveModeId('fight', modes)).toThrow('Ambiguous mode alias: fight');
});

test('a world plays only the modes whose controls and roles it has', async () => {
  const mode = () => [class extends GameMode {}] as [unknown];
  await install({ lost: mode(), steered: mode(), grouped: mode(), fine: mode() });
  const problem = (name: string, message: string) => (of: unknown) => {
    if (of === name || of === MODES[name]) throw new Error(message);
  };
  const issues: string[] = [];
  const available = availableModes(MODES, {
    failed: new Set(['mode.lost']),
    noteFailure(issue, record, reason) {
      issues.push(issue);
      if (record) reportPackageFailure(record, reason);
    },
    controls: { validateMode: problem('steered', 'no such wheel') },
    roles: { preview: problem('grouped', 'no such role') },
  });
  expect(Object.keys(available)).toEqual(['fine']);
  expect(issues).toEqual([
    'Mode grouped is unavailable: no such role',
    'Mode steered is unavailable: no such wheel',
  ]);
  expect(PACKAGE_ISSUES).toEqual([
    'mode:grouped (gamemodes/grouped) unavailable: no such role',
    'mode:steered (gamemodes/steered) unavailable: no such wheel',
  ]);
});
