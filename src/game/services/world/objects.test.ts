import { beforeEach, describe, expect, test } from 'vitest';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ObjectChange } from '#simulation/objects/state/objectChange.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';
import type { ObjectCause } from './objects.ts';

let round: ServiceRound;
let game: ModeServices;
let ann: Character;

beforeEach(async () => {
  round = new ServiceRound();
  round.world.physics = await Physics.create(round.world);
  game = round.game;
  ann = round.world.character(0, -1.5);
});

describe('an object', () => {
  test('is placed, wired, moved and removed', () => {
    const { objects } = game;
    const button = objects.create('engine.button', { position: [0, 1, 0], owner: 3 });
    const lamp = objects.create('engine.lamp', { position: [1, 1, 0] });
    const wire = objects.connect(button, lamp);
    objects.signal(button, 'toggle');
    expect([objects.inspect(lamp).on, objects.inspect(button).owner]).toEqual([true, 3]);
    expect(objects.connections()).toEqual([expect.objectContaining({ id: wire })]);
    objects.disconnect(wire);
    objects.transform(lamp, { position: [2, 1, 0] });
    expect(objects.inspect(lamp).position).toEqual([2, 1, 0]);
    objects.remove(button);
    expect([objects.has(button), objects.all()]).toEqual([false, [lamp]]);
    expect(() => objects.create('constructor')).toThrow('Unknown object definition: constructor');
    expect(round.again().objects.all()).toEqual([]);
    expect(() => game.objects.has(lamp)).toThrow('Mode API belongs to an inactive round');
  });

  test('takes damage attributed to its source', () => {
    const { objects, actors } = game;
    const crate = objects.create('engine.crate', { position: [0, 1, 0] });
    const heard: ObjectChange[] = [];
    round.world.events.on('objectChanged', (change) => heard.push(change));
    const cause: ObjectCause = { source: 'bullet', instigator: actors.reference(ann) };
    expect(objects.damage(crate, 30, cause)).toBe(true);
    expect(objects.inspect(crate).health).toBe(70);
    const [told] = heard;
    expect([told?.event, told?.value, told?.context?.instigatorId]).toEqual([
      'damaged',
      30,
      actors.reference(ann).id,
    ]);
    expect(objects.release(crate, cause)).toEqual({ ok: true });
  });

  test('rejects actors that are not in the round', () => {
    const { objects, actors } = game;
    const crate = objects.create('engine.crate');
    actors.remove(ann);
    const causes = [{ instigator: ann }, { instigator: 5 as never }] satisfies ObjectCause[];
    for (const cause of causes) {
      for (const harm of [() => objects.damage(crate, 9, cause), () => objects.activate(crate, cause)]) {
        expect(harm).toThrow('Actor does not belong to this round');
      }
    }
    expect(() => objects.damage(crate, 9, 'bullet' as never)).toThrow('Invalid object event context');
    expect(() => objects.damage(crate, -9)).toThrow('Invalid object damage');
    expect(objects.inspect(crate).health).toBe(100);
  });
});

test('an assembly is captured and restored', () => {
  const { objects, assemblies } = game;
  const [button, lamp] = [objects.create('engine.button'), objects.create('engine.lamp')];
  objects.connect(button, lamp);
  const kept = assemblies.capture([button, lamp], { label: 'Light' });
  const { byId, connections } = assemblies.restore(kept, { position: [5, 1, 0] });
  expect([byId.size, connections.length, objects.all().length]).toEqual([2, 1, 4]);
  expect(() => assemblies.restore('nobody.light')).toThrow('Unknown assembly: nobody.light');
  expect(assemblies.definitions()).toEqual([]);
});

describe('a door', () => {
  test('opens for the mode, and for characters that the mode permits', () => {
    const { doors } = game;
    const { type, color, ...definition } = testDoor();
    const { id } = doors.create(definition);
    expect(doors.list()).toEqual([doors.get(id)]);
    expect([doors.setLocked(id, true), doors.use(ann, id), doors.get(id).open]).toEqual([true, false, false]);
    expect([doors.setOpen(id, true), doors.setOpen(id, true), doors.get(id).open]).toEqual([
      true,
      true,
      true,
    ]);
    doors.setOpen(id, false);
    doors.setLocked(id, false);
    expect([doors.use(ann, id), doors.get(id).open]).toEqual([true, true]);
    const { revision } = round.world.doors;
    doors.invalidateAccess();
    expect(round.world.doors.revision).toBeGreaterThan(revision);
    doors.remove(id);
    expect(() => doors.get(id)).toThrow(`Unknown door: ${id}`);
  });

  test('takes the object that it is part of along when it is removed', () => {
    const { size, color } = testDoor();
    const physics = { mode: 'fixed', mass: 20 };
    round.world.objects.create({ label: 'Gate', size, color, physics, components: { door: {} } });
    const [door] = game.doors.list();
    expect(game.objects.all()).toHaveLength(1);
    game.doors.remove(door?.id ?? '');
    expect([game.doors.list(), game.objects.all()]).toEqual([[], []]);
  });
});

test('dropped cash is collected by a nearby character', () => {
  const { pickups } = game;
  const near = pickups.cash({ x: 1, y: 0, z: -1.5 }, 50);
  const empty = pickups.cash({ x: 0, y: 0, z: -1.5 }, 0);
  const [far, high] = [pickups.cash({ x: 9, y: 0, z: 0 }, 7), pickups.cash({ x: 0, y: 2, z: -1.5 }, 7)];
  pickups.collectCash(ann, { reach: 3 });
  expect([ann.cash, near.taken, empty.taken, far.taken, high.taken]).toEqual([50, true, false, false, false]);
  for (const amount of [-1, Infinity, '5' as never]) {
    expect(() => pickups.cash({ x: 0, y: 0, z: 0 }, amount)).toThrow('Invalid cash amount');
  }
  expect(() => pickups.collectCash(ann, {} as never)).toThrow('Expected a nonnegative duration');
});

test('a mode overrides the lighting for a round, on the authoritative host', () => {
  const { lighting } = game;
  const before = lighting.inspect();
  const changed = lighting.configure({ exposure: 0.5 } as never);
  expect([lighting.inspect(), changed]).not.toContainEqual(before);
  expect(lighting.reset()).toEqual(before);
  Object.assign(round.world, { remote: {} });
  expect(() => lighting.configure({})).toThrow('Lighting is server authoritative');
  expect(() => lighting.reset()).toThrow('Lighting is server authoritative');
});
