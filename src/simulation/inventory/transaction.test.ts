/*
 * Checks that a refused operation leaves no trace and that a successful one raises each changed
 * inventory's version once, however deeply transactions are nested. The second group tries moves
 * and swaps on top of this, comparing the exact refusal texts. Most cases record the layout or
 * version first, act, and then compare, while identity checks make sure that rollback restores the
 * same objects instead of copies.
 */
import { describe, expect, it } from 'vitest';
import { makeItem } from './item.ts';
import { moveOrSwap } from './moveOrSwap.ts';
import { dressed, laid, layoutOf, supplies } from './testing/dressed.ts';
import { inventoryTransaction, refuse } from './transaction.ts';

describe('a transaction', () => {
  it('rolls back without notifying listeners', () => {
    const gun = makeItem('smg');
    const inventory = dressed('daypack', 'ammo9', 'ammo556', gun);
    const ground = [makeItem('hoodie')];
    // An item inside a loose item: rollback has to reach the contents of listed items, not just
    // the list.
    laid(ground[0]?.grids?.[0], 'redDot');
    // The ground needs a deep clone because the operation changes those very objects; layoutOf
    // already returns fresh arrays.
    const before = [layoutOf(inventory), structuredClone(ground)];
    // Counting beforehand gives the inventory a chance to remember the number, so a count left
    // stale by the rollback would show up at the end.
    inventory.count('ammo9');
    let heard = 0;
    inventory.listen(() => heard++);
    // The repeated inventory and the undefined entries must be tolerated.
    const result = inventoryTransaction([inventory, inventory, undefined], [ground, undefined], () => {
      // Each step damages something that is saved separately: inserts, a stack, a weapon slot, a
      // nested grid, the loose list and the gun's own properties.
      inventory.insert(gun, 'magazine', makeItem('smgExtMag'), null);
      inventory.take('ammo9', 1);
      inventory.remove(gun);
      ground[0]?.grids?.[0]?.items.splice(0);
      ground.pop();
      Object.assign(gun, { scratched: true });
      expect(inventory.count('ammo9')).toBe(0);
      return refuse('Not today');
    });
    expect(result).toEqual({ ok: false, reason: 'Not today' });
    expect([layoutOf(inventory), ground]).toEqual(before);
    expect(inventory.weapons.primary1).toBe(gun);
    // Inserting the magazine may replace the gun's definition, so the original must be back. The
    // added property has to be deleted, not just overwritten.
    expect([gun.def.name, gun.baseDef, 'scratched' in gun]).toEqual(['SMG', undefined, false]);
    expect([inventory.count('ammo9'), heard]).toEqual([1, 0]);
  });

  it('notifies each changed inventory once, also within another transaction', () => {
    const [giver, taker, witness] = [dressed('daypack', 'cap', 'beanie'), dressed(), dressed('cap')];
    const before = [giver, taker, witness].map(({ version }) => version);
    const give = () => ({ ok: taker.moveTo(giver.slots.head!, { slot: 'head' }, giver) });
    const result = inventoryTransaction([giver, taker, witness], [], () => {
      // Marks the giver as changed before the inner transaction changes it again; both together
      // may raise its version only once.
      giver.changed();
      const inner = inventoryTransaction([taker, giver], [], give);
      // A successful removal makes `ok` false, so this inner transaction rolls back. It must undo
      // only its own step and leave the cap that the previous one gave to the taker.
      const drop = () => ({ ok: !taker.remove(taker.slots.head!) });
      expect(inventoryTransaction([taker], [], drop)).toEqual({ ok: false });
      // The committed inner transaction has not raised the version yet, since the outer one is
      // still running.
      expect(taker.version).toBe(before[1]);
      return inner;
    });
    expect(result).toEqual({ ok: true });
    expect(taker.slots.head?.id).toBe('cap');
    // The witness took part but was never changed, so its version stays the same.
    const rises = [giver, taker, witness].map(({ version }, index) => version - (before[index] ?? 0));
    expect(rises).toEqual([1, 1, 0]);
  });

  // An empty message and a thrown value that isn't an Error both fall back to the general text.
  it.each([
    [new Error('Too heavy'), 'Too heavy'],
    [new Error(), 'Inventory operation failed'],
    [undefined, 'Inventory operation failed'],
  ])('turns a failure into a refusal: %o', (failure, reason) => {
    const fail = () => {
      throw failure;
    };
    expect(inventoryTransaction([dressed()], [], fail)).toEqual({ ok: false, reason });
  });
});

describe('moving or swapping', () => {
  it('exchanges two things, within a grid and between slots', () => {
    const inventory = dressed('daypack', 'rifle', 'smg');
    const [grid] = inventory.grids();
    const small = laid(grid, 'cap', 2, 0);
    const large = laid(grid, 'hoodie', 0, 0);
    // The cap vacates (2, 0), where the hoodie fits.
    expect(moveOrSwap(small, inventory, inventory, { grid: grid!, x: 0, y: 1 })).toEqual({
      ok: true,
      result: 'Swap',
    });
    expect(grid?.entryOf(large)).toMatchObject({ x: 2, y: 0 });
    // Read before the swap, so both names keep meaning the guns by their original slots.
    const { primary1, primary2 } = inventory.weapons;
    expect(moveOrSwap(primary1!, inventory, inventory, { weapon: 'primary2' })).toEqual({
      ok: true,
      result: 'Swap',
    });
    expect(inventory.weapons).toMatchObject({ primary1: primary2, primary2: primary1 });
    // The first gun now sits in the second slot, so the same request has nothing left to do.
    expect(moveOrSwap(primary1!, inventory, inventory, { weapon: 'primary2' })).toEqual({
      ok: true,
      result: 'Already there',
    });
  });

  it('gives a refusal reason for each kind of obstruction', () => {
    const inventory = dressed('daypack');
    const [grid] = inventory.grids();
    // Two full stacks side by side. At x 0 the cap covers both, at x 1 only the second, and at x 3
    // neither. At x 1 a swap fails because the cap comes from no inventory, which leaves the stack
    // nowhere to go.
    const rounds = laid(grid, 'ammo9', 0, 0, { count: 60 });
    laid(grid, 'ammo9', 1, 0, { count: 60 });
    const cap = makeItem('cap');
    const to = (x: number, y = 0) => ({ grid: grid!, x, y });
    const reasons = [
      moveOrSwap(cap, undefined, inventory, to(0)),
      moveOrSwap(cap, undefined, inventory, to(1)),
      moveOrSwap(cap, undefined, inventory, to(3)),
      moveOrSwap(cap, undefined, inventory, { slot: 'shoes' }),
      moveOrSwap(rounds, inventory, inventory, to(1)),
    ].map((result) => !result.ok && result.reason);
    expect(reasons).toEqual([
      'That placement overlaps several items',
      'No valid return location for the other item',
      'Item does not fit that destination',
      'Item does not fit that destination',
      'That stack is full',
    ]);
  });

  it('leaves both alone when the other one has no room where the first came from', () => {
    const inventory = dressed('jeans', 'daypack');
    // The jeans' pockets come before the daypack's grid. The hoodie fits the bag but not the
    // pocket that the rounds would vacate.
    const [pocket, , bag] = inventory.grids();
    const rounds = laid(pocket, 'ammo9');
    laid(bag, 'hoodie');
    const before = layoutOf(inventory);
    // The transaction passes the refusal on unchanged after undoing whatever the attempt had
    // moved.
    const result = inventoryTransaction([inventory], [], () =>
      moveOrSwap(rounds, inventory, inventory, { grid: bag!, x: 0, y: 0 }),
    );
    expect(result).toEqual({ ok: false, reason: 'The other item has no room at the source' });
    expect(layoutOf(inventory)).toEqual(before);
    expect(supplies(inventory)).toEqual(['ammo9 1', 'hoodie 1']);
  });
});
