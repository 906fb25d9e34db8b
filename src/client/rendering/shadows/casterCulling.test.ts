/*
 * Sets up one camera and one shadow box, then asks the shadow's own frustum which boxes would be
 * drawn. All cases share this setup, so the order of the steps before them matters.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { BoxGeometry, DirectionalLight, Mesh, PerspectiveCamera } from '#scene/three.ts';
import { placeCascade } from './cascades.ts';
import { CasterCulling } from './casterCulling.ts';

const camera = new PerspectiveCamera(60, 1, 0.1, 500);
camera.position.set(0, 2, 0);
// Also refreshes the inverse world matrix, from which `serve` builds the view planes.
camera.updateMatrixWorld();
/** The light comes from behind the camera, at 45°. */
const towardsLight = new V(0, 1, 1).normalize();
const light = new DirectionalLight();
placeCascade(light, new V(0, 2, -50), 100, towardsLight);
// The shadow camera is aimed from the world matrices of the light and its target, so both must be
// current before `updateMatrices`.
light.updateMatrixWorld();
light.target.updateMatrixWorld();
const culling = CasterCulling.for(light);
light.shadow.updateMatrices(light);
culling.serve(camera, camera.position, new V(0, 0, -1), 0, 100, towardsLight.clone().negate());

// The box at height 40 has 72 m to fall to the floor at -30, so at 45° its shadow moves 72 m
// forward and passes the camera 20 m ahead. The low one moves 32 m forward, too little from 60 m
// behind.
test.each([
  ['in sight', [0, 0, -30], true],
  ['behind the camera, high enough to throw its shadow before it', [0, 40, 20], true],
  ['behind the camera and low', [0, 0, 60], false],
  ['far aside', [90, 0, -20], false],
  ['outside the map’s box', [0, 0, -400], false],
])('a box %s is drawn into the map: %s → %s', (_, [x, y, z], drawn) => {
  const box = new Mesh(new BoxGeometry(4, 4, 4));
  box.position.set(x!, y!, z!);
  box.updateMatrixWorld();
  // `getFrustum` now returns the culling object, so this takes the same way as a caller that asks
  // the shadow for its frustum.
  expect(light.shadow.getFrustum().intersectsObject(box)).toBe(drawn);
});
