import { V } from '#core/vector.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import { listOf } from './vectors.ts';

/** Metres from the body: behind it, above it, and from the ground to what the camera looks at. */
const BACK = 2.5;
const ABOVE = 1.8;
const MIDDLE = 0.45;
/** Metres that the camera keeps from walls and from the ground. */
const CLEARANCE = 0.2;

/** Looks down at who died, from behind. */
export const DEATH_CAMERA: CameraController = Object.freeze<CameraController>({
  apiVersion: 1,
  label: 'Death view',
  aim: 'none',
  dead: true,
  update(context) {
    const { actor, corpse, fov } = context;
    const pivot = new V(...(corpse ?? actor).position);
    pivot.y += MIDDLE;
    const away = new V(Math.sin(actor.yaw) * BACK, ABOVE, Math.cos(actor.yaw) * BACK);
    const distance = away.length();
    away.normalize();
    const wall = context.ray(listOf(pivot), listOf(away), distance + CLEARANCE);
    const room = wall ? Math.max(CLEARANCE, wall.distance - CLEARANCE) : distance;
    const position = pivot.clone().addScaledVector(away, room);
    const ground = context.groundHeight(position.x, position.z, position.y);
    position.y = Math.max(position.y, ground + CLEARANCE);
    return { position: listOf(position), target: listOf(pivot), fov, body: false, hands: false };
  },
});
