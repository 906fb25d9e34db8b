/*
 * Exercises the registry of package rows against the live stock tables, then the legacy aliases of
 * the item table. These tables last for the process, so each added row is taken back after its
 * test; otherwise it would leak into the later ones.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { ITEMS } from './items.ts';
import { PACKAGE_ROWS } from './packageRows.ts';

describe('rows of packages', () => {
  const { items } = PACKAGE_ROWS;
  const undo: ((() => void) | undefined)[] = [];
  afterEach(() => {
    // `splice(0)` empties the list while handing over its callbacks, so none runs again after a
    // later test. A second removal does nothing, as the row no longer has an owner.
    for (const takeBack of undo.splice(0)) takeBack?.();
  });

  it('are copies that stay for the next world with the package, until they are removed', () => {
    const row = { kind: 'melee', name: 'Spoon', size: [1, 1] };
    const takeBack = items.add('kitchen', 'spoon', row);
    undo.push(takeBack);
    // Changes a nested array, which a shallow copy would share with the table.
    row.size[0] = 9;
    expect(ITEMS.spoon).toEqual({ kind: 'melee', name: 'Spoon', size: [1, 1] });
    expect(items.add('kitchen', 'spoon', { name: 'Other' })).toBeUndefined();
    expect(items.get('spoon')).toEqual(ITEMS.spoon);
    expect(() => items.add('garden', 'spoon', row)).toThrow(new Error('items "spoon" already exists'));
    takeBack?.();
    expect(items.has('spoon')).toBe(false);
    expect(items.owners.has('spoon')).toBe(false);
  });

  it.each([
    ['items', 'rifle'],
    ['items', 'm4'],
    ['props', 'crate'],
    ['outfits', 'colors'],
  ] as const)('never replace those of the program: %s %s', (table, id) => {
    // Stock rows have no owner, so no package matches. Aliases such as `m4` aren't enumerable but
    // still count as own keys.
    expect(() => PACKAGE_ROWS[table].add('mine', id, {})).toThrow(
      new Error(`${table} "${id}" already exists`),
    );
  });

  it('may be called anything', () => {
    for (const id of ['constructor', '__proto__', 'toString']) {
      expect(items.get(id)).toBeUndefined();
      undo.push(items.add('mine', id, { name: id }));
      expect(ITEMS[id]).toEqual({ name: id });
      expect(items.list()).toContain(id);
    }
  });
});

describe('the item catalogue', () => {
  it('resolves legacy ids to current rows without listing them', () => {
    expect(ITEMS.ak).toBe(ITEMS.rifle);
    expect(ITEMS.akExtMag).toBe(ITEMS.extendedMag);
    expect(PACKAGE_ROWS.items.get('fal')).toEqual(ITEMS.rifle);
    const listed = Object.keys(ITEMS);
    // A row left behind by the tests above would change this count.
    expect(listed).toHaveLength(80);
    expect(listed.at(-1)).toBe('rifle');
    for (const alias of ['fal', 'ak', 'm4', 'akExtMag']) expect(listed).not.toContain(alias);
  });
});
