/*
 * Follows objects through their whole life in a small test world: placing and refusing, handles,
 * snapshots, freezing and moving, doors, changes of model, and the changes told to listeners. Most
 * tests act through `world.objects` and then look at what the rest of the world holds, such as
 * solids, scene nodes, bodies and replication. Each test gets a world of its own, so the IDs in it
 * count from 1. `takeChanges` lists what was told as lines of ID and event, such as "1 created".
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import { setAssetFiles } from '#content/packages/assetTable.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import type { ObjectVisual } from '../state/objectRecord.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';
import type { ObjectPlacement } from './createObject.ts';

const { 'engine.crate': crate, 'engine.lamp': lamp, 'engine.trigger': area } = BUILTIN_OBJECTS;
/**
 * A trigger area without its components: it has no body, light or rules, so hundreds can be placed
 * to fill a world.
 */
const ghost: AuthoredObject = { ...area, components: {} };
/**
 * Names no physics, and the tests below rely on it being fixed then. It is 2 metres high, so at a
 * height of 1 it stands on the ground.
 */
const box = (changes: Partial<AuthoredObject> = {}): AuthoredObject => ({
  label: 'Box',
  size: [1, 2, 0.2],
  color: 0x808080,
  ...changes,
});
const door = box({ components: { door: {} } });

let world: ObjectTestWorld;
// A new world for each test, as many expect exact IDs and complete lists of changes.
beforeEach(async () => {
  world = await ObjectTestWorld.create();
});
afterEach(() => {
  world.physics?.dispose();
  // The table of assets is shared by all worlds, so what one test registers has to go before the
  // next.
  setAssetFiles(new Map(), new Map());
});

describe('placing an object', () => {
  it.each<[unknown, object, string]>([
    [box({ color: -1 }), {}, 'Invalid object color'],
    [box({ model: 'pkg.missing' }), {}, 'Missing object model: pkg.missing'],
    [crate, { position: [0, 0] }, 'Invalid object transform'],
    [crate, { position: [0, 100001, 0] }, 'Invalid object transform'],
    [crate, { rotation: [0, Number.NaN, 0] }, 'Invalid object transform'],
    [crate, { owner: -1 }, 'Object owner must be a participant ID or null'],
    [crate, { owner: 'x'.repeat(129) }, 'Object owner must be a participant ID or null'],
    [area, { renderScale: [1, 1, 0.001] }, 'Invalid render scale'],
    [
      crate,
      { renderScale: [2, 2, 2] },
      'Render scale requires a nonphysical object; resize physical definitions instead',
    ],
    [crate, { renderTint: 'red' }, 'Object render tint must be null or a color 0x000000–0xffffff'],
    [box({ asset: 'pack:none' }), {}, 'Missing or unsupported Creator model: pack:none'],
    [door, { rotation: [0.1, 0, 0] }, 'Doors must remain upright; rotate around Y'],
  ])('case %#: is refused', (definition, placement, problem) => {
    // The world may have bodies of its own, so the count before is what matters, not zero.
    const bodies = world.physics?.rw.bodies.len();
    // An Error makes `toThrow` compare the whole message, not a part of it.
    expect(() => world.objects.create(definition, placement as ObjectPlacement)).toThrow(new Error(problem));
    expect(world.objects.all()).toEqual([]);
    expect(world.scene.children).toEqual([]);
    expect(world.physics?.rw.bodies.len()).toBe(bodies);
    expect(world.takeChanges()).toEqual([]);
  });

  it('leaves nothing behind when something fails on the way', () => {
    const { presentation } = world;
    const bodies = world.physics?.rw.bodies.len();
    const node = presentation.node;
    // Making the looks fails here although the definition and placement are valid, so the cleanup
    // is tested and not the checks.
    presentation.node = () => {
      throw new Error('No more nodes');
    };
    expect(() => world.objects.create(crate)).toThrow('No more nodes');
    expect(() => world.objects.create(box())).toThrow('No more nodes');
    presentation.node = node;
    expect(world.objects.all()).toEqual([]);
    expect(world.physics?.rw.bodies.len()).toBe(bodies);
    expect(world.replicated.size).toBe(0);
    expect(world.map.solidIndex.cells.size).toBe(0);
  });

  it('is a floor to people if it is low and flat, and no thicker than it looks', () => {
    const floorsOf = (height: number, depth: number, x: number) => {
      // The centre is at half the height, so each box stands on the ground and its top is at
      // `height`. The places are 50 metres apart to keep the boxes out of each other's results.
      world.objects.create({ ...box(), size: [1, height, depth] }, { position: [x, height / 2, 0] });
      return world.map.platformIndex.at(x, 0).map(({ top, thickness }) => [top, thickness]);
    };
    const thin = expect.closeTo(0.05);
    // The plate is flat and wide enough to be a floor, with its top at 0.05 and as much thickness.
    // The second is too high with 1 metre, and the third is low enough to try but just 0.2 deep.
    const [plate, crate, wallSwitch] = [floorsOf(0.05, 1, 0), floorsOf(1, 1, 50), floorsOf(0.4, 0.2, 100)];
    expect([plate, crate, wallSwitch]).toEqual([[[thin, thin]], [], []]);
  });

  it('ends at the limits of a world', () => {
    // Lamps without bodies use up the 16 lights; the ghosts below shine not at all, so 496 more of
    // them reach 512 without meeting the light limit.
    for (let n = 0; n < 16; n++) world.objects.create({ ...lamp, physics: { mode: 'none' } });
    expect(() => world.objects.create(lamp)).toThrow('Object light limit reached (16 per world)');
    for (let n = 16; n < 512; n++) world.objects.create(ghost);
    expect(() => world.objects.create(ghost)).toThrow('Object limit reached');
  });

  it('needs physics for bodies alone, and is server authoritative', () => {
    // Made without `create`, this world has no physics.
    world = new ObjectTestWorld();
    expect(() => world.objects.create(crate)).toThrow('Object collision requires working physics');
    world.objects.create(area);
    const leaf = world.objects.create(door);
    // The area took ID 1 and the refused crate none, so the door is number 2. Without a body it
    // counts as frozen.
    expect(world.objects.inspect(leaf)).toMatchObject({ door: 'object-door-2', frozen: true });
    expect(() => world.objects.release(leaf)).toThrow('Release requires working physics');
    // Being remote is enough for a refusal: the same area could be placed a moment ago.
    world.remote = {};
    expect(() => world.objects.create(area)).toThrow('Objects are server authoritative');
    expect(() => world.objects.signal(leaf, 'on')).toThrow('Objects are server authoritative');
  });
});

describe('a handle', () => {
  it('names an object by identity, until that is removed', () => {
    const { objects } = world;
    const first = objects.create(area);
    const second = objects.create(area);
    expect([first, second]).toEqual([{ id: 1 }, { id: 2 }]);
    objects.remove(first);
    // Removes the second object but doesn't restart the numbers, so an old handle can't come to
    // mean a new object.
    objects.clear();
    const third = objects.create(area);
    // `{ id: 3 }` looks just like the valid third handle and is still refused, because handles are
    // compared by identity.
    for (const stranger of [{ id: 3 }, first, second, null]) {
      expect(objects.has(stranger as typeof first)).toBe(false);
      expect(() => objects.inspect(stranger as typeof first)).toThrow('Object does not belong to this round');
    }
    expect(objects.all()).toEqual([third]);
    expect(third.id).toBe(3);
    expect(world.replicated.size).toBe(1);
  });
});

describe('a placed object', () => {
  it('has a complete snapshot', () => {
    // A turn of 2.5 is more than a quarter turn. Read back from a quaternion as plain X, Y and Z
    // angles it could come out as about [π, 0.64, π], which is the same pose; the snapshot has to
    // say [0, 2.5, 0].
    const handle = world.objects.create(crate, { position: [1, 0.5, 2], rotation: [0, 2.5, 0], owner: 'me' });
    expect(world.objects.inspect(handle)).toMatchObject({
      id: 1,
      owner: 'me',
      renderScale: [1, 1, 1],
      renderTint: null,
      on: false,
      active: false,
      health: 100,
      damageable: true,
      released: false,
      exploded: false,
      timers: [],
      frozen: false,
      position: [1, 0.5, 2],
      rotation: [expect.closeTo(0), expect.closeTo(2.5), expect.closeTo(0)],
    });
    const definition = world.objects.inspect(handle).definition as { label: string };
    // The snapshot holds a copy of the definition, so writing to it must not rename the object.
    definition.label = 'Mine';
    expect(world.objects.inspect(handle).definition.label).toBe('Breakable crate');
    expect(world.takeChanges()).toEqual(['1 created']);
  });

  // The number is how many solids the object adds to the map. A tilt of 0.01 is already too much
  // for a fixed box, and neither a hollow nor a loose one adds any.
  it.each<[string, AuthoredObject, Vector3Tuple, number]>([
    ['fixed and turned', box(), [0, 2.5, 0], 1],
    ['fixed and tilted', box(), [0.01, 0, 0], 0],
    ['hollow', box({ physics: { mode: 'fixed', collision: false } }), [0, 0, 0], 0],
    ['loose', crate, [0, 0, 0], 0],
  ])('that is %s stands in the way like a wall or not', (_, definition, rotation, count) => {
    world.objects.create(definition, { position: [4, 1, 4], rotation });
    // With no solids `solid` is undefined, which `filter(Boolean)` drops before counting.
    const [solid, ...others] = world.map.solidsAt(4, 4);
    expect([solid, ...others].filter(Boolean)).toHaveLength(count);
    // Centre 1 and height 2 give a solid from 0 to 2.
    if (solid) expect([solid.rect.yaw, solid.minY, solid.maxY]).toEqual([expect.closeTo(2.5), 0, 2]);
    expect(world.changedGround).toHaveLength(count);
  });

  it('can be frozen and set free, moved and painted', () => {
    const { objects } = world;
    const handle = objects.create(crate, { position: [0, 0.5, 0] });
    // Looks at the old and the new place together, so a solid left behind by a move would be
    // counted too.
    const solids = () => world.map.solidsAt(0, 0).length + world.map.solidsAt(9, 0).length;
    objects.freeze(handle);
    expect(solids()).toBe(1);
    objects.transform(handle, { position: [9, 3, 0] });
    objects.transform(handle, { renderTint: 0xff0000 });
    expect(world.map.solidsAt(9, 0)).toHaveLength(1);
    // Long enough for a loose crate at a height of 3 to drop visibly; the frozen one must not.
    world.run(0.5);
    expect(objects.inspect(handle)).toMatchObject({
      position: [9, 3, 0],
      renderTint: 0xff0000,
      frozen: true,
    });
    expect(world.scene.children[0]?.position.toArray()).toEqual([9, 3, 0]);
    objects.freeze(handle, false);
    expect(solids()).toBe(0);
    world.run(2);
    // Set free, it falls until its centre is half its height above the ground.
    expect(objects.inspect(handle).position[1]).toBeCloseTo(0.5, 1);
    // Impacts are left out, as their number depends on how the crate lands. Painting is told as
    // "moved" like a real move, and setting free as "frozen" like freezing.
    expect(world.takeChanges().filter((line) => !line.includes('impact'))).toEqual([
      '1 created',
      '1 frozen',
      '1 moved',
      '1 moved',
      '1 frozen',
    ]);
  });

  it('stands in the way as it lies when it is frozen, also on its edge, a little askew and as a ramp', () => {
    // Turned up by about a quarter, the depth of 1 becomes the height and the 0.1 becomes the
    // thickness.
    const panel: AuthoredObject = { ...crate, size: [3, 0.1, 1] };
    const handle = world.objects.create(panel, { rotation: [Math.PI / 2 + 0.05, 0, 0] });
    world.objects.freeze(handle);
    const [solid] = world.map.solidsAt(0, 0);
    // Exactly half a metre each way: the 0.05 by which the panel leans is left out of the solid.
    expect([solid?.minY, solid?.maxY]).toEqual([-0.5, 0.5]);
    expect([solid?.rect.contains(1.4, 0), solid?.rect.contains(0, 0.2)]).toEqual([true, false]);
    world.objects.transform(handle, { rotation: [0.3, 0, 0] });
    // As a ramp the panel becomes several solids like steps, with a single one above each point.
    // Their tops follow the slope: 0.05 + 0.45 × tan(0.3) is about 0.19 at the one end, and about
    // -0.09 at the other.
    for (const z of [-0.45, 0, 0.45]) {
      const [step, ...others] = world.map.solidsAt(0, z).filter(({ rect }) => rect.contains(0, z));
      expect([step?.maxY, others]).toEqual([expect.closeTo(0.05 - z * Math.tan(0.3), 1), []]);
    }

    const leaf = world.objects.create(door, { position: [9, 1, 0] });
    // Once released, the door may be tilted, which a hanging one may not. So small a tilt still
    // gives one solid instead of steps.
    world.objects.release(leaf);
    world.objects.freeze(leaf);
    world.objects.transform(leaf, { rotation: [0.05, 0, 0] });
    expect(world.map.solidsAt(9, 0)).toHaveLength(1);
  });

  it('is removed when it falls off the map', () => {
    // One starts far below the ground, so that it needs no long fall; the other is frozen in place
    // and has to outlast the same three seconds.
    const [lost, kept] = [-50, 0.5].map((y) => world.objects.create(crate, { position: [99, y, 0] }));
    world.objects.freeze(kept!);
    world.run(3);
    expect([lost, kept].map((handle) => world.objects.has(handle!))).toEqual([false, true]);
  });

  it('refuses to be moved to nowhere, and stays as it is', () => {
    const { objects } = world;
    const sign = objects.create(box());
    const leaf = objects.create(door);
    const before = objects.inspect(leaf);
    expect(() => objects.freeze(sign, false)).toThrow('Only dynamic or released definitions can be unfrozen');
    expect(() => objects.freeze(leaf)).toThrow('Use Release to detach a door before freezing');
    expect(() => objects.freeze(objects.create(area))).toThrow(
      'Freeze requires a physical object and boolean',
    );
    // The position is valid and the rotation isn't. Everything must be checked before anything is
    // moved, or the door would end up at [1, 1, 1].
    expect(() => objects.transform(leaf, { position: [1, 1, 1], rotation: [0, 0, 1] })).toThrow(
      'Doors must remain upright; rotate around Y',
    );
    expect(() => objects.transform(leaf, { position: [1, 1, 1], renderScale: [0, 1, 1] })).toThrow(
      'Invalid render scale',
    );
    // Compares the whole snapshot, so a half-applied move would show in any of its values.
    expect(objects.inspect(leaf)).toEqual(before);
  });

  it('can be a door that faces anywhere, and reports where it stands when shut', () => {
    const { objects, doors } = world;
    // Half turns about X and Z with π - 2 about Y are the same pose as a heading of 2, so this
    // door is upright and allowed.
    const leaf = objects.create(door, { position: [0, 1, 0], rotation: [Math.PI, Math.PI - 2, Math.PI] });
    objects.signal(leaf, 'on');
    world.run(0.3);
    expect(doors.list[0]?.fraction).toBeGreaterThan(0.3);
    // The leaf is partly open by now, yet position and rotation are those of the shut door.
    expect(objects.inspect(leaf)).toMatchObject({
      on: true,
      position: [0, 1, 0],
      rotation: [0, expect.closeTo(2), 0],
    });
    objects.transform(leaf, { position: [2, 1, 0], rotation: [0, -3, 0] });
    expect(doors.list[0]?.def).toMatchObject({ position: [2, 1, 0], yaw: expect.closeTo(-3) });
    // Removing the object must take its door and the door's body along.
    objects.remove(leaf);
    expect(doors.list).toEqual([]);
    expect(world.physics?.doorBodies.size).toBe(0);
  });

  it('gets another model without the quarter turn of its asset, which another asset keeps', () => {
    const { objects } = world;
    const handle = objects.create(crate);
    const record = objects.require(handle);
    // Written straight into the record, because no asset named "pack:old" is registered and
    // placing it would be refused.
    record.definition = { ...record.definition, asset: 'pack:old', assetYaw: Math.PI / 2 };
    const replace = (look: object) => objects.action(handle, { type: 'replaceModel', ...look });
    const creator = { label: 'Ruin', size: [1, 1, 3], offset: [0, 0, 0], footprint: [] } as const;
    setAssetFiles(new Map([['pack:ruin', { type: 'model', url: 'ruin.glb', creator }]]), new Map());
    expect(replace({ asset: 'pack:ruin' })).toEqual({ ok: true });
    expect(objects.inspect(handle).definition).toMatchObject({ asset: 'pack:ruin', assetYaw: Math.PI / 2 });
    // An action answers with a reason where `create` would throw.
    expect(replace({ model: 'pkg.missing' })).toMatchObject({ reason: 'Unknown replacement model' });
    expect(replace({ model: 'pkg.model' })).toEqual({ ok: true });
    const { definition } = objects.inspect(handle);
    expect(definition.model).toBe('pkg.model');
    // The keys must be gone altogether: `toHaveProperty` would also find one whose value is
    // undefined.
    expect(definition).not.toHaveProperty('asset');
    expect(definition).not.toHaveProperty('assetYaw');
    expect(world.scene.children).toHaveLength(1);
  });

  it('keeps its looks until another model has loaded', async () => {
    const { objects, presentation, scene } = world;
    const handle = objects.create(crate, { position: [3, 0, 0] });
    const whole = objects.require(handle).node!;
    // Its promise is already fulfilled, but what waits for it runs after the current code, so the
    // time in between can be observed.
    const broken: ObjectVisual = Object.assign(new Object3D(), { ready: Promise.resolve() });
    Object.assign(presentation, { object: () => broken });
    objects.action(handle, { type: 'replaceModel', model: 'pkg.model' });
    // Until then the old looks hang below the new node, and must appear at the same place instead
    // of being moved by 3 metres twice.
    expect(whole.parent).toBe(broken);
    expect(whole.getWorldPosition(new V()).x).toBe(3);
    // Callbacks of a promise run in the order in which they were added, so the swap is done when
    // this goes on.
    await broken.ready;
    expect([whole.parent, scene.children]).toEqual([null, [broken]]);
  });
});

describe('changes', () => {
  it('are emitted even if listeners fail', () => {
    world.events.on('objectChanged', () => {
      throw new Error('Oops');
    });
    // The failure of a listener reaches neither the caller nor the object; it ends up in the log.
    expect(world.objects.has(world.objects.create(area))).toBe(true);
    expect(world.problems).toEqual(['Object event handler failed: Oops']);
  });

  it('of a transaction are emitted when it commits', () => {
    const { objects } = world;
    const handles = objects.transaction(() => {
      const made = [objects.create(area), objects.create(area)];
      expect(world.takeChanges()).toEqual([]);
      // The refused inner transaction doesn't harm the outer one, which still commits both
      // objects.
      expect(() => objects.transaction(() => {})).toThrow('Nested object transactions are unavailable');
      return made;
    });
    expect(handles).toHaveLength(2);
    expect(world.takeChanges()).toEqual(['1 created', '2 created']);
    expect(() =>
      objects.transaction(() => {
        // Takes ID 3 and is undone with the transaction. Its change is dropped, not held for
        // later, so the next object is number 4 and the one thing told.
        objects.create(area);
        throw new Error('Changed my mind');
      }),
    ).toThrow('Changed my mind');
    objects.create(area);
    expect(world.takeChanges()).toEqual(['4 created']);
  });
});
