import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import {
  avoidWallsAround,
  floorBelow,
  keepAboveFloor,
  roomAbove,
} from '#simulation/controls/cameraClearance.ts';
import type { CameraContext, CameraController } from '#simulation/controls/cameraController.ts';
import { toVectorTuple } from './vectors.ts';

/** In metres: the camera's offset behind and above the body, and the height of its target. */
const BACK = 2.5;
const ABOVE = 1.8;
const TARGET_HEIGHT = 0.45;
/** Metres: a lying body, below the target. */
const BODY_DROP = 0.2;
const BODY_WIDTH = 0.4;
/** How much further away it is from a wreck, in radii of the vehicle. */
const WRECK_DISTANCE = 1.5;
/** Minimum distance from walls and the ground, in metres. */
const CLEARANCE = 0.2;
/** Metres. With less room behind the body, the camera looks from another side. */
const MIN_DISTANCE = 0.75;
/** Metres to which a body may then approach the camera before that cuts. */
const MIN_KEPT_DISTANCE = 0.4;
/**
 * The sides in the order of preference, in radians from behind the body. Each takes up to 7 of the 64 queries that a
 * camera may make in a frame.
 */
const SIDES = [0, 1, -1, 2, -2, 3, -3, 4].map((eighth) => (eighth * Math.PI) / 4);
/** Metres that a body sinks when it falls to the ground. */
const MAX_FALL = 1;
/** How far a body may move from the camera before that follows, and how far before it cuts, in usual distances. */
const FOLLOW_FROM = 1.3;
const CUT_FROM = 4;

type DeathState = { position?: number[] };

/**
 * Looks down from behind at the dead character, or at the wreck of its vehicle when there is no body. The camera stays
 * where it is while it sees a falling body.
 */
export const DEATH_CAMERA: CameraController<DeathState> = Object.freeze<CameraController<DeathState>>({
  apiVersion: 1,
  label: 'Death view',
  aim: 'none',
  dead: true,
  activate(_context, state) {
    delete state.position;
  },
  update(context, state) {
    const { actor, corpse, wreck, fov } = context;
    const pivot = new V(...(corpse ?? wreck ?? actor).position);
    // A body may float below a jetty. One without any room above lies on the floor, and partly in it.
    pivot.y += roomAbove(context, pivot, TARGET_HEIGHT) || TARGET_HEIGHT;
    const distance = Math.hypot(BACK, ABOVE) + (!corpse && wreck ? wreck.radius * WRECK_DISTANCE : 0);
    const position =
      samePlace(context, pivot, distance, state.position) ?? findPlace(context, pivot, distance);
    state.position = position.toArray();
    return {
      position: toVectorTuple(position),
      target: toVectorTuple(pivot),
      fov,
      body: false,
      hands: false,
    };
  },
});

/** The last place, or one nearer to a body that moves away; undefined if the body is not visible from there. */
function samePlace(
  context: CameraContext,
  pivot: V,
  distance: number,
  last: readonly number[] | undefined,
): V | undefined {
  if (!last) return undefined;
  const position = new V().fromArray(last);
  const length = position.distanceTo(pivot);
  if (length < MIN_KEPT_DISTANCE || length > distance * CUT_FROM) return undefined;
  position.lerp(pivot, Math.max(0, 1 - (distance * FOLLOW_FROM) / length));
  keepAboveFloor(context, position, CLEARANCE);
  return isBodyVisible(context, pivot, position) ? position : undefined;
}

/** Whether nothing wider than a post hides a lying body. */
function isBodyVisible(context: CameraContext, pivot: V, position: V): boolean {
  const away = position.clone().sub(pivot).setY(0).normalize();
  const isVisible = (aside: number): boolean => {
    const part = new V(pivot.x - away.z * aside, pivot.y - BODY_DROP, pivot.z + away.x * aside);
    return isClear(context, part, position);
  };
  return isVisible(0) || (isVisible(-BODY_WIDTH / 2) && isVisible(BODY_WIDTH / 2));
}

/** The first place with enough room from which the body is visible before and after its fall, else the roomiest. */
function findPlace(context: CameraContext, pivot: V, distance: number): V {
  const body = pivot.clone().setY(pivot.y - BODY_DROP);
  const lying = pivot.clone();
  lying.y = clamp(floorBelow(context, pivot) + TARGET_HEIGHT, pivot.y - MAX_FALL, pivot.y) - BODY_DROP;
  // Below a table or a jetty, the camera looks from the side instead of from within the body.
  const above = roomAbove(context, pivot, ABOVE);
  let roomiest = pivot;
  let most = 0;
  for (const side of SIDES) {
    const yaw = context.actor.yaw + side;
    const away = new V(Math.sin(yaw) * BACK, above, Math.cos(yaw) * BACK).normalize();
    const wall = context.ray(toVectorTuple(pivot), toVectorTuple(away), distance + CLEARANCE);
    const room = wall ? Math.max(CLEARANCE, wall.distance - CLEARANCE) : distance;
    const position = pivot.clone().addScaledVector(away, room);
    avoidWallsAround(context, position, yaw);
    keepAboveFloor(context, position, CLEARANCE);
    const isVisible = isClear(context, lying, position) && isClear(context, body, position);
    if (room >= MIN_DISTANCE && isVisible) return position;
    if (room <= most) continue;
    most = room;
    roomiest = position;
  }
  return roomiest;
}

function isClear(context: CameraContext, from: V, to: V): boolean {
  const way = to.clone().sub(from);
  const length = way.length();
  return length === 0 || !context.ray(toVectorTuple(from), toVectorTuple(way.divideScalar(length)), length);
}
