import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { PerspectiveCamera, Quaternion } from '#scene/three.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { CameraTestWorld } from './testing/cameraTestWorld.ts';

const FRAME = 1 / 60;
const camera = new PerspectiveCamera(72, 16 / 9, 0.05, 1500);

interface Leap {
  readonly first: Partial<CharacterInput>;
  readonly next: Partial<CharacterInput>;
  readonly jumps?: boolean;
  /** Metres from the ground to the feet, over the sea. */
  readonly drop?: number;
}

test.each<[string, Leap]>([
  ['a jump ends a lean', { first: { lean: -1 }, next: {}, jumps: true }],
  ['sprinting ends a lean', { first: { lean: -1 }, next: { sprint: true, moveY: 1 } }],
  ['someone jumps off a step', { first: { moveY: 1 }, next: {}, jumps: true }],
  ['someone falls into the water', { first: {}, next: {}, drop: 10 }],
])('the view moves on gradually when %s', (_, { first, next, jumps, drop = 0 }) => {
  const map = kitMap((kit) => kit.platform(0, -6, 6, 6, 0, 0.5), { heightAt: () => -drop, ocean: drop > 0 });
  const world = new CameraTestWorld(map);
  const { me, view } = world;
  me.pos.set(0, 0, -1.85);
  if (drop > 0) me.setState('air');
  Object.assign(me.input, first);

  let furthest = 0;
  let widest = 0;
  for (let frame = 0; frame < 90; frame++) {
    if (frame === 20) Object.assign(me.input, next);
    if (frame === 20 && jumps) me.jump();
    const feet = me.pos.clone();
    const eye = camera.position.clone();
    const rotation = new Quaternion().copy(camera.quaternion);
    world.pass(FRAME);
    view.look(me, 0, 0, 0.01);
    view.apply(me, camera, FRAME);
    if (frame === 0) continue;
    const walked = Math.hypot(me.pos.x - feet.x, me.pos.z - feet.z);
    furthest = Math.max(furthest, camera.position.distanceTo(eye) - walked);
    widest = Math.max(widest, camera.quaternion.angleTo(rotation));
  }
  expect(furthest).toBeLessThan(0.3);
  expect(widest).toBeLessThan(0.04);
  expect(camera.position.distanceTo(me.eyeWorld(new V()))).toBeLessThan(0.01);
});
