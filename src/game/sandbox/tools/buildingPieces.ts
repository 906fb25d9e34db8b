// Building pieces are fixed objects that people can stand on. They go on a grid, where they may touch.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { assetCollision, creatorAsset, solidBoxes } from '#content/documents/creatorProps.ts';
import { nearestQuarterTurn, QUARTER_TURN } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Quaternion } from '#scene/three.ts';
import type { Solid } from '#simulation/map/mapRecord.ts';
import type { ObjectRecord } from '#simulation/objects/state/objectRecord.ts';
import { isUpright, orientation, quaternionToEuler } from '#simulation/objects/state/pose.ts';

/** Metres by which neighbours may overlap. */
const MAX_OVERLAP = 0.05;
/** Metres. A piece whose centre of mass is further from its middle has a high side. */
const MAX_MASS_OFFSET = 0.2;
/** Radians. A piece that is tilted further doesn't stand on the grid. */
const MAX_TILT = 0.1;

/** Metres from a floor's edge within which aiming at its top continues it. */
const EDGE_REACH = 0.5;
/** Metres from a floor's edge to behind a wall on it. */
const BEHIND_EDGE = 0.2;
/** Metres by which the aimed point may be outside the floor that is aimed at. */
const AIM_TOLERANCE = 0.1;

export const SIDES = [new V(1, 0, 0), new V(-1, 0, 0), new V(0, 0, 1), new V(0, 0, -1)];

const UP = new V(0, 1, 0);
const origin = new V();

/** The piece's step on the grid, in metres; undefined for anything that is no building piece. */
export function pieceStep(definition: ObjectDefinition | undefined): number | undefined {
  if (definition?.physics.mode !== 'fixed' || assetCollision(definition) !== 'footprint') return undefined;
  return creatorAsset(definition.asset ?? '').creator.snap || undefined;
}

/**
 * The yaw of a new piece with this centre: its front faces whoever places it. Next to the high side of another half of a
 * gable or roof, it faces the other way, to continue down the other side.
 */
export function pieceFacing(
  { objects }: World,
  definition: ObjectDefinition,
  centre: V,
  creatorYaw: number,
): number {
  const yaw = nearestQuarterTurn(creatorYaw + Math.PI);
  const next = stepToHighSide(definition);
  if (!next) return yaw;
  const before = centre.clone().sub(next.clone().applyAxisAngle(UP, yaw));
  for (const { definition: other, position, rotation } of objects.records.values()) {
    if (other.asset !== definition.asset || before.distanceTo(origin.fromArray(position)) > MAX_OVERLAP)
      continue;
    const reached = origin.add(next.clone().applyQuaternion(orientation(rotation)));
    if (reached.distanceTo(centre) < MAX_OVERLAP) return yaw + Math.PI;
  }
  return yaw;
}

/** From a piece's centre to that of its neighbour at the high side; undefined for a level piece. */
function stepToHighSide(definition: ObjectDefinition): V | undefined {
  const { size } = definition;
  const centreOfMass = new V();
  let volume = 0;
  for (const { x, z, width, depth, high } of solidBoxes(definition)) {
    const below = width * depth * high;
    volume += below;
    centreOfMass.add(origin.set(x, 0, z).multiplyScalar(below));
  }
  centreOfMass.divideScalar(volume);
  if (centreOfMass.length() < MAX_MASS_OFFSET) return undefined;
  const isAlongX = Math.abs(centreOfMass.x) > Math.abs(centreOfMass.z);
  return isAlongX
    ? new V(Math.sign(centreOfMass.x) * size[0], 0, 0)
    : new V(0, 0, Math.sign(centreOfMass.z) * size[2]);
}

/** The size along the world's axes after a turn by quarter turns. */
const turnedSize = ([width, height, depth]: Vector3Tuple, yaw: number): Vector3Tuple =>
  Math.round(yaw / QUARTER_TURN) % 2 === 0 ? [width, height, depth] : [depth, height, width];

/** The floor of this thickness that is aimed at. Those of the map's own buildings are thicker, and off the grid. */
const floorAt = ({ map }: World, { x, y, z }: V, thickness: number): Solid | undefined =>
  map.solidsAt(x, z).find(({ rect, minY, maxY, walkable }) => {
    const isFloor = walkable && Math.abs(maxY - minY - thickness) < MAX_OVERLAP / 2;
    const isLevel = y > minY - AIM_TOLERANCE && y < maxY + AIM_TOLERANCE;
    return isFloor && isLevel && rect.contains(x, z, AIM_TOLERANCE);
  });

/**
 * Where a new floor continues the one that is aimed at, level with it: beyond the nearest edge that has nothing beside it.
 * Undefined away from such an edge, and for other pieces.
 */
export function floorBeside(
  world: World,
  definition: ObjectDefinition,
  aimed: V,
  creatorYaw: number,
): V | undefined {
  const step = pieceStep(definition);
  const [width, height, depth] = turnedSize(definition.size, creatorYaw);
  if (!step || height >= Math.min(width, depth) || stepToHighSide(definition)) return undefined;
  const floor = floorAt(world, aimed, height);
  if (!floor) return undefined;
  const { rect, minY, maxY } = floor;
  const above = aimed.clone().setY(maxY + AIM_TOLERANCE);
  const onGrid = (coordinate: number): number => Math.round(coordinate / step) * step;
  return SIDES.map((side) => {
    const { along, across } = rect.toLocal(rect.cx + side.x, rect.cz + side.z);
    const reach = Math.abs(along) * rect.halfLen + Math.abs(across) * rect.halfWid;
    const toEdge = reach - (aimed.x - rect.cx) * side.x - (aimed.z - rect.cz) * side.z;
    const toMiddle = toEdge + Math.abs(side.x * width + side.z * depth) / 2;
    const spot = new V(onGrid(aimed.x + side.x * toMiddle), minY, onGrid(aimed.z + side.z * toMiddle));
    return { side, toEdge, spot };
  })
    .filter(({ toEdge }) => toEdge < EDGE_REACH)
    .sort((a, b) => a.toEdge - b.toEdge)
    .find(({ side, toEdge, spot }) => {
      const isTaken = world.groundHeight(spot.x, spot.z, minY) > maxY - MAX_OVERLAP;
      return !isTaken && !world.rayStatic(above, side, toEdge + BEHIND_EDGE);
    })?.spot;
}

interface PiecePlace {
  readonly size: Vector3Tuple;
  /** The middle of its underside. */
  readonly base: V;
  readonly yaw: number;
  /** The piece itself, if it is only moved. */
  readonly moved?: ObjectRecord;
}

/**
 * Whether a piece would overlap another one of its thickness: two walls would flicker, but a door fits in a doorway.
 * Clients don't know, since they have no objects.
 */
export function isPieceAt({ objects }: World, { size, base, yaw, moved }: PiecePlace): boolean {
  const extents = turnedSize(size, yaw);
  const centre = [base.x, base.y + size[1] / 2, base.z] as const;
  const thickness = Math.min(...size);
  for (const record of objects.records.values()) {
    const { definition, position, rotation } = record;
    if (record === moved || !isUpright(rotation, MAX_TILT)) continue;
    const others = turnedSize(definition.size, rotation[1]);
    const isParallel = extents.some((extent, axis) => extent === thickness && others[axis] === thickness);
    if (!isParallel || Math.min(...others) !== thickness) continue;
    const shared = (axis: 0 | 1 | 2): number =>
      (extents[axis] + others[axis]) / 2 - Math.abs(position[axis] - centre[axis]);
    const isWithin = shared(0) > MAX_OVERLAP && shared(2) > MAX_OVERLAP;
    if (!isWithin || pieceStep(definition) === undefined) continue;
    // A wall on a floor's edge also fills the place of one beside the floor, a little lower. Halves of roofs don't stack.
    const isSlope = others[1] === extents[1] && stepToHighSide(definition) !== undefined;
    if (shared(1) > (isSlope ? MAX_OVERLAP : Math.min(extents[1], others[1]) / 2)) return true;
  }
  return false;
}

/** Whether a piece would overlap another one after a move to this pose of its centre. */
export function isPieceInWay(world: World, moved: ObjectRecord, position: V, rotation: Quaternion): boolean {
  const angles = quaternionToEuler(rotation, [0, 0, 0]);
  const { size } = moved.definition;
  const base = position.clone().setY(position.y - size[1] / 2);
  return isUpright(angles, MAX_TILT) && isPieceAt(world, { size, base, yaw: angles[1], moved });
}
