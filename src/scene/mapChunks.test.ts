/*
 * Runs a table of chunks through both shadow modes: `large` must give the row's own answer, `all`
 * must give true for every row.
 */
import { expect, test } from 'vitest';
import { chunkCastsShadow } from './mapChunks.ts';
import { BoxGeometry, Group, Mesh } from './three.ts';

/**
 * The cube's half diagonal equals `radius`: for 25 the edge is about 28.87, and 14.43 × √3 = 25.
 */
function chunk(radius: number, userData = {}): Mesh {
  const mesh = new Mesh(
    new BoxGeometry((radius * 2) / Math.sqrt(3), (radius * 2) / Math.sqrt(3), (radius * 2) / Math.sqrt(3)),
  );
  // A new geometry has no bounding sphere, and an unknown radius counts as large, so without this
  // the small chunk would cast too.
  mesh.geometry.computeBoundingSphere();
  return Object.assign(mesh, { userData });
}

test.each([
  ['a small one', chunk(10), false],
  ['a large one', chunk(25), true],
  ['a small block placed live', chunk(10, { structuralShadow: true }), true],
  ['a small one marked as large', chunk(10, { largeChunkShadow: true }), true],
  ['a large one marked as small', chunk(25, { largeChunkShadow: false }), false],
  ['one without geometry', new Group(), true],
])('where only large chunks cast shadows: %s', (_, node, casts) => {
  expect(chunkCastsShadow(node, 'large')).toBe(casts);
  expect(chunkCastsShadow(node, 'all')).toBe(true);
});
