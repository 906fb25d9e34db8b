/*
 * Frames boxes of very different proportions with `frameModel`, then projects their vertices
 * through the camera and checks the extent in normalised device coordinates, where the picture
 * runs from −1 to 1.
 */
import { expect, test } from 'vitest';
import { Box3, BoxGeometry, Mesh, PerspectiveCamera } from '#scene/three.ts';
import { sampleVertices } from '../../sampleVertices.ts';
import { frameModel } from './frameModel.ts';

test.each([
  ['a cartridge', 0.01, 0.01, 0.05],
  ['a lamp post', 0.2, 6, 0.2],
  ['a runway', 30, 0.1, 900],
])('%s spans the same part of its picture, and is not clipped', (_name, width, height, depth) => {
  const model = new Mesh(new BoxGeometry(width, height, depth));
  // Off the origin, so that centring has to come from the framing.
  model.position.set(7, -3, 2);
  const camera = new PerspectiveCamera(35, 4 / 3);
  frameModel(camera, model);
  camera.updateMatrixWorld();
  const picture = new Box3();
  sampleVertices(model, (point) => picture.expandByPoint(point.project(camera)));
  const { min, max } = picture;
  // Only the tighter axis reaches the limit, hence the larger of the two.
  expect(Math.max(max.x, max.y)).toBeCloseTo(0.86, 2);
  expect(Math.min(min.x, min.y)).toBeCloseTo(-0.86, 2);
  expect(Math.max(max.z, -min.z)).toBeLessThan(1);
});
