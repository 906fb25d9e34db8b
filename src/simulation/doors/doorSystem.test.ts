import { describe, expect, test } from 'vitest';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { V } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type { Kit } from '../map/kit.ts';
import { kitMap } from '../testing/kitMap.ts';
import { testDoor } from '../testing/testDoor.ts';
import { TestPerson, TestWorld } from '../testing/testWorld.ts';
import type { Actor } from '../world.ts';
import type { DoorSnapshot } from './doorRecord.ts';
import { DoorSystem } from './doorSystem.ts';
import type { DoorEvents, DoorHooks, DoorWorld } from './doorWorld.ts';

class World extends TestWorld<DoorEvents> implements DoorWorld {
  mode: Partial<DoorHooks> = {};
  readonly objectModels = { has: (id: string) => id === 'gate' };
  readonly heard: string[] = [];
  readonly doors: DoorSystem;

  constructor(map: BuiltMap = kitMap(() => {})) {
    super(map);
    this.doors = new DoorSystem(this);
    this.events.on('doorChanged', ({ door, reason }) => this.heard.push(`${door.id} ${reason}`));
  }

  /** Adds a character. */
  character(x: number, z: number): TestPerson {
    const character = new TestPerson(x, z);
    this.characters = [...this.characters, character];
    return character;
  }

  run(seconds: number): void {
    for (let t = 0; t < seconds - 1e-9; t += 0.05) this.doors.update(0.05);
  }
}

const withDoor = (changes?: Partial<MapObject>, build: (kit: Kit) => void = () => {}) => {
  const world = new World(kitMap(build));
  return { world, doors: world.doors, door: world.doors.create(testDoor(changes)) };
};

describe('a door', () => {
  test.each([
    [{ properties: { swing: 'both' } }, 'Invalid door settings'],
    [{ size: [1, 2, 2.1] }, 'Door dimensions exceed the supported panel size'],
    [{ asset: 'a:missing' }, 'Missing or unsupported Creator model: a:missing'],
    [{ model: 'arch' }, 'Missing door model: arch'],
    [{ type: 'block' }, 'Invalid or duplicate door id'],
    [{ id: 'taken' }, 'Invalid or duplicate door id'],
    [{ position: [1e300, 0, 0] }, 'Invalid object transform'],
    [{ color: Number.NaN }, 'Expected finite, acyclic JSON data'],
  ])('is refused: %j', (changes, problem) => {
    const { world, doors } = withDoor({ id: 'taken' });
    expect(() => doors.create(testDoor(changes as Partial<MapObject>))).toThrow(new Error(problem));
    expect(doors.list).toHaveLength(1);
    expect(world.scene.children).toHaveLength(1);
  });

  test('swings away from the character that opens it, and next time the same way for a switch', () => {
    for (const [z, hinge, side] of [
      [2, 'left', -1],
      [-2, 'left', 1],
      [2, 'right', -1],
      [-2, 'right', 1],
    ] as const) {
      const { world, doors, door } = withDoor({ properties: { hinge } });
      const character = world.character(0, z);
      expect(doors.use(character, 'door')).toBe(true);
      world.run(0.7);
      expect(door.fraction).toBe(1);
      expect(Math.sign(door.pos.z)).toBe(side);
      expect(door.group.position).toEqual(door.pos);
      expect(world.map.solidsAt(door.pos.x, door.pos.z)).toContain(door.solid);
      expect(doors.use(character, 'door')).toBe(true);
      world.run(0.7);
      expect(door.pos.z).toBeCloseTo(0);
      doors.setOpen('door', true);
      world.run(0.7);
      expect(Math.sign(door.pos.z)).toBe(side);
    }
  });

  test('waits for an obstructing character, and emits each change once', () => {
    const { world, doors, door } = withDoor({ properties: { swing: 'fixed' } });
    doors.setOpen('door', true);
    world.run(1);
    const character = world.character(0, -0.1);
    doors.setOpen('door', false);
    world.run(1);
    expect(door).toMatchObject({ blocked: true, target: 0 });
    expect(door.fraction).toBeGreaterThan(0.3);
    character.pos.z = 5;
    world.run(1);
    expect(door).toMatchObject({ blocked: false, fraction: 0 });
    expect(world.heard).toEqual([
      'door request',
      'door settled',
      'door request',
      'door blocked',
      'door unblocked',
      'door settled',
    ]);
    expect(doors.setOpen('door', false)).toBe(true);
    expect(world.heard).toHaveLength(6);
  });

  test('opens although somebody died behind it', () => {
    const { world, doors, door } = withDoor({ properties: { swing: 'fixed' } });
    world.character(0, -0.6).alive = false;
    doors.setOpen('door', true);
    world.run(1);
    expect(door.fraction).toBe(1);
  });

  test('opens beside a parked car, and stops at one that stands in its way or leans against it', () => {
    const openings = [-2.1, -1.5, -0.94, 0.94].map((side) => {
      const { world, doors, door } = withDoor({ properties: { swing: 'fixed' } });
      const footprint = (margin: number) =>
        OrientedRect.ofBox(0, side, 4.3 + 2 * margin, 1.8 + 2 * margin, 0);
      world.vehicles = [{ pos: new V(0, 0, side), alive: true, def: { radius: 2.5 }, footprint }];
      doors.setOpen('door', true);
      world.run(1);
      return Math.round(10 * door.fraction) / 10;
    });
    expect(openings).toEqual([1, 0.3, 0, 1]);
  });

  test('opens in a doorway that it fills, and stops at what stands farther off than one cell', () => {
    // The second is the building kit's door, scaled with its house.
    for (const size of [
      [1, 2, 0.1],
      [1.65, 3.3, 0.24],
    ] as const) {
      const jambs = (kit: Kit): void => {
        for (const side of [-1, 1]) kit.solid(side * (3 + size[0] / 2), 0, 6, 0.3, 0, 0, 3);
      };
      const free = withDoor({ size: [...size] }, jambs);
      free.doors.setOpen('door', true);
      free.world.run(1);
      expect(free.door.fraction).toBe(1);
    }

    // The gate's far end hits the post, two cells from its centre.
    const gate = testDoor({ position: [6, 1, 0], size: [10, 2, 0.1] });
    const stopped = withDoor(gate, (kit) => kit.solid(9.9, -3.2, 0.2, 0.2, 0, 0, 2));
    stopped.doors.setOpen('door', true);
    stopped.world.run(1);
    expect(stopped.door.blocked).toBe(true);
    expect(stopped.door.fraction).toBeCloseTo(0.2, 1);
  });

  test('moves with the object that it belongs to', () => {
    const { doors, door, world } = withDoor();
    doors.transform('door', [10, 4, 10], Math.PI / 2);
    expect(door.solid).toMatchObject({ minY: 3, maxY: 5 });
    expect(door.pos.toArray()).toEqual([10, 4, 10]);
    expect(world.map.solidsAt(10, 10)).toEqual([door.solid]);
    expect(world.map.solidsAt(0, 0)).toEqual([]);
    expect(doors.segmentAllowed(undefined, { x: 9, y: 3, z: 10 }, { x: 11, y: 3, z: 10 })).toBe(false);
  });

  test('emits no event when it is removed', () => {
    const { world, doors, door } = withDoor();
    world.replication.track('door', door);
    const { revision } = doors;
    doors.remove('door');
    expect(doors.revision).toBe(revision + 1);
    expect([world.heard, world.scene.children, doors.list, world.map.solidsAt(0, 0)]).toEqual([
      [],
      [],
      [],
      [],
    ]);
    expect(world.replicated.size).toBe(0);
    expect(door.group.userData.disposed).toBe(true);
    expect(() => doors.setOpen('door', true)).toThrow('Unknown door: door');
  });
});

describe('who may open a door', () => {
  const [locked, unlocked] = [{ properties: { locked: true } }, {}];
  const noHands = (character: TestPerson) => Object.assign(character, { capabilities: { items: false } });
  test.each<[string, Partial<MapObject>, Partial<DoorHooks>, (character: TestPerson) => unknown, boolean]>([
    ['anybody an unlocked one', unlocked, {}, () => {}, true],
    ['nobody a locked one', locked, {}, () => {}, false],
    ['any character that the mode allows', locked, { canUseDoor: () => true }, () => {}, true],
    ['nobody whom the mode refuses', unlocked, { canUseDoor: () => false }, () => {}, false],
    [
      'nobody if the hook returns a non-boolean',
      unlocked,
      { canUseDoor: () => 'yes' as never },
      () => {},
      false,
    ],
    ['nobody who is dead', unlocked, {}, (character) => Object.assign(character, { alive: false }), false],
    ['nobody without hands', unlocked, {}, noHands, false],
  ])('%s', (_, changes, mode, change, allowed) => {
    const { world, doors } = withDoor(changes);
    world.mode = mode;
    const character = world.character(0, 2);
    change(character);
    expect(doors.use(character, 'door')).toBe(allowed);
    expect(doors.use(new TestPerson(0, 2), 'door')).toBe(false);
    // Requests without a character ignore the lock.
    expect(doors.setOpen('door', true)).toBe(true);
  });

  test('is decided by the lock when the mode fails, and survives failing listeners', () => {
    const { world, doors, door } = withDoor();
    const fail = () => {
      throw new Error('oops');
    };
    world.mode = { canUseDoor: fail, onDoorChanged: fail };
    world.events.on('doorChanged', fail);
    expect(doors.use(world.character(0, 2), 'door')).toBe(true);
    world.run(1);
    expect(door.fraction).toBe(1);
    expect(world.problems).toEqual([
      'The mode hook canUseDoor failed: oops',
      'A listener of "doorChanged" failed: oops',
      'The mode hook onDoorChanged failed: oops',
    ]);
  });

  test('modes see a copy of the door', () => {
    const { world, doors, door } = withDoor({ label: 'Vault', properties: { locked: true, key: [1] } });
    let seen: [Actor, DoorSnapshot, string] | undefined;
    world.mode = {
      canUseDoor(...asked) {
        seen = asked;
        return undefined;
      },
    };
    const character = world.character(0, 2);
    expect(doors.allowed(character, door, 'close')).toBe(true);
    expect(seen?.[0]).toBe(character);
    expect(seen?.[1]).toMatchObject({
      id: 'door',
      label: 'Vault',
      locked: true,
      open: false,
      size: [1, 2, 0.1],
    });
    expect(seen?.[1].properties).toEqual(door.properties);
    expect(seen?.[1].properties).not.toBe(door.properties);
  });
});

describe('the interact key', () => {
  test('names what it does, and reaches 3.2 m but not through walls', () => {
    const { world, doors, door } = withDoor({ label: 'Cellar' }, (kit) => kit.solid(0, -1, 3, 0.1, 0, 0, 3));
    const character = world.character(0, 2).lookAt({ x: 0, z: 0 });
    const offer = () => doors.interaction(character);
    expect(offer()?.label).toBe('Open Cellar');
    expect(offer()?.run()).toBe(true);
    doors.setOpen('door', false);
    doors.setLocked('door', true);
    expect(offer()?.label).toBe('Locked Cellar');
    door.def.label = undefined;
    expect(offer()?.label).toBe('Locked door');
    door.target = 1;
    expect(offer()?.label).toBe('Close door');
    // The centre of the leaf is farther away than what the character looks at.
    character.pos.z = 3.2;
    expect([doors.use(character, 'door'), offer()?.run()]).toEqual([false, true]);
    character.pos.z = 3.4;
    expect([offer(), doors.use(character, 'door')]).toEqual([undefined, false]);
    character.pos.z = -2;
    character.lookAt({ x: 0, z: 0 });
    expect([offer(), doors.use(character, 'door')]).toEqual([undefined, false]);
  });
});

test('a client follows its server, and refuses to move doors itself', () => {
  const world = new World();
  const door = world.doors.create(testDoor(), { remote: true });
  expect([world.doors.setOpen('door', true), world.doors.setLocked('door', true)]).toEqual([false, false]);
  Object.assign(door, { target: 1, fraction: 0.5 });
  world.run(1);
  expect(door.fraction).toBe(0.5);
  world.remote = {};
  world.doors.create(testDoor({ id: 'local' }));
  expect(world.doors.setOpen('local', true)).toBe(false);
  expect(() => world.doors.setOpen('door', 'open' as never)).toThrow('Door state must be boolean');
  expect(() => world.doors.setLocked('nowhere', 1 as never)).toThrow('Door lock must be boolean');
});

test('a round gets the doors of its map, plain ones for lost models, without those that can not be used', () => {
  const doorDefinitions = [
    testDoor({ id: 'a' }),
    testDoor({ id: 'a', model: 'gate' }),
    testDoor({ id: 'b', model: 'arch', modelScale: 1 }),
    testDoor({ id: 'c', model: 'gate' }),
  ];
  const world = new World(kitMap(() => {}, { doorDefinitions }));
  for (const _ of [1, 2]) {
    world.doors.restore();
    expect(world.doors.list.map(({ id, def }) => [id, def.model])).toEqual([
      ['a', undefined],
      ['b', undefined],
      ['c', 'gate'],
    ]);
    expect(world.problems).toEqual([
      'Door "a" failed: Invalid or duplicate door id',
      'Door "b" failed: Missing door model: arch',
    ]);
    world.doors.clear();
    expect(world.doors.list).toEqual([]);
  }
  const [first] = doorDefinitions;
  const { properties, ...shown } = world.doors.publicDefinition(world.doors.create(first as MapObject));
  expect(shown).toEqual({ ...first, label: 'Door' });
  expect(properties).toEqual({ duration: 0.65, openAngle: Math.PI / 2, swing: 'away', locked: false });
});
