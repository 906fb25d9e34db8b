// Where the tool gun puts a building piece. It continues an edge of what is aimed at: walls stand on the edge, and floors
// and roofs lie beyond it. Elsewhere, pieces go on the grid.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { SolidBox } from '#content/documents/creatorProps.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { clamp, headingFromDir, nearestQuarterTurn, QUARTER_TURN } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Box3 } from '#scene/three.ts';
import { solidPartsOf } from '#simulation/objects/physics/solidEntry.ts';
import {
  boxContains,
  boxOf,
  gridStep,
  isPieceAt,
  MAX_OVERLAP,
  type MovedPiece,
  type Piece,
  piecesNear,
  type Spot,
  stepToHighSide,
  turnedSize,
} from './buildingPieces.ts';
import {
  AIM_TOLERANCE,
  type Aim,
  alignTo,
  type Edge,
  edgesOf,
  extentAcross,
  extentAlong,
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

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);

/** Where a new piece goes, or one that is moved. */
export function pieceSpot(world: World, definition: ObjectDefinition, aim: Aim, moved?: MovedPiece): Spot {
  const request: PieceRequest = { world, definition, aim, moved };
  const spot = inDoorway(request) ?? spotOn(request, supportsAt(request));
  return moved ? spot : turnedToNeighbours(world, definition, spot);
}

/** A door goes into the nearest doorway that the player looks through, or whose wall is aimed at, if it fits there. */
function inDoorway({ world, definition, aim, moved }: PieceRequest): Spot | undefined {
  if (!definition.components.door) return undefined;
  const { origin } = aim.sight;
  // The surface point is a little in front of the wall that is aimed at.
  const range = origin.distanceTo(aim.inside);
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

/** On or beside the first support that the piece continues, or else on the grid. */
function spotOn(request: PieceRequest, supports: readonly Support[]): Spot {
  for (const support of supports) {
    const spot = spotAt(request, support);
    if (spot) return spot;
  }
  const { definition, aim } = request;
  const stairs = supports.find(({ shape, highSide }) => shape === 'other' && highSide);
  if (!stairs || shapeOf(definition.size) !== 'wall') return spotOnGrid(request, supports);
  // A wall would float on a step, so it stands on what carries the stairs.
  const below = (point: V): V => point.clone().setY(stairs.base.y - AIM_TOLERANCE);
  const atFoot = { ...request, aim: { ...aim, surface: below(aim.surface), inside: below(aim.inside) } };
  return spotOn(
    atFoot,
    supportsAt(atFoot).filter(({ shape }) => shape === 'flat'),
  );
}

/** Undefined where the piece doesn't continue the support. */
function spotAt(request: PieceRequest, support: Support): Spot | undefined {
  const shape = shapeOf(request.definition.size);
  if (support.shape === 'flat') {
    if (shape === 'flat') return besideFloor(request, support);
    if (support.highSide) return undefined;
    return shape === 'wall' ? onEdge(request, support) : onFloor(request, support);
  }
  // A person could step up there from the aimed point.
  const isTopAimedAt = request.aim.inside.y + CHARACTER.stepUp > topOf(support);
  if (support.shape === 'other' || support.highSide || shape === 'other' || !isTopAimedAt) return undefined;
  return shape === 'flat' ? overWall(request, support) : onEdge(request, support);
}

/** How far the aimed point is from an edge, toward the middle of the support. */
const distanceTo = ({ aim }: PieceRequest, { middle, side }: Edge): number =>
  middle.clone().sub(aim.inside).dot(side);

/** The edges of a support within `reach` metres of the aimed point, nearest first. */
const edgesNear = (request: PieceRequest, support: Support, reach: number): Edge[] =>
  edgesOf(support)
    .filter((edge) => distanceTo(request, edge) <= reach)
    .sort((a, b) => distanceTo(request, a) - distanceTo(request, b));

/** The front of a new piece faces whoever places it, as far as the edge with this side allows. */
function yawOf({ aim: { ahead }, moved }: PieceRequest, side = ahead): number {
  if (moved) return moved.yaw;
  const toward = side.dot(ahead) > 0 ? 1 : -1;
  return nearestQuarterTurn(headingFromDir(toward * side.x, toward * side.z));
}

interface EdgePlacement {
  readonly yaw: number;
  /** Metres beyond the edge. */
  readonly out?: number;
  /** Metres above it. */
  readonly rise?: number;
  /** Whether a floor carries the piece, but not the ground. */
  readonly isOnFloor?: boolean;
}

/** The place on an edge, near the aimed point, where a piece lines up with the ends of the edge. */
function alongEdge(
  { world, definition, aim }: PieceRequest,
  { middle, length, side }: Edge,
  { yaw, out = 0, rise = 0, isOnFloor = false }: EdgePlacement,
): Spot {
  const along = new V(Math.abs(side.z), 0, Math.abs(side.x));
  const start = middle.clone().addScaledVector(side, out).addScaledVector(UP, rise);
  const at = (offset: number): V => start.clone().addScaledVector(along, offset);
  const aimed = aim.surface.clone().sub(middle).dot(along);
  const own = extentAcross(turnedSize(definition.size, yaw), side);
  if (own <= length) return { base: at(offsetOnEdge(aimed, own, length, gridStep(definition))), yaw };
  // It reaches beyond the end where something carries it, or else where it is aimed.
  const isCarried = (end: number): boolean => {
    const { x, y, z } = at(end * (own - length / 2 - AIM_TOLERANCE));
    const ground = isOnFloor ? world.map.heightAt(x, z) + MIN_FLOOR_RISE / 2 : -Infinity;
    return world.landingHeight(x, z, y) > Math.max(y - MAX_STEP_DOWN, ground);
  };
  const nearest = aimed < 0 ? -1 : 1;
  const end = [nearest, -nearest].find(isCarried) ?? nearest;
  return { base: at((end * (own - length)) / 2), yaw };
}

/** From the middle of an edge to that of a shorter piece on it. Pieces of the kit share it without gaps. */
function offsetOnEdge(aimed: number, own: number, length: number, step: number): number {
  const start = -length / 2;
  const parts = Math.round(length / own);
  const isShared = Math.abs(length - parts * own) < MAX_OVERLAP;
  const offset = isShared
    ? start + (Math.floor((aimed - start) / own) + 0.5) * own
    : start + Math.round((aimed - start) / step) * step;
  return clamp(offset, (own - length) / 2, (length - own) / 2);
}

/** A floor or roof beyond an edge. Of its two extents, the one that matches the edge's length lies along it. */
function beyondEdge(request: PieceRequest, edge: Edge, rise = 0): Spot {
  const { definition, moved } = request;
  const { size } = definition;
  const { length, side } = edge;
  const isTurned = !moved && Math.abs(size[2] - length) < Math.abs(size[0] - length);
  const yaw = yawOf(request, side) + (isTurned ? QUARTER_TURN : 0);
  return alongEdge(request, edge, { yaw, out: extentAlong(turnedSize(size, yaw), side) / 2, rise });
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
  const above = aim.surface.clone().setY(topOf(floor) + AIM_TOLERANCE);
  for (const edge of edgesNear(request, floor, EDGE_REACH)) {
    const spot = aboveGround(request, beyondEdge(request, edge, -thickness));
    const { x, y, z } = spot.base;
    const isTaken = world.landingHeight(x, z, y) > y + thickness - MIN_FLOOR_RISE / 2;
    const wall = world.rayStatic(above, edge.side, distanceTo(request, edge) + BEHIND_EDGE);
    if (!isTaken && !wall) return spot;
  }
  return undefined;
}

/** A wall stands on the nearest edge of a floor, or on the wall below. Undefined in the middle of a floor. */
function onEdge(request: PieceRequest, support: Support): Spot | undefined {
  const { definition, moved } = request;
  const edges = edgesNear(request, support, gridStep(definition) / 2);
  const edge = edges.find(({ side }) => !moved || isAcross(side, moved.yaw));
  if (!edge) return undefined;
  const rise = support.shape === 'wall' ? reachBelow(definition) : 0;
  return alongEdge(request, edge, { yaw: yawOf(request, edge.side), rise });
}

/**
 * Stairs lie along the floor's sides, and reach onto the next floor, not out over the ground. Undefined for a post, which is
 * narrower than a step of the grid.
 */
function onFloor(request: PieceRequest, floor: Support): Spot | undefined {
  const { definition, aim } = request;
  if (definition.size[0] < gridStep(definition)) return undefined;
  const yaw = yawOf(request);
  const ahead = sideAhead(SIDES, aim);
  let middle = floor.base.clone().setY(topOf(floor));
  for (const side of [ahead, new V(ahead.z, 0, ahead.x)]) {
    const edge = { middle, length: extentAcross(floor.size, side), side };
    middle = alongEdge(request, edge, { yaw, isOnFloor: true }).base;
  }
  return { base: middle, yaw };
}

/** Whether a wall with this yaw stands across the side's axis. */
const isAcross = ({ x, z }: V, yaw: number): boolean => Math.abs(x * Math.sin(yaw) + z * Math.cos(yaw)) > 0.5;

/** How far a piece is solid below its underside: to a wall below, where there is no floor between them. */
const reachBelow = (definition: ObjectDefinition): number =>
  -Math.min(0, ...solidPartsOf(definition).map(({ low }) => low));

/** A floor or roof lies with its edge on the wall, on the side with the room. */
function overWall(request: PieceRequest, wall: Support): Spot {
  const { world, aim } = request;
  const [front, behind] = edgesOf(wall)
    .sort((a, b) => a.side.dot(aim.ahead) - b.side.dot(aim.ahead))
    .map((edge) => beyondEdge(request, edge)) as [Spot, Spot];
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
  const { world, definition, aim } = request;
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
  const base = new V(onGrid('x'), top + (isOnWall ? reachBelow(definition) : 0), onGrid('z'));
  // On a slope, the ground there isn't as high as at the aimed point. Further down is the foot of a cliff.
  const ground = world.map.heightAt(base.x, base.z);
  const isOnGround = top < world.map.heightAt(inside.x, inside.z) + MIN_FLOOR_RISE;
  if (isOnGround && Math.abs(ground - top) < step) base.y = ground;
  const spot = { base, yaw: yawOf(request) };
  const isFloor = shapeOf(definition.size) === 'flat' && !stepToHighSide(definition);
  return isFloor ? aboveGround(request, spot) : spot;
}

/**
 * Turns a new piece to suit its neighbours: gables, roofs and ramps rise with them or towards them, and the boards of
 * square floors run the same way.
 */
function turnedToNeighbours(world: World, definition: ObjectDefinition, spot: Spot): Spot {
  const { asset, size } = definition;
  const { base, yaw } = spot;
  const uphill = stepToHighSide(definition)?.applyAxisAngle(UP, yaw);
  if (uphill)
    return suitsNeighbours(world, { definition, ...spot }, uphill) ? spot : { base, yaw: yaw + Math.PI };
  if (shapeOf(size) !== 'flat' || size[0] !== size[2]) return spot;
  for (const other of piecesNear(world, base, size[0] + MAX_OVERLAP)) {
    if (other.definition.asset !== asset) continue;
    const step = base.clone().sub(other.base);
    if (Math.abs(step.y) < MAX_OVERLAP && Math.abs(step.length() - size[0]) < MAX_OVERLAP) {
      return { base, yaw: other.yaw };
    }
  }
  return spot;
}

/** Whether a gable stands under a roof. */
const isUnder = (gable: Piece, roof: Piece): boolean =>
  shapeOf(gable.definition.size) === 'wall' &&
  shapeOf(roof.definition.size) === 'flat' &&
  boxContains(boxOf(roof), gable.base, MAX_OVERLAP);

/** Whether a new gable, roof or ramp suits its neighbours if it rises by `uphill`, and not the other way. */
function suitsNeighbours(world: World, piece: Piece, uphill: V): boolean {
  const { definition, base } = piece;
  const slopes = [...piecesNear(world, base, MAX_ROOM_RADIUS)].flatMap((other) => {
    const rise = stepToHighSide(other.definition)?.applyAxisAngle(UP, other.yaw).dot(uphill) ?? 0;
    return Math.abs(rise) < 1 ? [] : [{ other, offset: base.clone().sub(other.base), isAlike: rise > 0 }];
  });
  // A roof rises with its gables.
  const joined = slopes.find(({ other }) => isUnder(piece, other) || isUnder(other, piece));
  if (joined) return joined.isAlike;
  const others = slopes.filter(({ other }) => other.definition.asset === definition.asset);
  if (shapeOf(definition.size) === 'wall') {
    // The first half of a gable rises toward the walls that carry the second one.
    const isCarried = ({ x, z }: V): boolean => world.landingHeight(x, z, base.y) > base.y - MAX_STEP_DOWN;
    const isHighCarried = isCarried(base.clone().add(uphill));
    if (isHighCarried !== isCarried(base.clone().sub(uphill))) return isHighCarried;
    // One without a second half rises like that at the other end of the house.
    const otherEnd = others.find(
      ({ offset }) => Math.abs(offset.y) < MAX_OVERLAP && Math.abs(offset.dot(uphill)) < MAX_OVERLAP,
    );
    if (otherEnd) return otherEnd.isAlike;
  }
  // Two halves meet at their high sides.
  return !others.some(({ offset, isAlike }) => isAlike && offset.distanceTo(uphill) < MAX_OVERLAP);
}
