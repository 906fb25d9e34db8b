import { beforeEach, describe, expect, it, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { type ItemInstance, makeItem } from '../item.ts';
import { laid, layoutOf, supplies } from '../testing/dressed.ts';
import { at, type Trader, TradingWorld } from '../testing/tradingWorld.ts';
import type { Participant } from './serviceWorld.ts';

const self = { kind: 'self' };
let world: TradingWorld;
let me: Trader;
let player: Participant;
let asked = 0;

beforeEach(() => {
  world = new TradingWorld();
  me = world.character(0, 0, 'jeans', 'daypack');
  player = world.player(me);
});

const bag = () => me.inv.slots.backpack!;
const pileOf = (...items: ItemInstance[]) => {
  const pile = world.pickups.spawnItems(items, at(1));
  return { pile, target: { kind: 'pickup', id: world.service.pileId(pile) } };
};
const ask = (request: object, operationId = `op-${++asked}`) =>
  world.service.execute(player, { operationId, ...request });
/** The result or refusal reason, without the view. */
const told = (request: object) => {
  const answer = ask(request);
  return answer.ok ? answer.result : answer.reason;
};

describe('access control', () => {
  it('shows what is in reach and in sight, and says why something is not', () => {
    const friend = world.character(1, 0, 'cap').die();
    friend.name = 'Ann';
    const { pile, target } = pileOf(makeItem('duffel'), makeItem('ammo9', { count: 7 }));
    laid(pile.items[0]?.grids?.[0], 'rifle');
    world.pickups.spawnCash(at(0), 5);
    const view = world.service.inspect(player, { target });
    expect(view).toMatchObject({
      ok: true,
      notice: '',
      self: { label: 'You', target: self, version: me.inv.version },
      selected: {
        target,
        label: 'Duffel Bag',
        roots: [{ id: 'duffel', grids: [{ items: [{ item: { id: 'rifle' } }] }] }, {}],
      },
      nearby: [
        {
          target,
          label: 'Duffel Bag',
          items: [
            { id: 'duffel', inspectable: true },
            { count: 7, inspectable: false },
          ],
        },
      ],
    });
    expect(JSON.stringify(view.ok && view.nearby)).not.toContain('rifle');
    expect(structuredClone(view)).toEqual(view);

    const notice = (wanted: unknown, itemUid?: number) => {
      const answer = world.service.inspect(player, { target: wanted, itemUid });
      return answer.ok && (answer.notice || answer.selected?.label);
    };
    const body = { kind: 'body', id: friend.id };
    expect([notice(body), notice(self), notice(undefined)]).toEqual(['Ann', undefined, undefined]);
    expect(notice({ kind: 'body', id: me.id })).toBe('That body or bag is no longer available');
    expect(notice({ ...body, id: String(friend.id) })).toBe('That body or bag is no longer available');
    expect(notice({ ...target, id: String(target.id) })).toBe('That ground item is no longer available');
    expect(notice({ kind: 'constructor' })).toBe('Unknown inventory target');
    expect(notice('self')).toBe('Invalid inventory target');
    expect(notice(target, -1)).toBe('That bag is no longer on the ground');
    friend.pos.x = 2.5;
    expect(notice(body)).toBe('That inventory is out of reach');
    friend.pos.x = Number.NaN;
    expect(notice(body)).toBe('That inventory is out of reach');
    world.wallAtX = 0.5;
    expect(notice(target)).toBe('That inventory is obstructed');
    expect(world.service.inspect(player)).toMatchObject({ selected: null, notice: '', nearby: [] });
  });

  it('opens a loot bag', () => {
    const { inv } = world.character(50, 0, 'cap').die();
    const bagged = {
      id: 'corpse-1-1',
      phase: 'bag',
      lootable: true,
      removed: false,
      position: new V(1, 0, 1),
      inv,
    };
    world.remains.set(bagged.id, bagged as never);
    const target = { kind: 'body', id: bagged.id };
    expect(world.service.inspect(player, { target })).toMatchObject({
      selected: { label: 'Loot bag', target },
    });
    expect(told({ action: 'quick', from: target, itemUid: inv.slots.head?.uid })).toBe('Transfer');
    expect([me.inv.slots.head?.id, inv.slots.head]).toEqual(['cap', undefined]);
  });

  it('asks the mode last, for both sides, and denies access if the hook throws', () => {
    const { pile, target } = pileOf(makeItem('cap'));
    const calls: unknown[] = [];
    const take = { action: 'quick', from: target, itemUid: pile.items[0]?.uid };
    world.mode = {
      canManageInventory(_who, { kind }, operation) {
        calls.push([kind, operation]);
        return kind !== 'self';
      },
    };
    expect(told(take)).toBe('You are not allowed to access this inventory');
    expect(calls).toEqual([
      ['pickup', 'quick'],
      ['self', 'quick'],
    ]);
    // An attachment goes onto the requester's own gun, whatever destination the request names.
    me.inv.addNew('rifle');
    const { pile: sights, target: there } = pileOf(makeItem('redDot'));
    const fit = { action: 'equip', from: there, itemUid: sights.items[0]?.uid, to: { target: there } };
    expect(told(fit)).toBe('You are not allowed to access this inventory');
    world.mode = {
      canInspectInventory() {
        throw new Error('undecided');
      },
    };
    expect(world.service.inspect(player)).toEqual({
      ok: false,
      reason: 'You are not allowed to access this inventory',
    });
    expect(world.problems).toEqual(['The hook "canInspectInventory" failed: undecided']);
  });

  it('requires a participant with a living character', () => {
    expect(world.service.inspect({ character: me })).toMatchObject({
      reason: 'Participant is not in this session',
    });
    me.capabilities.items = false;
    expect(told({ action: 'drop' })).toBe('A living inventory-capable character is required');
    me.capabilities.items = true;
    world.service.inspect(player, { target: pileOf(makeItem('cap')).target });
    me.alive = false;
    world.service.update();
    me.alive = true;
    expect(world.service.inspect(player)).toMatchObject({ selected: null, notice: '' });
  });
});

describe('idempotency', () => {
  it('returns the cached result without repeating the operation', () => {
    const rounds = laid(bag().grids?.[0], 'ammo9', 0, 0, { count: 20 });
    const request = { action: 'split', itemUid: rounds.uid, count: 7 };
    expect(ask(request, 'a')).toMatchObject({ ok: true, result: 'Move' });
    expect(ask(request, 'a')).toMatchObject({
      ok: true,
      result: 'Move',
      view: { self: { version: me.inv.version } },
    });
    expect(supplies(me.inv)).toEqual(['ammo9 7', 'ammo9 13']);
    expect(ask({ ...request, count: 8 }, 'a')).toEqual({
      ok: false,
      reason: 'Operation ID was already used for another request',
    });
    // A refusal by the operation itself is cached too.
    const drop = { action: 'drop', itemUid: rounds.uid };
    const { pickups } = world;
    Object.assign(world, { pickups: undefined });
    expect(ask(drop, 'b')).toMatchObject({ ok: false });
    Object.assign(world, { pickups });
    expect(ask(drop, 'b')).toMatchObject({ ok: false });
    expect(ask(drop, 'c')).toMatchObject({ ok: true, result: 'Drop' });
  });

  it('retries requests that never ran, evicts old ones, and resets on a new life', () => {
    const { pile, target } = pileOf(makeItem('cap'));
    const take = { action: 'quick', from: target, itemUid: pile.items[0]?.uid };
    me.pos.x = -5;
    expect(ask(take, 'a')).toMatchObject({ ok: false, reason: 'That inventory is out of reach' });
    me.pos.x = 0;
    expect(ask(take, 'a')).toMatchObject({ ok: true });
    const undress = { action: 'equip', itemUid: me.inv.slots.head?.uid };
    for (let n = 0; n < 127; n++) ask({ action: 'nothing', itemUid: bag().uid }, `n${n}`);
    expect(ask(undress, 'a')).toMatchObject({ reason: 'Operation ID was already used for another request' });
    ask({ action: 'nothing', itemUid: bag().uid }, 'last');
    expect(ask(undress, 'a')).toMatchObject({ ok: true });
    Object.assign(player, { character: world.character(0, 0, 'cap') });
    expect(ask({ action: 'nothing' }, 'a')).toMatchObject({
      reason: 'That item has moved or is no longer available',
    });
  });

  it.each([undefined, '', 'a b', 'ä', 'x'.repeat(81), 7, ['a']])(
    'wants an id that is one: %o',
    (operationId) => {
      expect(world.service.execute(player, { operationId, action: 'drop' })).toMatchObject({
        reason: 'A valid inventory operation ID is required',
      });
    },
  );

  it('refuses to act on what has changed since', () => {
    const { uid } = bag();
    const expectedVersions = { from: me.inv.version - 1 };
    expect(told({ action: 'drop', itemUid: uid, expectedVersions })).toBe(
      'Inventory changed; please try again',
    );
    expect(told({ action: 'drop', itemUid: uid, expectedVersions: { from: me.inv.version } })).toBe('Drop');
  });
});

describe('operations', () => {
  const into = (x: number, y: number, rest: object = {}) => ({ containerUid: bag().uid, x, y, ...rest });

  it('merges what fits of a split, and leaves the rest where it was', () => {
    const grid = bag().grids![0]!;
    const rounds = laid(grid, 'ammo9', 0, 0, { count: 20 });
    laid(grid, 'ammo9', 1, 0, { count: 57 });
    expect(told({ action: 'split', itemUid: rounds.uid, count: 10, to: into(1, 0) })).toBe('Merge');
    expect(supplies(me.inv)).toEqual(['ammo9 17', 'ammo9 60']);
    for (const count of [0, 17, 1.5, '3', undefined]) {
      expect(told({ action: 'split', itemUid: rounds.uid, count })).toBe(
        'Choose a smaller positive stack amount',
      );
    }
  });

  it('swaps with the ground, and takes away what is empty', () => {
    me.inv.add(makeItem('cap'));
    const { pile, target } = pileOf(makeItem('beanie'), makeItem('glock'));
    const [beanie, glock] = pile.items;
    expect(told({ action: 'equip', from: target, itemUid: beanie?.uid })).toBe(
      'Swap — current item goes to ground',
    );
    expect([pile.def.name, pile.items.map(({ id }) => id)]).toEqual(['Glock', ['glock', 'cap']]);
    expect(told({ action: 'move', from: target, itemUid: glock?.uid, to: { weapon: 'sidearm' } })).toBe(
      'Move',
    );
    expect(told({ action: 'move', from: target, itemUid: pile.items[0]?.uid, to: into(0, 0) })).toBe('Move');
    expect([pile.taken, world.pickups.list]).toEqual([true, []]);
  });

  it('equips a second gun beside the first, and swaps a third', () => {
    me.inv.addNew('rifle');
    const { pile, target } = pileOf(makeItem('smg'), makeItem('dmr'));
    for (const { uid } of [...pile.items]) ask({ action: 'equip', from: target, itemUid: uid });
    expect([me.inv.weapons.primary1?.id, me.inv.weapons.primary2?.id]).toEqual(['dmr', 'smg']);
  });

  it('keeps a dropped bag for another two minutes after each addition', () => {
    const pile = world.pickups.drop(me, [makeItem('duffel')]);
    const target = { kind: 'pickup', id: world.service.pileId(pile) };
    const [duffel] = pile.items;
    const cap = laid(duffel?.grids?.[0], 'cap', 0, 0);
    const inner = laid(duffel?.grids?.[0], 'chestRig', 2, 0);
    const rounds = laid(bag().grids?.[0], 'ammo9', 0, 0, { count: 20 });
    const beanie = laid(bag().grids?.[0], 'beanie', 2, 0);
    const within = (bagUid?: number, x?: number) => ({ target, containerUid: bagUid, x, y: 0 });
    const lifeAfter = (request: object): [string, number] => {
      pile.life = 20;
      return [told(request), pile.life];
    };
    const split = { action: 'split', itemUid: rounds.uid, count: 5 };
    const fromBag = { action: 'move', from: target, itemUid: cap.uid };
    expect([
      lifeAfter({ ...split, to: within(inner.uid) }),
      lifeAfter({ ...split, to: within(inner.uid, 0) }),
      lifeAfter({ ...fromBag, to: within(duffel?.uid, 1) }),
      lifeAfter({ ...fromBag, to: { containerUid: bag().uid, x: 2, y: 0 } }),
      lifeAfter({ action: 'quick', from: target, itemUid: beanie.uid }),
      lifeAfter({ action: 'quick', itemUid: cap.uid, to: { target } }),
    ]).toEqual([
      ['Move', 120],
      ['Merge', 120],
      ['Swap', 20],
      ['Swap', 120],
      ['Transfer', 20],
      ['Transfer', 120],
    ]);
  });

  it('transfers into the bag on the ground that the player looks into, as long as it has room', () => {
    const { pile, target } = pileOf(makeItem('daypack'), makeItem('duffel'));
    const [daypack, duffel] = pile.items;
    laid(duffel?.grids?.[0], 'ammo9', 0, 0, { count: 5 });
    world.service.inspect(player, { target, itemUid: daypack?.uid });
    const store = (id: string) =>
      told({ action: 'quick', itemUid: laid(bag().grids?.[0], id).uid, to: { target } });
    expect([store('chestRig'), store('ammo9'), store('chestRig')]).toEqual([
      'Transfer',
      'Transfer',
      'No room in that inventory',
    ]);
    expect(daypack?.grids?.[0]?.items.map(({ item }) => item.id)).toEqual(['chestRig', 'ammo9']);
    expect([pile.items.length, me.inv.count('chestRig')]).toEqual([2, 1]);
  });

  it('fits attachments to the first thing that takes them, and gives back the rounds of a magazine', () => {
    me.inv.addNew('revolver');
    me.inv.addNew('smg', { ammo: 48 });
    const { primary1: gun } = me.inv.weapons;
    const magazine = laid(bag().grids?.[0], 'smgExtMag');
    expect(told({ action: 'equip', itemUid: magazine.uid })).toBe('Insert');
    expect([gun?.ammo, gun?.def]).toMatchObject([48, { magazine: 48 }]);
    expect(told({ action: 'equip', itemUid: laid(bag().grids?.[0], 'smgExtMag').uid })).toBe(
      'No compatible free attachment slot',
    );
    expect(told({ action: 'drop', itemUid: gun?.uid })).toBe('Drop');
    const pile = world.pickups.list[0]!;
    const from = { kind: 'pickup', id: world.service.pileId(pile) };
    expect(told({ action: 'extract', from, itemUid: magazine.uid })).toBe('No room for attachment');
    expect(told({ action: 'move', from, itemUid: magazine.uid, to: into(3, 0) })).toBe('Move');
    expect([gun?.ammo, pile.items.map(({ id, count }) => `${id} ${count}`)]).toEqual([
      30,
      ['smg 1', 'ammo9 18'],
    ]);
  });

  it.each([
    ['drop', 'smgExtMag', 'ammo9'],
    ['extract', 'ammo9'],
  ])('drops the rounds that nothing else has room for: %s an extended magazine', (action, ...dropped) => {
    const gun = makeItem('smg');
    const magazine = makeItem('smgExtMag');
    for (const item of [gun, magazine]) me.inv.add(item);
    me.inv.addNew('redDot', { count: 99, equip: false });
    // This frees the magazine's place in the pockets.
    me.inv.insert(gun, 'magazine', magazine);
    if (action === 'drop') me.inv.addNew('redDot', { count: 99, equip: false });
    gun.ammo = 48;
    expect(told({ action, itemUid: magazine.uid })).toMatch(/Drop|Remove attachment/);
    expect(gun.ammo).toBe(30);
    const items = world.pickups.list.flatMap((pile) => pile.items);
    expect([items.map(({ id }) => id), items.at(-1)?.count]).toEqual([dropped, 18]);
  });

  it('fits no attachment that the mode forbids', () => {
    me.inv.addNew('rifle');
    const { primary1: gun } = me.inv.weapons;
    const { uid } = laid(bag().grids?.[0], 'redDot');
    const allowItem = vi.fn(() => false);
    world.mode = { allowItem };
    const before = layoutOf(me.inv);
    const to = { hostUid: gun?.uid, insert: 'optic' };
    for (const request of [{ action: 'equip' }, { action: 'insert', to }])
      expect(told({ ...request, itemUid: uid })).toBe("Red dot sight isn't allowed in this mode");
    expect(layoutOf(me.inv)).toEqual(before);
    expect(allowItem).toHaveBeenLastCalledWith(me, 'redDot', { action: 'insert', host: 'rifle' });
    allowItem.mockReturnValue(true);
    expect(told({ action: 'insert', to, itemUid: uid })).toBe('Insert');
  });

  it('takes clothes off into other pockets than their own', () => {
    const jacket = makeItem('hoodie');
    me.inv.add(jacket);
    expect(told({ action: 'equip', itemUid: jacket.uid })).toBe('Move');
    expect(bag().grids?.[0]?.entryOf(jacket)).toBeDefined();
    expect(told({ action: 'equip', itemUid: bag().uid })).toBe('No room to unequip this item');
  });

  it('puts away what was in hand into a larger pocket than the one that the new thing was in', () => {
    me.inv.slots.pants = makeItem('cargoPants');
    for (const id of ['creatorTool', 'healTool']) me.inv.addNew(id);
    const kit = me.inv.pocketed()[0]!;
    expect(told({ action: 'equip', itemUid: kit.uid })).toBe('Move');
    expect([me.inv.weapons.tool, supplies(me.inv)]).toEqual([kit, ['creatorTool 1']]);
  });

  it('refuses what makes no sense, and changes nothing', () => {
    const { pile, target } = pileOf(makeItem('cap'));
    const rounds = laid(bag().grids?.[0], 'ammo9', 0, 0, { count: 5 });
    const before = [layoutOf(me.inv), pile.items.length];
    const mine = { itemUid: rounds.uid };
    const cases: [object, string][] = [
      [{ ...mine, action: 'constructor' }, 'Unknown inventory action'],
      [{ ...mine, action: { toString: 1 } }, 'Unknown inventory action'],
      [{ ...mine, action: 'move', to: into(0.5, 0) }, 'Invalid grid placement'],
      [{ ...mine, action: 'move', to: into(0, 0, { rot: 2 }) }, 'Invalid grid placement'],
      [{ ...mine, action: 'move', to: into(9, 0) }, 'Item does not fit that destination'],
      [{ ...mine, action: 'move', to: into(0, 0) }, 'Already there'],
      [
        { ...mine, action: 'move', to: into(0, 0, { gridIndex: 'length' }) },
        'That container is no longer available',
      ],
      [{ ...mine, action: 'move', to: { slot: '__proto__' } }, 'Item does not fit that destination'],
      [{ ...mine, action: 'equip' }, 'Item does not fit that destination'],
      [{ ...mine, action: 'extract' }, 'Item is not an attachment'],
      [{ ...mine, action: 'insert', to: { hostUid: bag().uid, insert: 'x' } }, 'Attachment does not fit'],
      [{ ...mine, action: 'split', count: 2, to: { target } }, 'No empty space for the split stack'],
      [{ action: 'drop', from: target, itemUid: pile.items[0]?.uid }, 'Item is already on the ground'],
      [{ action: 'drop', itemUid: pile.items[0]?.uid }, 'That item has moved or is no longer available'],
      [{ action: 'move', itemUid: bag().uid, to: into(0, 1) }, 'Item does not fit that destination'],
    ];
    for (const [request, answer] of cases) expect(told(request), JSON.stringify(request)).toBe(answer);
    expect([layoutOf(me.inv), pile.items.length]).toEqual(before);
  });
});
