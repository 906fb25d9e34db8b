import { beforeEach, expect, it } from 'vitest';
import { PackageManager } from '#game/packages/packageManager.ts';
import { ServiceRound } from '../testing/serviceRound.ts';
import type { CatalogKind, CatalogServices } from './catalog.ts';

let round: ServiceRound;
let packages: PackageManager;
let catalog: CatalogServices;

beforeEach(() => {
  round = new ServiceRound();
  packages = new PackageManager(round.world);
  round.world.packages = packages;
  packages.roles.add('town', 'town.cook', {
    label: 'Cook',
    body: 'human',
    abilities: { cook: { range: 3 } },
  });
  ({ catalog } = round.again());
});

it('lists what is installed, of every kind', () => {
  const kinds = catalog.kinds();
  kinds.pop();
  expect(catalog.kinds().length).toBe(kinds.length + 1);
  for (const kind of catalog.kinds()) {
    const rows = catalog.list(kind);
    expect(rows.length > 0, kind).toBe(!['weaponModels', 'assets'].includes(kind));
    for (const { id, label } of rows) {
      expect([catalog.has(kind, id), typeof label]).toEqual([true, 'string']);
      expect(catalog.get(kind, id)).toBeTypeOf('object');
    }
  }
  const guns = catalog.list('items', { kind: 'gun' });
  expect(guns).toContainEqual({ id: 'glock', label: expect.any(String), kind: 'gun' });
  expect(new Set(guns.map(({ kind }) => kind))).toEqual(new Set(['gun']));
  expect(catalog.list('roles')).toEqual([{ id: 'town.cook', label: 'Cook' }]);
  // Packages installed later are found too.
  packages.bodies.define('town.giant', {});
  expect(catalog.list('bodies').map(({ id }) => id)).toEqual(['human', 'town.giant']);
});

it('returns copies', () => {
  const gun = catalog.get('items', 'glock') as { name: string };
  gun.name = 'Mine';
  expect((catalog.get('items', 'glock') as typeof gun).name).not.toBe('Mine');
  const cook = catalog.get('roles', 'town.cook') as {
    abilities: { cook: { range: number } };
    chain: string[];
  };
  cook.abilities.cook.range = 9;
  cook.chain.push('me');
  expect(catalog.get('roles', 'town.cook')).toMatchObject({
    id: 'town.cook',
    label: 'Cook',
    body: 'human',
    chain: ['town.cook'],
    loadout: [],
    abilities: { cook: { range: 3 } },
  });
});

it('rejects unknown kinds, and works only during its round', () => {
  const { world } = round;
  expect(() => catalog.list('constructor' as CatalogKind)).toThrow(
    'Unknown catalog "constructor". Choose: items, props, outfits, vehicles, models, weaponModels, assets, roles, bodies, inputs, movement, cameras, vehicleControllers',
  );
  expect(() => catalog.get('items', 'constructor')).toThrow(
    "Unknown items id: constructor. Use game.catalog.list('items') to discover installed IDs.",
  );
  expect(catalog.has('props', 'toString')).toBe(false);
  world.reset();
  for (const ask of [() => catalog.kinds(), () => catalog.has('items', 'glock')]) {
    expect(ask).toThrow('Mode API belongs to an inactive round');
  }
});
