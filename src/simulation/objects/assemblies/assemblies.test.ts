import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { AuthoredObject, ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import type { ConstructionJoint } from '../../physics/physicsState.ts';
import type { ObjectSystem } from '../objectSystem.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';
import { captureAssembly } from './captureAssembly.ts';
import { type RestoreOptions, restoreAssembly } from './restoreAssembly.ts';

const { 'engine.button': button, 'engine.lamp': lamp, 'engine.crate': crate } = BUILTIN_OBJECTS;
const leaf = (components: ObjectComponents): AuthoredObject => ({
  label: 'Gate',
  size: [1, 2, 0.1],
  color: 0,
  components,
});

let world: ObjectTestWorld;
let objects: ObjectSystem;
beforeEach(async () => {
  world = await ObjectTestWorld.create();
  objects = world.objects;
});
afterEach(() => world.physics?.dispose());

/** A switch linked to a gate and a lamp, which is jointed to a damaged crate. */
const build = () => {
  const handles = [
    objects.create(button, { position: [5, 1, 5] }),
    objects.create(leaf({ door: {} }), { position: [6, 1, 5], rotation: [0, 3, 0] }),
    objects.create(lamp, { position: [5, 1, 7] }),
    objects.create(crate, { position: [5, 3, 7] }),
  ] as const;
  const [pusher, gate, light, box] = handles;
  objects.connect(pusher, gate);
  objects.connect(pusher, light, 'toggle');
  objects.joint(box, light, { type: 'rope', length: 2 });
  objects.damage(box, 30);
  objects.freeze(box);
  objects.signal(pusher, 'on');
  world.doors.setLocked('object-door-2', true);
  return handles;
};

describe('an assembly of placed objects', () => {
  it('stands again elsewhere, turned, wired and joined as it was', () => {
    const handles = build();
    const assembly = captureAssembly(objects, handles, { label: 'Gate' });
    expect(assembly.parts.map(({ id, position }) => [id, ...position])).toEqual([
      ['part-1', 0, 0, 0],
      ['part-2', 1, 0, 0],
      ['part-3', 0, 0, 2],
      ['part-4', 0, 2, 2],
    ]);
    objects.clear();
    world.takeChanges();
    const restored = restoreAssembly(objects, assembly, {
      position: [0, 1, 0],
      yaw: Math.PI / 2,
      owner: 'me',
    });
    const [pusher, gate, light, box] = restored.objects.map((handle) => objects.inspect(handle));
    expect(restored.byId.get('part-4')).toBe(restored.objects[3]);
    const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 4));
    expect(pusher).toMatchObject({ owner: 'me', on: true, rotation: near(0, Math.PI / 2, 0) });
    // More than 180°, which must not count as a tilt.
    expect(gate).toMatchObject({
      on: true,
      position: near(0, 1, -1),
      rotation: near(0, 3 + Math.PI / 2 - 2 * Math.PI, 0),
    });
    expect(world.doors.list[0]).toMatchObject({ locked: true, target: 1 });
    expect(light).toMatchObject({ on: true, frozen: false });
    expect(box).toMatchObject({ health: 70, frozen: true, position: near(2, 3, 0) });
    expect(objects.connections().map(({ id }) => id)).toEqual(restored.connections);
    expect(objects.jointList()).toMatchObject([{ id: restored.joints[0], type: 'rope', length: 2 }]);
    expect(world.takeChanges().filter((line) => line.includes('created'))).toHaveLength(4);
  });

  it('starts and stops with the switch that it was wired to', () => {
    const fuse = objects.create(
      {
        ...leaf({ timer: { duration: 9 } }),
        behavior: {
          version: 1,
          rules: [
            { id: 'light', event: 'object.activated', actions: [{ type: 'startTimer' }] },
            { id: 'cancel', event: 'object.deactivated', actions: [{ type: 'cancelTimer' }] },
          ],
        },
      },
      { position: [0, 1, 0] },
    );
    const pusher = objects.create(button, { position: [3, 1, 0] });
    objects.connect(pusher, fuse, 'activate', true);
    const copies = restoreAssembly(objects, captureAssembly(objects, [pusher, fuse])).objects;
    const [copiedButton, copiedFuse] = copies.map((handle) => objects.require(handle));
    const timers = ['on', 'off'].map((input) => {
      objects.signal(copiedButton!.handle, input as 'on');
      return copiedFuse!.timers.size;
    });
    expect(timers).toEqual([1, 0]);
  });

  it('keeps what has broken loose, and lets it lie', () => {
    const gate = objects.create(leaf({ door: {}, health: { maximum: 5 } }), { position: [0, 2, 0] });
    objects.release(gate, { disableDamage: true });
    objects.transform(gate, { rotation: [1, 0.5, 0] });
    const assembly = captureAssembly(objects, [gate]);
    const { objects: copies } = restoreAssembly(objects, assembly, { position: [4, 2, 0] });
    expect(objects.inspect(copies[0]!)).toMatchObject({
      released: true,
      frozen: false,
      damageable: false,
      health: 5,
      rotation: [expect.closeTo(1), expect.closeTo(0.5), expect.closeTo(0)],
      definition: { components: { door: {} } },
    });
    expect(world.doors.list).toEqual([]);
  });

  it('refuses or leaves out what leads outside', () => {
    const [pusher, gate, light, box] = build();
    const joint = { isValid: () => true, constructionBodies: [objects.require(gate).body] };
    const capture = (...handles: (typeof gate)[]) => [
      () => captureAssembly(objects, handles),
      captureAssembly(objects, handles, { external: 'omit' }),
    ];
    const outside =
      'The selection connects to an outside object or map door. Include the object, disconnect it, or use external: omit';
    for (const [handles, problem] of [
      [[pusher, gate], outside],
      [[box], 'The selection has a joint to an outside object'],
    ] as const) {
      const [strict, lenient] = capture(...handles);
      expect(strict).toThrow(problem);
      expect(lenient).toMatchObject({
        joints: [],
        connections: handles.length > 1 ? [{ to: 'part-2' }] : [],
      });
    }
    world.physics?.constructionJoints.add(joint as unknown as ConstructionJoint);
    expect(capture(pusher, gate, light, box)[0]).toThrow('The selection has a joint to a legacy prop');
    world.physics?.constructionJoints.clear();
    expect(() => captureAssembly(objects, [gate, gate])).toThrow('Select 1–64 distinct objects');
    expect(() => captureAssembly(objects, [])).toThrow('Select 1–64 distinct objects');
    expect(() => captureAssembly(objects, [gate], { external: 'all' as 'omit' })).toThrow(
      'External connections must be reject or omit',
    );
    expect(() => captureAssembly(objects, [light], { external: 'omit', origin: [0, 0] as never })).toThrow(
      'Invalid assembly origin',
    );
  });

  it.each<[string, unknown, string]>([
    ['far away', { position: [0, 0, 1e6] }, 'Invalid assembly placement'],
    ['endlessly turned', { yaw: Infinity }, 'Invalid assembly placement'],
    ['with strange parts', { overrides: { 'part-9': {} } }, 'Assembly overrides must name existing parts'],
    ['with a missing model', { overrides: { 'part-1': { model: 'x' } } }, 'Missing assembly model: x'],
    ['with a colour that is none', { overrides: { 'part-1': { color: -1 } } }, 'Invalid object color'],
    // Its lamp can’t have a rope joint without a body, which is only detected after everything else is placed.
    [
      'with a part that does not fit',
      { overrides: { 'part-3': { physics: { mode: 'none' } } } },
      'A joint needs two different physical objects',
    ],
  ])('is not placed %s, nor any part of it', (_, options, problem) => {
    const assembly = captureAssembly(objects, build());
    objects.clear();
    world.takeChanges();
    expect(() => restoreAssembly(objects, assembly, options as RestoreOptions)).toThrow(problem);
    expect([objects.all(), objects.connections(), world.doors.list, world.takeChanges()]).toEqual([
      [],
      [],
      [],
      [],
    ]);
    expect(world.physics?.rw.bodies.len()).toBe(0);
  });

  it('needs room in the world for all of it', () => {
    const ghost: AuthoredObject = { ...leaf({}), physics: { mode: 'none' } };
    const shining = { ...ghost, components: lamp.components };
    const lamps = Array.from({ length: 10 }, () => objects.create(shining));
    const assembly = captureAssembly(objects, lamps);
    expect(() => restoreAssembly(objects, assembly)).toThrow('would exceed the 16-light limit');
    for (let n = 10; n < 503; n++) objects.create(ghost);
    expect(() => restoreAssembly(objects, assembly)).toThrow('would exceed world limits');
    expect(objects.all()).toHaveLength(503);
  });
});
