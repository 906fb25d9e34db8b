// Where the tool gun puts a building piece: in line with the piece that is aimed at, or else on the grid.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { SolidBox } from '#content/documents/creatorProps.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { clamp, headingFromDir, nearestQuarterTurn, QUARTER_TURN } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Box3 } from '#scene/three.ts';
import { solidPartsOf } from '#simulation/objects/physics/solidEntry.ts';
import {
  boxOf,
  gridStep,
  isPieceAt,
  MAX_OVERLAP,
  type MovedPiece,
  piecesNear,
  type Spot,
  stepToHighSide,
  turnedSize,
} from './buildingPieces.ts';
import {
  AIM_TOLERANCE,
  type Aim,
  alignTo,
  extentAcross,
  extentAlong,
  facesOf,
  type PieceRequest,
  SIDES,
  type Support,
  shapeOf,
  sideAhead,
  supportsAt,
  topOf,
} from './pieceSupports.ts';

// All in metres.
/** From a floor's edge, within which aiming at its top continues it. */
const EDGE_REACH = 0.9;
/** From a floor's edge to behind a wall on it. */
const BEHIND_EDGE = 0.2;
/** From a piece down to what still carries it: the thickness of a missing floor. */
const MAX_STEP_DOWN = 0.25;
const MIN_FLOOR_RISE = 0.05;
/** From the ground that a floor is aimed at, up to ground that it also covers. Higher ground is a cliff beside it. */
const MAX_GROUND_RISE = 2;
const MIN_ROOM_HEIGHT = 1.8;
/** Below a wall's top, and above its doorway and windows. */
const LINTEL_DEPTH = 0.3;
const MAX_ROOM_RADIUS = 9;

const DOWN = new V(0, -1, 0);

/** Where a new piece goes, or one that is moved. */
export function pieceSpot(world: World, definition: ObjectDefinition, aim: Aim, moved?: MovedPiece): Spot {
  const request: PieceRequest = { world, definition, aim, moved };
  const supports = supportsAt(request);
  let spot = inDoorway(request);
  for (const support of supports) spot ??= spotAt(request, support);
  spot ??= besideStairs(request, supports) ?? spotOnGrid(request, supports);
  if (moved) return spot;
  return stepToHighSide(definition)
    ? continueSlope(world, definition, spot)
    : continueBoards(world, definition, spot);
}

/** A door goes into the nearest doorway through which the player looks, if it fits there. */
function inDoorway({ world, definition, aim, moved }: PieceRequest): Spot | undefined {
  if (!definition.components.door) return undefined;
  const { origin } = aim.sight;
  const range = origin.distanceTo(aim.surface);
  return [...piecesNear(world, origin, range, moved)]
    .map((wall) => {
      const { base, size } = boxOf(wall);
      const middle = base.clone().setY(base.y + size[1] / 2);
      const hit = aim.sight.intersectBox(new Box3().setFromCenterAndSize(middle, new V(...size)), new V());
      const ahead = sideAhead(
        SIDES.filter((side) => isAcross(side, wall.yaw)),
        aim,
      );
      const yaw = moved && isAcross(ahead, moved.yaw) ? moved.yaw : headingFromDir(ahead.x, ahead.z);
      return { wall, distance: hit?.distanceTo(origin) ?? Infinity, spot: { base, yaw } };
    })
    .filter(({ distance }) => distance < range)
    .sort((a, b) => a.distance - b.distance)
    .find(
      ({ wall, spot }) =>
        hasDoorway(wall.definition.size, solidPartsOf(wall.definition)) &&
        !isPieceAt(world, { definition, ...spot }, moved),
    )?.spot;
}

/** Whether people can walk through the middle of a piece. */
export function hasDoorway(size: Vector3Tuple, solidParts: readonly SolidBox[]): boolean {
  const isInWay = ({ x, width, low, high }: SolidBox): boolean =>
    Math.abs(x) < width / 2 && high > CHARACTER.stepUp && low < MIN_ROOM_HEIGHT;
  return shapeOf(size) === 'wall' && !solidParts.some(isInWay);
}

/** Undefined where the piece doesn't line up with the support. */
function spotAt(request: PieceRequest, support: Support): Spot | undefined {
  const shape = shapeOf(request.definition.size);
  const isOnFlat = support.shape === 'flat';
  if (support.highSide) return isOnFlat && shape === 'flat' ? besideFloor(request, support) : undefined;
  if (isOnFlat) {
    if (shape === 'other') return onFloor(request, support);
    return shape === 'flat' ? besideFloor(request, support) : onFloorEdge(request, support);
  }
  if (shape === 'other' || support.shape === 'other' || !isTopAimedAt(request, support)) return undefined;
  return shape === 'flat' ? overWall(request, support) : onWall(request, support);
}

/** Whether a person could step up on top of the support from the aimed point. */
const isTopAimedAt = ({ aim }: PieceRequest, support: Support): boolean =>
  aim.inside.y + CHARACTER.stepUp > topOf(support);

/**
 * The yaw of a piece at an edge of the support: its front faces whoever places it. Of a floor's two extents, the one that
 * matches the edge's length lies along it.
 */
function yawAtEdge({ definition: { size }, aim, moved }: PieceRequest, support: Support, edge: V): number {
  if (moved) return moved.yaw;
  const back = sideAhead(
    SIDES.filter((side) => side.dot(edge) !== 0),
    aim,
  );
  const yaw = headingFromDir(back.x, back.z);
  const length = extentAcross(support.size, edge);
  const isTurned = shapeOf(size) === 'flat' && Math.abs(size[2] - length) < Math.abs(size[0] - length);
  return isTurned ? yaw + QUARTER_TURN : yaw;
}

/** A place on the line through the support's middle or at one of its edges, moved outward by `out` metres. */
function spotAlong(
  request: PieceRequest,
  support: Support,
  side: V,
  yaw: number,
  out: number,
  y: number,
): Spot {
  const { world, definition, aim } = request;
  const { base, size } = support;
  const axis = side.x === 0 ? 'x' : 'z';
  const at = (along: number): V =>
    base
      .clone()
      .addScaledVector(side, out)
      .setY(y)
      .setComponent(axis === 'x' ? 0 : 2, along);
  const edge = { middle: base[axis], length: extentAcross(size, side) };
  const length = extentAcross(turnedSize(definition.size, yaw), side);
  const isCarried = (along: number): boolean => {
    const { x, z } = at(along);
    return world.landingHeight(x, z, y) > y - MAX_STEP_DOWN;
  };
  const along =
    length > edge.length
      ? middleBeyondEdge(aim.surface[axis], length, edge, isCarried)
      : middleOnEdge(aim.surface[axis], length, edge, gridStep(definition));
  return { base: at(along), yaw };
}

interface Edge {
  readonly middle: number;
  readonly length: number;
}

/** Raises a floor on sloping ground until none of it covers the floor. */
function aboveGround({ world: { map }, definition: { size } }: PieceRequest, { base, yaw }: Spot): Spot {
  const [width, height, depth] = turnedSize(size, yaw);
  const ground = [-0.5, 0, 0.5]
    .flatMap((x) => [-0.5, 0, 0.5].map((z) => map.heightAt(base.x + x * width, base.z + z * depth)))
    .filter((y) => y < base.y + MAX_GROUND_RISE);
  return {
    base: base.clone().setY(Math.max(base.y, ...ground.map((y) => y - height + MIN_FLOOR_RISE))),
    yaw,
  };
}

/** The middle of a piece on an edge that is no shorter. Pieces of the kit share it without gaps. */
function middleOnEdge(aimed: number, length: number, edge: Edge, step: number): number {
  const start = edge.middle - edge.length / 2;
  const parts = Math.round(edge.length / length);
  const isShared = Math.abs(edge.length - parts * length) < MAX_OVERLAP;
  const middle = isShared
    ? start + (Math.floor((aimed - start) / length) + 0.5) * length
    : start + Math.round((aimed - start) / step) * step;
  const slack = (edge.length - length) / 2;
  return clamp(middle, edge.middle - slack, edge.middle + slack);
}

/** The middle of a piece that reaches beyond one end of the edge: where something carries it, or else where it is aimed. */
function middleBeyondEdge(
  aimed: number,
  length: number,
  edge: Edge,
  isCarried: (along: number) => boolean,
): number {
  const toward = aimed < edge.middle ? -1 : 1;
  const end = length - edge.length / 2 - AIM_TOLERANCE;
  const sign = [toward, -toward].find((each) => isCarried(edge.middle + each * end)) ?? toward;
  return edge.middle + (sign * (length - edge.length)) / 2;
}

/** How far the aimed point is inside an edge of the support. */
const toEdge = ({ aim: { inside } }: PieceRequest, { base, size }: Support, side: V): number =>
  extentAlong(size, side) / 2 - (inside.x - base.x) * side.x - (inside.z - base.z) * side.z;

/**
 * A new floor continues the one that is aimed at, level with it: beyond the nearest edge that has nothing beside it. It
 * also continues a ramp, level with its top, since cars can't climb a step there. Undefined away from such an edge, and
 * for other pieces.
 */
function besideFloor(request: PieceRequest, floor: Support): Spot | undefined {
  const { world, definition, aim } = request;
  const [, thickness] = definition.size;
  // The floors of the map's own buildings are thicker, and off the grid.
  const isAlike = floor.highSide || Math.abs(floor.size[1] - thickness) < MAX_OVERLAP / 2;
  if (!isAlike || stepToHighSide(definition)) return undefined;
  const y = topOf(floor) - thickness;
  const above = aim.surface.clone().setY(topOf(floor) + AIM_TOLERANCE);
  return (floor.highSide ? [floor.highSide] : SIDES)
    .map((side) => {
      const yaw = yawAtEdge(request, floor, side);
      const out = (extentAlong(floor.size, side) + extentAlong(turnedSize(definition.size, yaw), side)) / 2;
      return {
        side,
        distance: toEdge(request, floor, side),
        spot: aboveGround(request, spotAlong(request, floor, side, yaw, out, y)),
      };
    })
    .filter(({ distance }) => distance < EDGE_REACH)
    .sort((a, b) => a.distance - b.distance)
    .find(({ side, distance, spot: { base } }) => {
      const isTaken = world.landingHeight(base.x, base.z, base.y) > base.y + thickness - MIN_FLOOR_RISE / 2;
      return !isTaken && !world.rayStatic(above, side, distance + BEHIND_EDGE);
    })?.spot;
}

/** A wall stands on the floor's edge that is aimed at, along it. Undefined in the middle of the floor. */
function onFloorEdge(request: PieceRequest, floor: Support): Spot | undefined {
  const { definition, moved } = request;
  const [side, distance] = SIDES.filter((side) => !moved || isAcross(side, moved.yaw))
    .map((side) => [side, toEdge(request, floor, side)] as const)
    .reduce((best, other) => (other[1] < best[1] ? other : best));
  if (distance > gridStep(definition) / 2) return undefined;
  const yaw = yawAtEdge(request, floor, side);
  return spotAlong(request, floor, side, yaw, extentAlong(floor.size, side) / 2, topOf(floor));
}

/** Stairs lie along the floor's sides. Undefined for a post, which is narrower than a step of the grid. */
function onFloor(request: PieceRequest, floor: Support): Spot | undefined {
  const { definition, aim, moved } = request;
  if (definition.size[0] < gridStep(definition)) return undefined;
  const ahead = sideAhead(SIDES, aim);
  const yaw = moved?.yaw ?? headingFromDir(ahead.x, ahead.z);
  const [right = ahead] = SIDES.filter((side) => side.dot(ahead) === 0);
  const sideways = spotAlong(request, floor, ahead, yaw, 0, topOf(floor)).base.sub(floor.base).dot(right);
  return spotAlong(request, floor, right, yaw, sideways, topOf(floor));
}

/** Whether a wall with this yaw stands across the side's axis. */
const isAcross = ({ x, z }: V, yaw: number): boolean => Math.abs(x * Math.sin(yaw) + z * Math.cos(yaw)) > 0.5;

/** A wall that is aimed at stairs stands on what carries them, since on a step it would float. */
function besideStairs(request: PieceRequest, supports: readonly Support[]): Spot | undefined {
  const stairs = supports.find(({ shape, highSide }) => shape === 'other' && highSide);
  if (!stairs || shapeOf(request.definition.size) !== 'wall') return undefined;
  const below = (point: V): V => point.clone().setY(stairs.base.y - AIM_TOLERANCE);
  const { aim } = request;
  const atFoot = { ...request, aim: { ...aim, surface: below(aim.surface), inside: below(aim.inside) } };
  const carriers = supportsAt(atFoot).filter(({ shape }) => shape === 'flat');
  const floor = carriers.find(({ highSide }) => !highSide);
  return (floor && onFloorEdge(atFoot, floor)) ?? spotOnGrid(atFoot, carriers);
}

/** A wall continues the one below. */
function onWall(request: PieceRequest, wall: Support): Spot | undefined {
  const { definition, aim, moved } = request;
  const side = sideAhead(facesOf(wall), aim);
  if (moved && !isAcross(side, moved.yaw)) return undefined;
  const y = topOf(wall) + reachBelow(definition);
  return spotAlong(request, wall, side, yawAtEdge(request, wall, side), 0, y);
}

/** How far a piece is solid below its underside: to a wall below, where there is no floor between them. */
const reachBelow = (definition: ObjectDefinition): number =>
  -Math.min(0, ...solidPartsOf(definition).map(({ low }) => low));

/** A floor or roof lies with its edge on the wall, on the side with the room. */
function overWall(request: PieceRequest, wall: Support): Spot {
  const { world, definition, aim } = request;
  const side = sideAhead(facesOf(wall), aim);
  const yaw = yawAtEdge(request, wall, side);
  const out = extentAlong(turnedSize(definition.size, yaw), side) / 2;
  const [behind, front] = [out, -out].map((distance) =>
    spotAlong(request, wall, side, yaw, distance, topOf(wall)),
  ) as [Spot, Spot];
  return isRoomBehind(world, front.base, behind.base) ? behind : front;
}

/** Whether a wall's top is aimed at from outside, and nothing covers the spot behind it yet. */
function isRoomBehind(world: World, front: V, behind: V): boolean {
  const floorBelow = ({ x, y, z }: V): number => world.landingHeight(x, z, y);
  if (floorBelow(behind) > behind.y + MIN_FLOOR_RISE) return false;
  // Uphill, the ground is higher, too.
  const floorRise = (spot: V): number => floorBelow(spot) - world.map.heightAt(spot.x, spot.z);
  const hasFloor = floorRise(behind) > floorRise(front) + MIN_FLOOR_RISE;
  return hasFloor || wallsAround(world, behind) > wallsAround(world, front);
}

/** On how many of its four sides a spot on top of the walls has one. */
function wallsAround(world: World, { x, y, z }: V): number {
  const lintel = new V(x, y - LINTEL_DEPTH, z);
  return SIDES.filter((side) => world.rayStatic(lintel, side, MAX_ROOM_RADIUS)).length;
}

/**
 * The nearest place on the grid, on top of what is aimed at if its top is, or if a person could step up there from the
 * aimed point.
 */
function spotOnGrid(request: PieceRequest, supports: readonly Support[]): Spot {
  const { world, definition, aim, moved } = request;
  const { inside, surface, ahead } = aim;
  const step = gridStep(definition);
  const onGrid = (axis: 'x' | 'z'): number => alignTo(supports[0], axis, surface[axis], step);
  const floor = world.landingHeight(inside.x, inside.z, inside.y);
  // Most roofs are no floors, and rays meet them lower than people do.
  const roof = world.rayStatic(surface, DOWN, 2 * AIM_TOLERANCE);
  // A wall above a ledge goes on ahead, where a roof that is aimed at doesn't, however steep.
  const isWall = world.rayStatic(surface, ahead.clone().setY(1).normalize(), 2 * AIM_TOLERANCE);
  const top = roof && !isWall ? Math.max(floor, surface.y - roof.t) : floor;
  const isOnWall = supports.some(
    (support) => support.shape !== 'flat' && Math.abs(topOf(support) - top) < MAX_OVERLAP,
  );
  const spot = {
    base: new V(onGrid('x'), top + (isOnWall ? reachBelow(definition) : 0), onGrid('z')),
    yaw: moved?.yaw ?? nearestQuarterTurn(headingFromDir(ahead.x, ahead.z)),
  };
  const isFloor = shapeOf(definition.size) === 'flat' && !stepToHighSide(definition);
  return isFloor ? aboveGround(request, spot) : spot;
}

/**
 * Next to the high side of another half of a gable or roof, a new half is turned round, to go down the other side. So is
 * the first half of a gable if the walls go on at its low side only.
 */
function continueSlope(world: World, definition: ObjectDefinition, spot: Spot): Spot {
  const next = stepToHighSide(definition);
  if (!next) return spot;
  const { base, yaw } = spot;
  const turned = (angle: number): V => next.clone().applyAxisAngle(new V(0, 1, 0), angle);
  const isCarried = (place: V): boolean =>
    world.landingHeight(place.x, place.z, base.y) > base.y - MAX_STEP_DOWN;
  const before = base.clone().sub(turned(yaw));
  const opposite = { base, yaw: yaw + Math.PI };
  const isGable = shapeOf(definition.size) === 'wall';
  if (isGable && isCarried(before) && !isCarried(base.clone().add(turned(yaw)))) return opposite;
  for (const other of piecesNear(world, before, MAX_OVERLAP)) {
    if (other.definition.asset !== definition.asset || before.distanceTo(other.base) > MAX_OVERLAP) continue;
    const reached = turned(other.yaw).add(other.base);
    if (reached.distanceTo(base) < MAX_OVERLAP) return opposite;
  }
  return spot;
}

/** A square floor is turned like one beside it, so that their boards run the same way. */
function continueBoards(world: World, definition: ObjectDefinition, spot: Spot): Spot {
  const [width, , depth] = definition.size;
  if (shapeOf(definition.size) !== 'flat' || width !== depth) return spot;
  for (const other of piecesNear(world, spot.base, width + MAX_OVERLAP)) {
    const { x, y, z } = other.base.clone().sub(spot.base);
    const isBeside = Math.abs(y) < MAX_OVERLAP && Math.abs(Math.hypot(x, z) - width) < MAX_OVERLAP;
    if (isBeside && other.definition.asset === definition.asset) return { base: spot.base, yaw: other.yaw };
  }
  return spot;
}
