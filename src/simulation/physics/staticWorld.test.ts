import { describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { Kit } from '../map/kit.ts';
import { kitMap } from '../testing/kitMap.ts';
import { GROUPS } from './collisionGroups.ts';
import type { Physics } from './physics.ts';
import { loosePhysics, pass } from './testing/looseWorld.ts';

/** The height of the highest collider at a point. */
function topAt({ R, rw }: Physics, x: number, z: number): number | undefined {
  const ray = new R.Ray({ x, y: 50, z }, { x: 0, y: -1, z: 0 });
  const hit = rw.castRay(ray, 100, true, undefined, GROUPS.static);
  return hit ? 50 - hit.timeOfImpact : undefined;
}

const triangles = (...corners: number[]) => ({
  vertices: new Float32Array(corners),
  indices: Uint32Array.from(corners.slice(0, corners.length / 3).keys()),
});

describe('the static world', () => {
  it('stands where the map says, from the first moment', async () => {
    const map = kitMap(
      (kit) => {
        kit.solid(4, 4, 1, 4, Math.PI / 2, 0, 3);
        kit.solid(-4, 4, 2, 2, 0, 1, 1);
        kit.solid(0, 8, 2, 2, 0, 0, 2).dynamicDoor = { id: 'door' };
        kit.circle(-4, -4, 0.5, 2.5);
        kit.circle(0, -8, 0.5, -3);
        kit.platform(4, -4, 2, 2, 0, 1.5);
      },
      { heightAt: (x) => x / 10 },
    );
    const { physics } = await loosePhysics(map);
    const tops: [x: number, z: number, top: number][] = [
      // Rotated, a wall of 1 × 4 m is 4 m wide and 1 m deep.
      ...([
        [5.9, 4, 3],
        [4, 4.6, 0.4],
      ] as [number, number, number][]),
      // A solid without height is 0.1 m thick.
      [-4, 4, 1.1],
      // A door leaf has its own body.
      [0, 8, 0],
      [-4.4, -4, 2.5],
      // A post whose top is below ground.
      [0, -8, 0],
      [4.9, -4, 1.5],
      [15.9, 15.9, 1.59],
    ];
    for (const [x, z, top] of tops) expect(topAt(physics, x, z), `${x}, ${z}`).toBeCloseTo(top, 4);
  });

  it('keeps a block whole in the chunk of its centre', async () => {
    const map = kitMap((kit) => {
      kit.solid(159, 0, 6, 2, 0, 0, 2);
      kit.solid(-1, 0, 6, 2, 0, 0, 2);
      kit.platform(-5, -5, 2, 2, 0, 1);
    });
    const { physics } = await loosePhysics(map);
    expect([...physics.chunks.keys()]).toEqual(['0,0', '-1,0', '-1,-1']);
    expect(topAt(physics, 161.5, 0)).toBeCloseTo(2);
  });

  it('covers bounds that are no whole number of cells', async () => {
    const { physics } = await loosePhysics(
      kitMap(() => {}, { size: 50.5, heightAt: (x, z) => x / 5 + z / 9 }),
    );
    expect(topAt(physics, 51.4, 51.4)).toBeCloseTo(51.4 / 5 + 51.4 / 9, 4);
    expect(topAt(physics, 51.6, 0)).toBeUndefined();
  });

  it('takes the ground and the meshes of a document as they are', async () => {
    const terrain = triangles(-9, 0, -9, -9, 0, 9, 9, 2, -9, 9, 2, -9, -9, 0, 9, 9, 2, 9);
    const roof = triangles(0, 5, 0, 0, 5, 4, 4, 5, 0).vertices;
    const staticMeshes = { physics: [roof, new Float32Array()] } as unknown as BuiltMap['staticMeshes'];
    const map = kitMap(() => {}, { staticMeshes, terrainTriangles: () => terrain });
    const { physics } = await loosePhysics(map);
    expect(topAt(physics, 1, 1)).toBeCloseTo(5);
    expect(topAt(physics, -4.5, 1)).toBeCloseTo(0.5);
    expect(topAt(physics, 12, 0)).toBeUndefined();
  });

  it('lets things slide over the ground without a bump', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}, { size: 30 }));
    const crate = physics.addProp('pallet', new V(-20, 0, 0.3));
    crate.body.setLinvel({ x: 9, y: 0, z: 0 }, true);
    let highest = 0;
    for (let step = 0; step < 120; step++) {
      pass(physics, 1 / 60);
      if (step > 10) highest = Math.max(highest, crate.body.translation().y);
    }
    expect(highest).toBeLessThan(0.08);
  });
});

describe('a kit placed while the world runs', () => {
  const kit = new Kit(undefined, undefined, { heightAt: () => 0 });
  kit.solid(3, 0, 1, 4, Math.PI / 2, 0, 3);
  kit.platform(-3, 0, 2, 2, 0, 1);

  it('stands until its colliders are taken out', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    const colliders = physics.addStaticKit(kit);
    pass(physics, 0.1);
    expect([topAt(physics, 4.9, 0), topAt(physics, -3, 0)]).toEqual([expect.closeTo(3), expect.closeTo(1)]);
    for (const collider of colliders) physics.rw.removeCollider(collider, true);
    pass(physics, 0.1);
    expect(topAt(physics, 4.9, 0)).toBeCloseTo(0);
  });

  it('leaves nothing behind when a part of it fails', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    const before = physics.rw.colliders.len();
    const broken = { ...kit, platformIndex: { cells: new Map([[0, [{}]]]) } } as unknown as Kit;
    expect(() => physics.addStaticKit(broken)).toThrow(TypeError);
    expect(physics.rw.colliders.len()).toBe(before);
  });
});
