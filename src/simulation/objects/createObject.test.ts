/*
 * Checks that placing an object either succeeds whole or changes nothing. Between them the tests
 * look for leftovers among the records, scene nodes, physics bodies, changes told, replication
 * entries and indexed solids. One world serves all the cases, so whatever one placement left
 * behind would also upset the cases after it.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import type { AuthoredObject } from '#content/definitions/objectDefinition.ts';
import { BUILTIN_OBJECTS } from '#content/definitions/objectDefinitions.ts';
import type { Placement } from './createObject.ts';
import { ObjectTestWorld } from './testing/objectTestWorld.ts';

const { 'engine.crate': crate, 'engine.lamp': lamp, 'engine.trigger': area } = BUILTIN_OBJECTS;
const box = (changes: Partial<AuthoredObject> = {}): AuthoredObject => ({
  label: 'Box',
  size: [1, 2, 0.2],
  color: 0x808080,
  ...changes,
});
const door = box({ components: { door: {} } });

let world: ObjectTestWorld;
beforeAll(async () => {
  world = await ObjectTestWorld.create();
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
    // Compared with the count before instead of zero, so bodies that the world has of its own
    // don't matter.
    const bodies = world.physics?.rw.bodies.len();
    // Given an Error, `toThrow` compares the whole message; a plain string would also match a part
    // of a longer one.
    expect(() => world.objects.create(definition, placement as Placement)).toThrow(new Error(problem));
    expect(world.objects.all()).toEqual([]);
    expect(world.scene.children).toEqual([]);
    expect(world.physics?.rw.bodies.len()).toBe(bodies);
    expect(world.told()).toEqual([]);
  });

  it('leaves nothing behind when something fails on the way', () => {
    const { presentation } = world;
    const bodies = world.physics?.rw.bodies.len();
    const node = presentation.node;
    // Showing the object comes after its body is made, so this failure strikes when there is
    // already something to take apart.
    presentation.node = () => {
      throw new Error('No more nodes');
    };
    expect(() => world.objects.create(crate)).toThrow('No more nodes');
    expect(() => world.objects.create(box())).toThrow('No more nodes');
    // Put back before the checks, because the world is shared.
    presentation.node = node;
    expect(world.objects.all()).toEqual([]);
    expect(world.physics?.rw.bodies.len()).toBe(bodies);
    expect(world.replicated.size).toBe(0);
    expect(world.map.solidIndex.cells.size).toBe(0);
  });
});
