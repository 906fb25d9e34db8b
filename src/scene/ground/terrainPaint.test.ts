/*
 * Checks how painted squares become vertex weights, and how the base surface applies without
 * paint. Both updates run on the same geometry, so the second also has to overwrite the first.
 */
import { expect, it } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import type { TerrainSurface } from '#content/documents/terrainGrid.ts';
import { BufferAttribute, BufferGeometry } from '#scene/three.ts';
import { updateTerrainPaint } from './terrainPaint.ts';

it('mixes the surfaces of the squares around each sample', () => {
  const { terrain } = newMap({ size: 16 }).data;
  const paint = new Array<TerrainSurface>(17 * 17).fill('grass');
  // Square 0 touches the first three vertices below, which have one, four and two squares around
  // them.
  paint[0] = 'rock';
  // No cell starts in the last column.
  paint[16] = 'snow';
  const geometry = new BufferGeometry();
  const corners = [-8, 0, -8, -7, 0, -7, -7, 0, -8, 8, 0, -8, 0, 0, 0];
  geometry.setAttribute('position', new BufferAttribute(Float32Array.from(corners), 3));
  const weights = (name: string): number[] =>
    [0, 1, 2, 3, 4].map((vertex) => {
      // Component 1 of A is grass and component 0 of B is rock. Rounding hides the byte storage:
      // 0.25 is kept as 64/255 and reads 0.3.
      const attribute = geometry.getAttribute(name);
      return Number(attribute.getComponent(vertex, name.endsWith('A') ? 1 : 0).toFixed(1));
    });

  updateTerrainPaint(geometry, { ...terrain, paint, textureScale: 2 });
  expect(weights('surfaceWeightsA')).toEqual([0, 0.7, 0.5, 1, 1]);
  expect(weights('surfaceWeightsB')).toEqual([1, 0.3, 0.5, 0, 0]);
  expect(geometry.getAttribute('uv').getX(1)).toBe(-3.5);

  updateTerrainPaint(geometry, { ...terrain, surface: 'rock' });
  expect(weights('surfaceWeightsB')).toEqual([1, 1, 1, 1, 1]);
});
