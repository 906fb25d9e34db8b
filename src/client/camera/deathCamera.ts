import { V } from '#core/vector.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import { toVectorTuple } from './vectors.ts';

/** In metres: the camera's offset behind and above the body, and the height of its target. */
const BACK = 2.5;
const ABOVE = 1.8;
const TARGET_HEIGHT = 0.45;
/** How much further away it is from a wreck, in radii of the vehicle. */
const WRECK_DISTANCE = 1.5;
/** Minimum distance from walls and the ground, in metres. */
const CLEARANCE = 0.2;

/** Looks down from behind at the dead character, or at the wreck of its vehicle when there is no body. */
export const DEATH_CAMERA: CameraController = Object.freeze<CameraController>({
  apiVersion: 1,
  label: 'Death view',
  aim: 'none',
  dead: true,
  update(context) {
    const { actor, corpse, wreck, fov } = context;
    const pivot = new V(...(corpse ?? wreck ?? actor).position);
    pivot.y += TARGET_HEIGHT;
    const away = new V(Math.sin(actor.yaw) * BACK, ABOVE, Math.cos(actor.yaw) * BACK);
    const distance = away.length() + (!corpse && wreck ? wreck.radius * WRECK_DISTANCE : 0);
    away.normalize();
    const wall = context.ray(toVectorTuple(pivot), toVectorTuple(away), distance + CLEARANCE);
    const room = wall ? Math.max(CLEARANCE, wall.distance - CLEARANCE) : distance;
    const position = pivot.clone().addScaledVector(away, room);
    const ground = context.groundHeight(position.x, position.z, position.y);
    position.y = Math.max(position.y, ground + CLEARANCE);
    return {
      position: toVectorTuple(position),
      target: toVectorTuple(pivot),
      fov,
      body: false,
      hands: false,
    };
  },
});
