import { describe, expect, it } from 'vitest';
import type { AuthoredObject, ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { testDoor } from '../../testing/testDoor.ts';
import type { ObjectHandle } from '../state/objectRecord.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';

const thing = (components: ObjectComponents, label = 'thing'): AuthoredObject => ({
  label,
  size: [0.4, 0.4, 0.4],
  color: 0,
  physics: { mode: 'none' },
  components,
});
const LIGHT = { type: 'point', color: 0xffffff, intensity: 1, range: 5, on: true } as const;
const button = (label = '') => thing({ switch: { initial: false, label } });

/** A character looking along −Z at objects with the given distance and lateral offset. */
const facing = (...things: [AuthoredObject, distance: number, aside?: number][]) => {
  const world = new ObjectTestWorld((kit) => kit.solid(0, -2, 1, 0.1, 0, 5, 9));
  const handles = things.map(([definition, distance, aside = 0]) =>
    world.objects.create(definition, { position: [aside, 1.7, -distance] }),
  );
  const actor = world.character(0, 0);
  return { world, handles, offer: () => world.objects.interaction(actor), actor };
};

describe('the interact key', () => {
  it.each<[string | undefined, ...Parameters<typeof facing>]>([
    ['Press', [button('Press'), 3.1]],
    ['Use lever', [thing({ switch: { initial: false, label: '' } }, 'lever'), 1]],
    ['Ring', [thing({ interaction: { label: 'Ring' }, switch: { initial: false, label: 'Press' } }), 1]],
    ['Use bell', [thing({ interaction: true }, 'bell'), 1]],
    ['Near', [button('Far'), 2], [button('Near'), 1]],
    ['Near', [button('Near'), 1], [button('Far'), 2]],
    ['Aside', [button('Aside'), 1, 0.3]],
    [undefined, [button('Too far aside'), 1, 0.4]],
    [undefined, [button('Behind'), -1]],
    [undefined, [button('Out of reach'), 3.3]],
    [undefined, [thing({ health: { maximum: 1 } }), 1]],
  ])('offers %j', (label, ...things) => {
    expect(facing(...things).offer()?.label).toBe(label);
  });

  it.each(['fixed', 'dynamic'] as const)('reaches any place of a large %s object', async (mode) => {
    const world = await ObjectTestWorld.create();
    const { objects, physics } = world;
    const gate: AuthoredObject = { ...button('Open'), size: [8, 3, 1], physics: { mode } };
    objects.create(gate, { position: [3.5, 1.5, -2.5] });
    world.run(0.1);
    const actor = world.character(0, 0);
    expect(objects.interaction(actor)?.label).toBe('Open');
    // What is in front of it comes first.
    objects.create(button('Ring'), { position: [0.2, 1.7, -1.8] });
    expect(objects.interaction(actor)?.label).toBe('Ring');
    physics?.dispose();
  });

  it('offers nothing behind a wall or against the mode, which is asked about what is looked at alone', () => {
    const { world, offer, actor } = facing(
      [button('Near'), 1],
      [button('Aside'), 1, 2],
      [button('Hidden'), 2.5],
    );
    const asked: number[] = [];
    world.mode = {
      canUseObject: (character, { id }, action) => {
        asked.push(id);
        return character !== actor || action !== 'use' || id !== 1;
      },
    };
    expect(offer()?.label).toBe('Hidden');
    expect(asked).toEqual([1, 3]);
    world.map.solidIndex.insert({ ...world.map.solidsAt(0, -2)[0]!, minY: 0 }, -1, -3, 1, -1);
    expect(offer()).toBeUndefined();
  });

  it('flips a switch, and pulses what is used', () => {
    const bell = thing({ interaction: { toggle: true } });
    const { world, offer, handles } = facing([bell, 1]);
    const used: unknown[] = [];
    world.events.on('objectUsed', (use) => used.push(use));
    const states = [1, 2, 3].map(() => {
      offer()?.run();
      return world.objects.inspect(handles[0]!).active;
    });
    expect(states).toEqual([true, false, true]);
    expect(used).toHaveLength(3);
    expect(used[0]).toEqual({ object: handles[0], character: world.characters[0] });

    const other = facing([button(), 1]);
    other.offer()?.run();
    expect(other.world.objects.inspect(other.handles[0]!).on).toBe(true);
  });

  it('switches a lamp with every use of each of its switches, also when it starts on', () => {
    const { world, handles } = facing([thing({ light: LIGHT }), 9], [button(), 1], [button(), 1, 3]);
    const [light, ...switches] = handles as [ObjectHandle, ...ObjectHandle[]];
    for (const from of switches) world.objects.connect(from, light);
    const users = [world.character(0, 0), world.character(3, 0)] as const;
    const states = ([0, 0, 1, 0, 1, 1] as const).map((user) => {
      world.objects.interaction(users[user])?.run();
      return world.objects.inspect(light).on;
    });
    expect(states).toEqual([false, true, false, true, false, true]);
  });

  it('moves a door with every use of its switch, also after somebody has opened it by hand', () => {
    const { world, handles, offer } = facing([button(), 1]);
    const door = world.doors.create(testDoor({ position: [0, 0, -9] }));
    world.objects.connectDoor(handles[0]!, 'door');
    world.doors.setOpen('door', true);
    const targets = [1, 2].map(() => {
      offer()?.run();
      return door.target;
    });
    expect(targets).toEqual([0, 1]);
  });

  it('switches a lamp itself, whatever the state of another one that it powers', () => {
    const { world, handles, offer } = facing(
      [thing({ light: LIGHT, switch: { initial: true } }), 1],
      [thing({ light: { ...LIGHT, on: false } }), 9],
    );
    const [lamp, other] = handles as [ObjectHandle, ObjectHandle];
    world.objects.connect(lamp, other);
    offer()?.run();
    expect([lamp, other].map((handle) => world.objects.inspect(handle).on)).toEqual([false, false]);
  });

  it('stops when a listener has taken the object away', () => {
    const { world, offer, handles } = facing([button(), 1]);
    world.events.on('objectUsed', ({ object }) => world.objects.remove(object));
    offer()?.run();
    expect(world.objects.has(handles[0]!)).toBe(false);
    expect(world.problems).toEqual([]);
  });
});
