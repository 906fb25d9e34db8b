import { expect, it } from 'vitest';
import { type BufferGeometry, Mesh, PlaneGeometry, Vector3 } from '#scene/three.ts';
import { tileGround } from './groundTiles.ts';

it('draws every triangle of the ground once, each inside the bounds of its tile', () => {
  const plane = new PlaneGeometry(500, 300, 50, 30).rotateX(-Math.PI / 2).toNonIndexed();
  const tiles = tileGround(new Mesh(plane)).children as Mesh<BufferGeometry>[];
  expect(tiles.length).toBeGreaterThan(6);

  const drawn = tiles.flatMap(({ geometry }) => Array.from(geometry.index?.array ?? []));
  expect(drawn.toSorted((a, b) => a - b)).toEqual(Array.from(drawn.keys()));
  expect(drawn).toHaveLength(plane.getAttribute('position').count);
  const corner = new Vector3();
  for (const { geometry } of tiles) {
    const { center, radius = 0 } = geometry.boundingSphere ?? {};
    expect(radius).toBeLessThan(140);
    for (const vertex of geometry.index?.array ?? []) {
      corner.fromBufferAttribute(plane.getAttribute('position'), vertex);
      if (!center || center.distanceTo(corner) > radius + 1e-6) expect.fail(`Vertex ${vertex} lies outside`);
    }
  }
});
