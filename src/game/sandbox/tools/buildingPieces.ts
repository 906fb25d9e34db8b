// How objects stand where the tool gun puts them. Building pieces go on a grid, where they may touch.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { nearestQuarterTurn, QUARTER_TURN } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Box3 } from '#scene/three.ts';
import { solidPartsOf } from '#simulation/objects/physics/solidEntry.ts';
import type { PlacedObject } from '#simulation/objects/state/objectRecord.ts';
import { headingOf, isUpright } from '#simulation/objects/state/pose.ts';

/** Metres by which neighbours may overlap. */
export const MAX_OVERLAP = 0.05;
/** Metres. A piece whose centre of mass is further from its middle has a high side. */
const MAX_MASS_OFFSET = 0.2;
/** Radians. A piece that is tilted or turned further from the grid's axes doesn't stand on it. */
const MAX_TILT = 0.1;
/** Metres. Solid parts that share more than this stand through each other, and don't just meet at a corner. */
const MAX_SHARED = { sideways: 0.15, upward: 0.25 };

/** Metres. */
const MAX_ROUNDING = 0.01;

const DEFAULT_STEP = 0.1;

/**
 * - "piece": part of a building, on the grid
 * - "mounted": never falls, so that it can hang on a wall or ceiling
 * - "free": on the ground, away from walls
 */
export type Standing = 'piece' | 'mounted' | 'free';

export function standingOf(definition: ObjectDefinition | undefined): Standing {
  if (!definition || definition.physics.mode === 'dynamic') return 'free';
  const isOfKit = definition.physics.mode === 'fixed' && assetFile(definition.asset ?? '')?.creator?.piece;
  return isOfKit || definition.components.door ? 'piece' : 'mounted';
}

/** The step of a piece's grid in metres. */
export const gridStep = ({ asset = '' }: ObjectDefinition): number =>
  assetFile(asset)?.creator?.snap || DEFAULT_STEP;

/** From a piece's centre to that of its neighbour at the high side; undefined for a level piece. */
export function stepToHighSide(definition: ObjectDefinition): V | undefined {
  const { size } = definition;
  const centreOfMass = new V();
  let volume = 0;
  for (const { x, z, width, depth, high } of solidPartsOf(definition)) {
    const below = width * depth * high;
    volume += below;
    centreOfMass.add(new V(x, 0, z).multiplyScalar(below));
  }
  if (volume === 0) return undefined;
  centreOfMass.divideScalar(volume);
  if (centreOfMass.length() < MAX_MASS_OFFSET) return undefined;
  const isAlongX = Math.abs(centreOfMass.x) > Math.abs(centreOfMass.z);
  return isAlongX
    ? new V(Math.sign(centreOfMass.x) * size[0], 0, 0)
    : new V(0, 0, Math.sign(centreOfMass.z) * size[2]);
}

const isOddTurn = (yaw: number): boolean => Math.round(yaw / QUARTER_TURN) % 2 !== 0;

/** The size along the world's axes after a turn by quarter turns. */
export const turnedSize = ([width, height, depth]: Vector3Tuple, yaw: number): Vector3Tuple =>
  isOddTurn(yaw) ? [depth, height, width] : [width, height, depth];

/** Where a piece stands. */
export interface Spot {
  /** The middle of its underside. */
  readonly base: V;
  readonly yaw: number;
}

export interface Piece extends Spot {
  readonly definition: ObjectDefinition;
}

/** A piece that is moved, and keeps its yaw. */
export interface MovedPiece {
  readonly id: number;
  readonly yaw: number;
}

/** Leaves out the piece that is moved, if any. */
type Except = Pick<MovedPiece, 'id'>;

/** The building pieces that stand along the world's axes and may come within `range` metres of a point. */
export function* piecesNear(
  { objects }: World,
  { x, y, z }: V,
  range: number,
  moved?: Except,
): Generator<Piece> {
  for (const { id, definition, position, rotation } of objects.placed.values()) {
    const [width, height, depth] = definition.size;
    const reach = range + (width + height + depth) / 2;
    const [dx, dy, dz] = [position[0] - x, position[1] - y, position[2] - z];
    if (dx * dx + dy * dy + dz * dz > reach * reach || id === moved?.id) continue;
    if (standingOf(definition) !== 'piece' || !isUpright(rotation, MAX_TILT)) continue;
    const piece = pieceOf({ definition, position, rotation });
    if (Math.abs(piece.yaw - nearestQuarterTurn(piece.yaw)) < MAX_TILT) yield piece;
  }
}

export function pieceOf({ definition, position: [x, y, z], rotation }: Omit<PlacedObject, 'id'>): Piece {
  return { definition, base: new V(x, y - definition.size[1] / 2, z), yaw: headingOf(rotation) };
}

/** Whether a piece would stand within another one. */
export function isPieceAt(world: World, piece: Piece, moved?: Except): boolean {
  for (const other of piecesNear(world, piece.base, Math.hypot(...piece.definition.size), moved)) {
    const shared = sharedExtents(boxOf(piece), boxOf(other));
    if (shared.some((extent) => extent <= MAX_OVERLAP)) continue;
    if (fillsPlace(piece, other, shared[1]) || standsThrough(piece, other)) return true;
  }
  return false;
}

/** A box along the world's axes. */
export interface Box {
  readonly size: Vector3Tuple;
  /** The middle of its underside. */
  readonly base: V;
}

export const boxOf = ({ definition: { size }, base, yaw }: Piece): Box => ({
  size: turnedSize(size, yaw),
  base,
});

export const boxContains = (
  { size: [width, height, depth], base }: Box,
  { x, y, z }: V,
  margin = 0,
): boolean =>
  Math.abs(x - base.x) < width / 2 + margin &&
  Math.abs(z - base.z) < depth / 2 + margin &&
  Math.abs(y - base.y - height / 2) < height / 2 + margin;

/** By how much two boxes overlap along each axis. Negative if they don't. */
function sharedExtents(a: Box, b: Box): Vector3Tuple {
  const [width, height, depth] = a.size;
  const [otherWidth, otherHeight, otherDepth] = b.size;
  return [
    (width + otherWidth) / 2 - Math.abs(a.base.x - b.base.x),
    Math.min(a.base.y + height, b.base.y + otherHeight) - Math.max(a.base.y, b.base.y),
    (depth + otherDepth) / 2 - Math.abs(a.base.z - b.base.z),
  ];
}

/**
 * Whether two overlapping pieces are parallel and of one thickness: two walls would flicker, but a door fits in a
 * doorway. `height` is what they share.
 */
function fillsPlace(piece: Piece, other: Piece, height: number): boolean {
  const [extents, others] = [boxOf(piece).size, boxOf(other).size];
  const thickness = Math.min(...extents);
  const isParallel = extents.some((extent, axis) => extent === thickness && others[axis] === thickness);
  if (!isParallel || Math.min(...others) !== thickness) return false;
  // A wall on a floor's edge also fills the place of one beside the floor, a little lower. Halves of roofs don't stack.
  const isSlope = others[1] === extents[1] && stepToHighSide(other.definition) !== undefined;
  return height > (isSlope ? MAX_OVERLAP : Math.min(extents[1], others[1]) / 2);
}

/** Whether solid parts of two pieces go through each other, like stairs through a wall. */
function standsThrough(piece: Piece, other: Piece): boolean {
  const [parts, others] = [solidParts(piece), solidParts(other)];
  const { x, z } = boundsOf(parts).intersect(boundsOf(others)).getSize(size);
  // The end of a railing may stand in a wall or a post.
  if (Math.max(x, z) <= MAX_SHARED.sideways) return false;
  return parts.some((part) => isFilled(part, others)) || others.some((part) => isFilled(part, parts));
}

const boundsOf = (parts: readonly Box3[]): Box3 =>
  parts.reduce((bounds, part) => bounds.union(part), new Box3());

const shared = new Box3();
const filled = new Box3();
const size = new V();

/** Whether the others together reach far into the part. A wall may stand half in each of two steps. */
function isFilled(part: Box3, others: readonly Box3[]): boolean {
  filled.makeEmpty();
  for (const other of others) {
    if (!part.intersectsBox(other)) continue;
    shared.copy(part).intersect(other);
    if (shared.getSize(size).y > MAX_SHARED.upward) filled.union(shared);
  }
  const { x, z } = filled.getSize(size);
  // A door or a fence is thinner than the wall that would hide it.
  const own = part.getSize(new V()).subScalar(MAX_ROUNDING);
  return x > Math.min(MAX_SHARED.sideways, own.x) && z > Math.min(MAX_SHARED.sideways, own.z);
}

const UP = new V(0, 1, 0);

const solidParts = ({ definition, base, yaw }: Piece): Box3[] =>
  solidPartsOf(definition).map(({ x, z, width, depth, low, high }) => {
    const centre = new V(x, (low + high) / 2, z).applyAxisAngle(UP, yaw).add(base);
    return new Box3().setFromCenterAndSize(centre, new V(...turnedSize([width, high - low, depth], yaw)));
  });
