import { describe, expect, it } from 'vitest';
import type { AuthoredObject, ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import type { SignalInput } from '#content/definitions/objects/signals.ts';
import { testDoor } from '../../testing/testDoor.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';

const { 'engine.trigger': area } = BUILTIN_OBJECTS;
const logic = (components: ObjectComponents, behavior?: AuthoredObject['behavior']): AuthoredObject => ({
  label: 'Thing',
  size: [0.2, 0.2, 0.2],
  color: 0,
  physics: { mode: 'none' },
  components,
  ...(behavior && { behavior }),
});
const button = logic({ switch: { initial: false } });
const lamp = logic({ light: { type: 'point', color: 0, intensity: 1, range: 1, on: false } });
const bell = logic({ interaction: true });
const ruled = logic({}, { version: 1, rules: [] });
const crate = logic({ health: { maximum: 1 } });

/** Creates objects and returns accessors for them. */
const place = (...definitions: AuthoredObject[]) => {
  const world = new ObjectTestWorld();
  const { objects } = world;
  const handles = definitions.map((definition) => objects.create(definition));
  const at = (id: number) => handles[id - 1]!;
  world.takeChanges();
  return {
    world,
    objects,
    at,
    wire: (from: number, to: number, input?: SignalInput) => objects.connect(at(from), at(to), input),
    areOn: () => handles.map((handle) => objects.inspect(handle).on),
  };
};

describe('links', () => {
  it.each<[AuthoredObject, AuthoredObject, string, string]>([
    [lamp, lamp, 'power', 'Source has no boolean output'],
    [crate, lamp, 'power', 'Source has no boolean output'],
    [button, crate, 'power', 'Target has no matching input'],
    [button, bell, 'power', 'Target has no matching input'],
    [button, lamp, 'blink', 'Target has no matching input'],
  ])('case %#: are refused', (from, to, input, problem) => {
    const { wire, objects } = place(from, to);
    expect(() => wire(1, 2, input as SignalInput)).toThrow(new Error(problem));
    expect(objects.connections()).toEqual([]);
  });

  it('are listed, cut, and go with either end', () => {
    const { objects, world, wire, at } = place(button, lamp, ruled);
    world.doors.create(testDoor());
    const cut = wire(1, 2);
    wire(1, 1, 'toggle');
    wire(3, 2, 'activate');
    objects.connectDoor(at(1), 'door');
    expect(() => objects.connectDoor(at(3), 'door')).toThrow('Source has no boolean output');
    expect(() => objects.connectDoor(at(1), 'gate')).toThrow('Unknown door: gate');
    objects.disconnect(cut);
    expect(() => objects.disconnect(cut)).toThrow('Unknown connection');
    expect(objects.connections()).toEqual([
      { id: 2, from: at(1), to: at(1), input: 'toggle' },
      { id: 3, from: at(3), to: at(2), input: 'activate' },
      { id: 4, from: at(1), door: 'door' },
    ]);
    objects.remove(at(2));
    expect(objects.connections().map(({ id }) => id)).toEqual([2, 4]);
    objects.remove(at(1));
    expect(objects.connections()).toEqual([]);
  });

  it('end at 2048 in a world', () => {
    const { wire } = place(button, lamp);
    for (let n = 0; n < 2048; n++) wire(1, 2);
    expect(() => wire(1, 2)).toThrow('Object connection limit reached');
  });
});

describe('the powered state', () => {
  it('spreads along links, and is emitted where it changed', () => {
    const { world, objects, wire, at, areOn } = place(button, lamp, lamp, lamp, lamp);
    wire(1, 2);
    wire(1, 3, 'off');
    wire(1, 4, 'on');
    wire(1, 5, 'toggle');
    objects.signal(at(1), 'toggle');
    expect(areOn()).toEqual([true, true, false, true, true]);
    expect(world.takeChanges()).toEqual([
      '1 changed true',
      '2 changed true',
      '4 changed true',
      '5 changed true',
    ]);
    objects.signal(at(1), 'on');
    expect(world.takeChanges()).toEqual([]);
    objects.signal(at(1), 'power', false);
    expect(areOn()).toEqual([false, false, false, true, false]);
  });

  it('starts and stops what has only rules', () => {
    const { objects, wire, at } = place(button, ruled);
    wire(1, 2);
    const isActive = [true, false].map((value) => {
      objects.signal(at(1), 'power', value);
      return objects.inspect(at(2)).active;
    });
    expect(isActive).toEqual([true, false]);
  });

  it('visits each object once, however the links run', () => {
    const { world, objects, wire, at, areOn } = place(button, button, button);
    for (const [from, to] of [
      [1, 2],
      [2, 3],
      [3, 1],
      [2, 1],
    ] as const) {
      wire(from, to, 'toggle');
    }
    objects.signal(at(1), 'toggle');
    expect(areOn()).toEqual([true, true, true]);
    expect(world.takeChanges()).toHaveLength(3);
  });

  it('is passed on as it is now, if a listener switches its source back', () => {
    const { world, objects, wire, at, areOn } = place(button, lamp);
    wire(1, 2);
    world.events.on('objectChanged', ({ object, event, value }) => {
      if (object === at(1) && event === 'changed' && value) objects.signal(object, 'off');
    });
    objects.signal(at(1), 'toggle');
    expect(areOn()).toEqual([false, false]);
  });

  it('terminates even if listeners react to each change with more', () => {
    const { world, objects, at, areOn } = place(button, button, button);
    world.events.on('objectChanged', () => {
      for (const id of [1, 2, 3]) objects.signal(at(id), 'toggle');
    });
    objects.signal(at(1), 'on');
    expect(world.problems).toEqual([
      'Object event handler failed: Listeners trigger each other in an endless loop',
    ]);
    expect(world.takeChanges().length).toBeLessThanOrEqual(10_000);
    expect(areOn()).toHaveLength(3);
  });

  it('opens doors, locked or not, and passes over those that are gone', () => {
    const { world, objects, at } = place(button);
    const door = world.doors.create(testDoor({ properties: { locked: true } }));
    objects.connectDoor(at(1), 'door');
    objects.signal(at(1), 'on');
    expect(door.target).toBe(1);
    world.doors.remove('door');
    objects.signal(at(1), 'off');
    expect(objects.inspect(at(1)).on).toBe(false);
  });

  it('of a door follows whoever opens and closes it', () => {
    const fridge = {
      ...logic({ door: true, switch: { initial: false } }),
      physics: { mode: 'fixed' },
    } as const;
    const { world, objects, wire, at, areOn } = place(fridge, lamp, button);
    wire(1, 2);
    // Together, these two would switch each other forever.
    wire(1, 3, 'toggle');
    const { door = '' } = objects.inspect(at(1));
    objects.connectDoor(at(3), door);
    const lit = [true, false].map(
      (open) => world.doors.setOpen(door, open, world.character(0, 1)) && areOn()[1],
    );
    expect(lit).toEqual([true, false]);
    objects.signal(at(3), 'toggle');
    expect(areOn()).toEqual([true, true, true]);
  });

  it('of a trigger area reflects whether a living character is inside', () => {
    const { world, wire, areOn } = place(area, lamp);
    wire(1, 2, 'toggle');
    const visits: boolean[] = [];
    const character = world.character(9, 0);
    for (const [x, alive] of [
      [2.9, true],
      [0, true],
      [3.1, true],
      [0, true],
      [0, false],
    ] as const) {
      Object.assign(character, { alive }).pos.x = x;
      world.run(1 / 60);
      visits.push(areOn()[1] === true);
    }
    expect(visits).toEqual([true, true, false, true, false]);
    expect(world.takeChanges()).toHaveLength(8);
  });

  it('is refused where it means nothing', () => {
    const { objects, at } = place(button, ruled, crate);
    const signal = (id: number, input: string, value?: unknown) => () =>
      objects.signal(at(id), input as SignalInput, value as boolean);
    expect(signal(1, 'power', 1)).toThrow('Object signals currently carry booleans');
    expect(signal(1, 'blink')).toThrow('Unsupported object input');
    expect(signal(2, 'on')).toThrow('Unsupported object input');
    expect(signal(3, 'on')).toThrow('Unsupported object input');
    expect(objects.inspect(at(2)).active).toBe(false);
    signal(2, 'activate', 1)();
    expect(objects.inspect(at(2)).active).toBe(true);
  });
});
