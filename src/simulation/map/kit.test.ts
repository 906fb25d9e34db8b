/*
 * Checks how a `Kit` turns placed models, blocks and shapes into collision solids, claimed ground,
 * named spots and merged meshes. Solids and spots can be read as soon as something is placed,
 * whereas meshes reach `chunks` only through `finish`. The one-triangle models from `shed` enter
 * through `kitOf`, which fills the library by hand, so nothing has to be loaded. Two stub
 * terrains, one level and one sloping, give ground heights that can be worked out by hand.
 */
import { describe, expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { StaticModel } from '#scene/staticModels/staticModel.ts';
import { Group, type Mesh, MeshBasicMaterial, OrthographicCamera } from '#scene/three.ts';
import { Kit } from './kit.ts';

/**
 * The two axes rise at different rates, so an expected height shows which corner was taken as the
 * lowest.
 */
const slope = { heightAt: (x: number, z: number) => x * 0.1 + z * 0.01 };
const flat = { heightAt: () => 2 };

const paint = new MeshBasicMaterial();
/** A shed of which only the front (+Z) half is solid, with the given vertex count. */
function shed(vertices = 3): StaticModel {
  // One triangle that uses the first, second and last vertex. Larger counts only add zeroed
  // vertices between them, which lets a test choose the size of the vertex list.
  const part = {
    material: paint,
    position: new Float32Array(vertices * 3),
    normal: new Float32Array(vertices * 3),
    uv: new Float32Array(vertices * 2),
    index: Uint32Array.of(0, 1, vertices - 1),
  };
  part.position.set([1, 0, 2, 0, 1, 0, -1, 0, -2]);
  part.normal.set([1, 0, 0]);
  // Half the depth of `size`, and off centre, so a wrong turn moves the solid and a claim can be
  // told from a solid.
  const footprint: StaticModel['footprint'] = [{ x0: -1, x1: 1, z0: 0, z1: 2, ranges: [[0, 3]] }];
  return { id: 'shed', parts: [part], size: { w: 2, d: 4, h: 3 }, footprint, effect: 'metal', tris: 1 };
}
function kitOf(model: StaticModel, terrain: { heightAt(x: number, z: number): number } = flat): Kit {
  const library = new ModelLibrary();
  library.models.set(model.id, model);
  return new Kit(new Group(), undefined, terrain, library);
}

describe('placing a model', () => {
  test('turns its solids, its claim and its drawing alike', () => {
    const kit = kitOf(shed());
    kit.place('shed', 10, 20, Math.PI / 2, { scale: 2 });
    // The solid's centre is at (0, 1) in the model. Scaled by 2 and turned a quarter, it lies 2
    // along +X from (10, 20).
    const [solid] = kit.solidIndex.at(12, 20);
    expect(solid?.rect.cx).toBeCloseTo(12);
    expect(solid?.rect.cz).toBeCloseTo(20);
    expect(solid).toMatchObject({ minY: 2, maxY: 8, effect: 'metal' });
    expect(solid?.rect.contains(13.9, 21.9)).toBe(true);
    expect(solid?.rect.contains(9.9, 20)).toBe(false);
    // The claim covers the whole model, not just its solid half: 4 deep, doubled and turned, it
    // ends at x = 10 + 4 = 14. A reach of 1 from x = 15 just touches that edge, which still counts
    // as free.
    expect(kit.isFree(15, 20, 1, 1)).toBe(true);
    expect(kit.isFree(14.9, 20, 1, 1)).toBe(false);
    kit.finish();
    const corner = new V().fromBufferAttribute(
      (kit.chunks[0] as Mesh).geometry.getAttribute('position') as never,
      0,
    );
    // The first vertex (1, 0, 2) doubles to (2, 0, 4), turns to (4, 0, -2) and lands at (14, 2,
    // 18) on ground of height 2. The tolerance allows for 32-bit floats.
    expect(corner.distanceTo(new V(14, 2, 18))).toBeLessThan(1e-5);
    expect(kit).toMatchObject({ modelCount: 1, trisPlaced: 1, solidCount: 1 });
  });

  test('stands on the lowest ground below it unless it is told a height', () => {
    const kit = kitOf(shed(), slope);
    kit.place('shed', 100, 0);
    // The lowest corner of the 2 by 4 shed is at x = 99, z = -2. Models are not sunk below it,
    // unlike blocks.
    expect(kit.solidIndex.at(100, 1)[0]?.minY).toBeCloseTo(9.9 - 0.02);
    kit.place('shed', 50, 0, 0, { y: 7, effect: 'wood' });
    expect(kit.solidIndex.at(50, 1)[0]).toMatchObject({ minY: 7, effect: 'wood' });
  });

  test('blocks nothing where it does not collide, and fails for what was not loaded', () => {
    const kit = kitOf(shed());
    kit.place('shed', 0, 0, 0, { collide: false });
    expect(kit).toMatchObject({ modelCount: 1, solidCount: 0 });
    expect(kit.isFree(0, 0, 1, 1)).toBe(true);
    expect(() => kit.place('barn', 0, 0)).toThrow('Model "barn" was not loaded (add it to a set in MODELS)');
  });
});

test('records the same with and without a scene', () => {
  const [drawn, headless] = [new Group(), undefined].map((scene) => {
    const kit = new Kit(scene, undefined, slope);
    kit.block(4, 4, 2, 3, 2, { solid: true, yaw: 1 });
    kit.shape('cone', { x: 3, color: 0xff0000 });
    kit.circle(1, 1, 0.2, 5);
    kit.platform(0, 0, 4, 4, 0, 1);
    kit.spot({ x: 1, z: 2 });
    kit.finish();
    return kit;
  });
  // Collision and spawns must not depend on drawing, or a game without a scene would play
  // differently.
  for (const member of ['solidIndex', 'colliderIndex', 'platformIndex', 'spawns', 'solidCount'] as const) {
    expect(headless?.[member]).toEqual(drawn?.[member]);
  }
  expect(headless?.chunks).toEqual([]);
  expect(drawn?.chunks).toHaveLength(1);
  expect(drawn?.chunks[0]?.parent).toBe(drawn?.scene);
});

test('a block stands sunk into the lowest ground below it', () => {
  const kit = new Kit(undefined, undefined, slope);
  // The lowest corner is at x = 8, z = -1, so the ground there is 0.8 - 0.01; the last 0.1 is how
  // deep the block is sunk. A given `base` is used as it is.
  expect(kit.block(10, 0, 4, 3, 2)).toBeCloseTo(0.8 - 0.01 - 0.1);
  expect(kit.block(10, 0, 4, 3, 2, { base: 5 })).toBe(5);
});

test('a wide body finds what stands beside it in another cell', () => {
  const kit = new Kit(undefined, undefined, flat);
  const post = kit.circle(9.3, 4, 0.2, 5);
  // `at` looks up a single point's cell, so it misses the post; `within` takes the body's whole
  // extent, here up to x = 9.5, and finds it.
  expect(kit.colliderIndex.at(7, 4)).toEqual([]);
  expect(kit.colliderIndex.within(7 - 2.5, 4 - 2.5, 7 + 2.5, 4 + 2.5)).toEqual([post]);
});

test('shares the spots that stand in several lists', () => {
  const kit = new Kit(undefined, undefined, slope);
  kit.spot({ x: 10, z: 0 });
  expect(kit.spawns[0]).toBe(kit.interest[0]);
  expect(kit.spawns[0]?.y).toBeCloseTo(1);
  const spot = new V(1, 2, 3);
  // The first two names exist on every plain object, so they would clash with inherited members if
  // anchors were kept in one.
  for (const name of ['constructor', '__proto__', 'pier']) kit.anchor(name, spot);
  kit.anchor('pier', { x: 10, z: 0 });
  expect(kit.anchors.get('constructor')).toEqual([spot]);
  expect(kit.anchors.get('pier')?.[0]).toBe(spot);
  // A spot without a height gets that of the ground, 10 * 0.1 = 1, while a ready vector is kept as
  // the same object.
  expect(kit.anchors.get('pier')?.[1]?.y).toBeCloseTo(1);
});

describe('finishing', () => {
  test('merges the shapes of a square whatever their kind, and starts anew', () => {
    const kit = new Kit(new Group(), undefined, flat);
    kit.box(1, 0, 1, 1, 1, 1);
    kit.shape('roof', { x: 95, sx: 50 });
    kit.shape('disc', { x: -0.5 });
    kit.finish();
    // The box and the roof share a square and merge, 12 + 8 triangles of three vertices each. The
    // disc lies across x = 0, in another square.
    expect(kit.chunks.map((chunk) => (chunk as Mesh).geometry.getAttribute('position').count)).toEqual([
      (12 + 8) * 3,
      16 * 4 * 3,
    ]);
    // Nothing is queued any more, so a second call adds no chunk; later pieces get a new one.
    kit.finish();
    expect(kit.chunks).toHaveLength(2);
    kit.box(1, 0, 1, 1, 1, 1);
    kit.finish();
    expect(kit.chunks).toHaveLength(3);
    // `toString` is inherited by plain objects, so a bare property lookup would wrongly find a
    // shape.
    expect(() => kit.shape('toString' as 'box')).toThrow('No shape is called "toString"');
  });

  test('joins neighbouring squares of models, but never small ones with large', () => {
    const kit = kitOf(shed());
    for (const x of [1, 50, 97]) kit.place('shed', x, 1);
    for (const x of [110, 140]) kit.place('shed', x, 140);
    for (const x of [145, 191]) kit.place('shed', x, 140);
    kit.finish();
    // Each shed has three vertices, so the quotient is the number of sheds in the chunk.
    const chunks = kit.chunks.map((chunk) => [
      (chunk as Mesh).geometry.getAttribute('position').count / 3,
      chunk.userData.largeChunkShadow,
    ]);
    expect(chunks).toEqual([
      [2, false],
      [1, false],
      [2, false],
      [2, true],
    ]);
  });

  test('keeps trees apart from what shelters from the sky, and lets them always cast a shadow', () => {
    const kit = kitOf(shed());
    kit.lib?.models.set('tree', { ...shed(), id: 'tree', foliage: true });
    // The tree comes between the sheds to show that kind, not order of placing, decides what is
    // merged.
    for (const model of ['shed', 'tree', 'shed']) kit.place(model, 1, 1);
    kit.finish();
    expect(kit.chunks.map(({ userData }) => userData)).toEqual([
      { foliage: false, largeChunkShadow: false },
      { foliage: true, largeChunkShadow: true },
    ]);
  });

  test('draws into a wide shadow map only what casts a long enough shadow', () => {
    const kit = kitOf(shed());
    kit.lib?.models.set('bench', { ...shed(4), id: 'bench', size: { w: 2, d: 1, h: 0.9 } });
    kit.place('bench', 1, 1);
    kit.place('shed', 1, 9);
    kit.place('bench', 50, 1);
    kit.place('bench', 1, 5, 0, { y: 5 });
    kit.place('shed', 1, 5, 0, { indoors: true });
    kit.finish();
    const mesh = kit.chunks[0] as Mesh;
    const { drawRange, index } = mesh.geometry;
    /** The first corner of each triangle drawn for a sun at a height, from 0 to 1. */
    const drawn = (width: number, sunHeight: number): number[] => {
      const camera = new OrthographicCamera(-width / 2, width / 2);
      // A point on the unit circle, so looking at the origin gives a sun whose elevation has
      // `sunHeight` as its sine.
      camera.position.set(0, sunHeight, Math.sqrt(1 - sunHeight ** 2));
      camera.lookAt(0, 0, 0);
      camera.updateMatrixWorld();
      const callback = [undefined, mesh, camera, camera, mesh.geometry, undefined, undefined] as never;
      Reflect.apply(mesh.onBeforeShadow, mesh, callback);
      // `onBeforeShadow` shortens the draw range, so what is cut must stand at the end of the
      // index. The copy is taken before `onAfterShadow` restores the range.
      const corners = Array.from(index?.array ?? []).slice(0, drawRange.count);
      Reflect.apply(mesh.onAfterShadow, mesh, callback);
      return corners.filter((_, n) => n % 3 === 0);
    };
    // Each model's first vertex number: benches have 4 vertices, sheds 3. The far bench was placed
    // third but is numbered last, as it stands in another square.
    const [bench, house, raisedBench, furniture, farBench] = [0, 4, 7, 11, 14];
    expect(drawn(400, 0.9)).toEqual([raisedBench, house]);
    // A narrow shadow map shows finer detail and a low sun lengthens shadows, so either way
    // everything is drawn.
    for (const shadows of [drawn(40, 0.9), drawn(400, 0.15)])
      expect(shadows).toEqual([raisedBench, house, bench, farBench, furniture]);
    expect(drawRange.count).toBe(Infinity);
  });

  test.each([
    [65_535, Uint16Array],
    [65_536, Uint32Array],
  ])('numbers %i vertices in %o', (vertices, List) => {
    const kit = kitOf(shed(vertices));
    kit.place('shed', 0, 0);
    kit.finish();
    expect((kit.chunks[0] as Mesh).geometry.index?.array).toBeInstanceOf(List);
  });
});
