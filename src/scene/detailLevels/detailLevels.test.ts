/*
 * Tests which meshes get simplified geometries and which of those is shown at a given distance.
 * `buildDetailLevels` stores the levels under each full geometry, `detailLevelsOf` reads them
 * back, and `useDetailLevels` then replaces each prepared mesh with a `DetailMesh` that holds
 * them. Building therefore has to be awaited before wrapping. The numbers expected in most tests
 * follow from the defaults in `DETAIL`, while the last test passes its own options.
 */
import { describe, expect, test } from 'vitest';
import {
  BoxGeometry,
  BufferAttribute,
  type BufferGeometry,
  Group,
  InstancedMesh,
  Mesh,
  MeshStandardMaterial,
  Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  SkinnedMesh,
  SphereGeometry,
} from '#scene/three.ts';
import { buildDetailLevels, detailLevelsOf, useDetailLevels } from './detailLevels.ts';
import { DetailMesh } from './detailMesh.ts';

const material = new MeshStandardMaterial();
/** A sphere of 2 × 60 × 49 triangles (the degenerate ones at the poles are omitted). */
const sphere = (): BufferGeometry => new SphereGeometry(2, 60, 50);
/**
 * Counts index entries, so a geometry without an index yields 0.
 */
const countOf = ({ index }: BufferGeometry): number => (index?.count ?? 0) / 3;

describe('a detailed model', () => {
  test('gets LODs over the same vertices, once', async () => {
    const geometry = sphere();
    const root = new Group().add(new Mesh(geometry, material), new Mesh(geometry, material));
    // Both meshes pass the first filter because nothing is stored yet. The second is turned away
    // once the first has stored its levels, so the result is 2 and not 4.
    expect(await buildDetailLevels(root)).toBe(2);
    const [half, coarse] = detailLevelsOf(geometry);
    expect(half?.geometry.attributes.position).toBe(geometry.attributes.position);
    expect(half?.geometry.boundingSphere).toBe(geometry.boundingSphere);
    expect(countOf(half?.geometry as BufferGeometry)).toBeLessThanOrEqual(countOf(geometry) * 0.8);
    expect(countOf(coarse?.geometry as BufferGeometry)).toBeLessThan(countOf(geometry) * 0.3);
    expect([half?.from, coarse?.from]).toEqual([14, 36]);
    // The geometry now has stored levels, so a second run finds no candidates.
    expect(await buildDetailLevels(root)).toBe(0);
  });

  test('is welded first where its triangles share no vertices', async () => {
    // `toNonIndexed` gives every triangle its own three vertices, and welding assigns a new
    // indexed geometry to the mesh. The geometry must therefore be read from the mesh afterwards.
    const mesh = new Mesh(sphere().toNonIndexed(), material);
    expect(await buildDetailLevels(new Group().add(mesh))).toBe(2);
    expect(mesh.geometry.index).not.toBeNull();
  });

  test('selects its LOD by screen size, with hysteresis', async () => {
    const mesh = new Mesh(sphere(), material);
    mesh.name = 'ball';
    mesh.position.set(0, 0, -5);
    mesh.scale.setScalar(3);
    const hanging = new Object3D();
    mesh.add(hanging);
    const root = new Group().add(mesh);
    await buildDetailLevels(root);
    // The second call must change nothing: the full mesh now has a `DetailMesh` as its parent, and
    // the simplified geometries have no levels of their own.
    expect(useDetailLevels(useDetailLevels(root))).toBe(root);
    const detail = root.children[0] as DetailMesh;
    expect(root.children).toHaveLength(1);
    expect(detail).toBeInstanceOf(DetailMesh);
    // Three levels are the full mesh plus the two simplified ones. The child moves to the wrapper,
    // or it would vanish along with the full mesh.
    expect([detail.name, detail.levels.length, hanging.parent]).toEqual(['ball', 3, detail]);
    expect(new Set(detail.levels.map(({ object }) => (object as Mesh).material)).size).toBe(1);

    const camera = new PerspectiveCamera();
    /** The level shown at this distance in radii, for a 2 m sphere at scale 3. */
    const shownFrom = (radii: number): number => {
      // One radius is 2 × 3 = 6 m in world space, and the ball's centre is at z = −5.
      camera.position.z = -5 + radii * 6;
      camera.updateMatrixWorld();
      // `update` reads world matrices only, so the camera's and the model's must both be current
      // before it runs.
      root.updateMatrixWorld();
      detail.update(camera);
      return detail.levels.findIndex(({ object }) => object.visible);
    };
    // Level 1 starts at 14 radii but is held down to 14 × 0.92 = 12.88. Thus 13 shows level 0 on
    // the way out, level 1 on the way back, and level 0 again after 12.8.
    expect([10, 13, 14.1, 13, 12.8, 13].map(shownFrom)).toEqual([0, 0, 1, 1, 0, 0]);
    // Level 2 is held down to 36 × 0.92 = 33.12, so 34 keeps it and 33 does not.
    expect([50, 34, 33, 10].map(shownFrom)).toEqual([2, 2, 1, 0]);
    camera.zoom = 2;
    // Zoom divides the distance: 20 / 2 = 10 radii, which is nearer than the first threshold.
    expect(shownFrom(20)).toBe(0);
  });
});

test.each<[string, () => Mesh]>([
  ['a simple mesh', () => new Mesh(new SphereGeometry(1, 20, 20), material)],
  ['a skinned one', () => new SkinnedMesh(sphere(), material)],
  ['many at once', () => new InstancedMesh(sphere(), material, 3)],
  ['one of several materials', () => new Mesh(sphere(), [material, material])],
  [
    'one that changes its shape',
    () => {
      const geometry = sphere();
      geometry.morphAttributes.position = [geometry.attributes.position as BufferAttribute];
      return new Mesh(geometry, material);
    },
  ],
  [
    'one with odd numbers',
    () => {
      // The triangle count is still high enough, so this mesh passes the first filter. It is the
      // integer position array that makes `simplifyGeometry` return 0.
      const geometry = sphere();
      const { count } = geometry.attributes.position as BufferAttribute;
      return new Mesh(
        geometry.setAttribute('position', new BufferAttribute(new Int16Array(count * 3), 3)),
        material,
      );
    },
  ],
  ['a flat box', () => new Mesh(new BoxGeometry(1, 1, 1), material)],
])('leaves %s alone', async (_name, make) => {
  const root = new Group().add(make());
  expect(await buildDetailLevels(root)).toBe(0);
  expect(useDetailLevels(root).children[0]).not.toBeInstanceOf(DetailMesh);
});

test('a level that saves too little is left out, and the next one is still made', async () => {
  const root = new Group().add(new Mesh(new PlaneGeometry(1, 1, 40, 40), material));
  const levels = [
    { keep: 0.95, error: 0.01, from: 5 },
    { keep: 0.1, error: 0.1, from: 9 },
  ];
  // The plane has 3200 triangles. A target of 95% stays above the 80% limit, so that level is
  // skipped, and the next is compared with the full count again.
  expect(await buildDetailLevels(root, { minTriangles: 100, levels, worthwhile: 0.8 })).toBe(1);
  expect(detailLevelsOf((root.children[0] as Mesh).geometry)[0]?.from).toBe(9);
});
