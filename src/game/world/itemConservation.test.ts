// No round or item appears or vanishes, whatever the players do.
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import { contents, type ItemInstance } from '#simulation/inventory/item.ts';
import { takeUseful } from '#simulation/inventory/loot.ts';
import type { InventoryRequest } from '#simulation/inventory/service/inventoryRequest.ts';
import type { InventoryTarget } from '#simulation/inventory/service/inventoryTarget.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { GameMode } from '../modes/gameMode.ts';
import type { Participant } from './participant.ts';
import { SmallWorld } from './testing/smallWorld.ts';

type Tally = Record<string, number>;

const GUNS = ['rifle', 'shotgun', 'revolver', 'rpg'];
const REQUESTS = ['quick', 'equip', 'split', 'drop'] as const;
const ACTIONS = [...REQUESTS, 'attack', 'reload', 'select', 'interact', 'loot', 'die', 'wait'] as const;
const map = kitMap(() => {}, { size: 40 });

/** Counts items by id; a gun's loaded rounds count as its ammunition. */
function addItems(tally: Tally, items: readonly ItemInstance[]): Tally {
  for (const { id, count, def, ammo = 0 } of items) {
    tally[id] = (tally[id] ?? 0) + count;
    if (def.kind === 'gun') tally[def.ammo] = (tally[def.ammo] ?? 0) + ammo;
  }
  return tally;
}

const pick = <Item>(list: readonly Item[], index: number): Item | undefined => list[index % list.length];

/** Three players within reach of each other, and a ledger of everything that was issued to them or used up. */
class Skirmish {
  readonly world: SmallWorld;
  readonly issued: Tally = {};
  readonly spent: Tally = {};
  #serial = 0;

  constructor(seed: number) {
    const world = new SmallWorld(map, { seed });
    this.world = world;
    world.dedicated = true;
    world.modes = { test: GameMode };
    world.reset({ death: { maxBodies: 1, maxBags: 3, bodyLifetime: 4, lootLifetime: 10 } });
    const spend = (id: string) => {
      this.spent[id] = (this.spent[id] ?? 0) + 1;
    };
    world.events.on('shot', ({ item }) => item.kind === 'gun' && spend(item.ammo));
    world.events.on('thrown', () => spend('grenade'));
    world.events.on('actorRemoved', ({ actor }) => addItems(this.spent, (actor as Character).inv.all()));
    for (let n = 0; n < 3; n++) this.#equip(world.join().character!);
  }

  /** Everything that characters, corpses and piles hold. */
  items(): ItemInstance[] {
    const { characters, pickups } = this.world;
    const onGround = pickups.list.flatMap(({ items }) => items.flatMap((item) => [item, ...contents(item)]));
    return [...characters.flatMap(({ inv }) => inv.all()), ...onGround];
  }

  act(participant: Participant, action: (typeof ACTIONS)[number], a: number, b: number): unknown {
    const { world } = this;
    const actor = participant.character!;
    if (!actor.alive) {
      this.#equip((world.mode as GameMode).spawnParticipant(participant, new V()));
      return false;
    }
    switch (action) {
      case 'attack':
        return actor.attackAt(pick(world.characters, a)!.eyeWorld(new V()));
      case 'reload':
        return actor.reload();
      case 'select':
        return actor.cycleItem(a % 2 ? 1 : -1);
      case 'interact': {
        const offer = findInteraction(actor, world);
        offer?.run();
        return offer;
      }
      case 'loot': {
        const corpse = pick(world.corpses.all(), a);
        return corpse && takeUseful(actor, corpse);
      }
      case 'die':
        if (a % 3 === 0) actor.die();
        return !actor.alive;
      case 'wait':
        world.pass((a % 30) / 10, 0.1);
        return true;
      default:
        return this.#request(participant, action, a, b);
    }
  }

  #request(participant: Participant, action: InventoryRequest['action'], a: number, b: number): boolean {
    const { corpses, pickups, inventoryService: service } = this.world;
    const places: { target: InventoryTarget; items: readonly ItemInstance[] }[] = [
      { target: { kind: 'self' }, items: participant.character!.inv.all() },
      ...corpses.all().map(({ id, inv }) => ({ target: { kind: 'body', id } as const, items: inv.all() })),
      ...pickups.list.map((pile) => ({
        target: { kind: 'pickup', id: service!.pileId(pile) } as const,
        items: pile.items.flatMap((item) => [item, ...contents(item)]),
      })),
    ];
    const from = pick(places, a)!;
    return service!.execute(participant, {
      operationId: `op-${this.#serial++}`,
      action,
      from: from.target,
      count: 1 + (a % 7),
      itemUid: pick(from.items, b)?.uid ?? 0,
      to: { target: pick(places, b % 3 === 0 ? b / 3 : 0)!.target },
    }).ok;
  }

  #equip(character: Character): void {
    const n = this.#serial++;
    character.placeOnGround(new V(Math.cos(n * 2.4) * 0.7, 0, Math.sin(n * 2.4) * 0.7));
    for (const id of ['cargoPants', 'daypack', 'knife']) character.inv.addNew(id);
    character.carry('grenade', 2);
    character.give('glock', 2, 25);
    character.give(pick(GUNS, n)!, 1, 3);
    addItems(this.issued, character.inv.all());
  }
}

const move = fc.tuple(fc.nat(2), fc.constantFrom(...ACTIONS), fc.nat(999), fc.nat(999));

test('every round and item is accounted for through firing, reloading, dropping, dying and looting', () => {
  const effective = new Set<string>();
  const property = fc.property(fc.nat(), fc.array(move, { maxLength: 150, size: 'max' }), (seed, moves) => {
    const skirmish = new Skirmish(seed);
    const { world, issued, spent } = skirmish;
    for (const [who, action, a, b] of moves) {
      if (skirmish.act(world.participants[who]!, action, a, b)) effective.add(action);
      world.simulate(0.1);
      // The ledger doesn't cover dropped piles that expire.
      for (const pile of world.pickups.list) pile.life = Infinity;
      const items = skirmish.items();
      expect(addItems({ ...spent }, items)).toEqual(issued);
      expect(new Set(items).size).toBe(items.length);
      expect(items.filter(({ count, ammo = 0 }) => count < 1 || ammo < 0)).toEqual([]);
    }
    expect(world.problems).toEqual([]);
    world.dispose();
  });
  fc.assert(property, { numRuns: 100 });
  expect(effective).toEqual(new Set(ACTIONS));
});
