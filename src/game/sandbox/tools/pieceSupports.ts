// What the tool gun aims at, and what a building piece can stand on or beside there.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { perAxis, V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Ray } from '#scene/three.ts';
import type { Solid } from '#simulation/map/mapRecord.ts';
import {
  type Box,
  boxContains,
  boxOf,
  gridStep,
  type MovedPiece,
  piecesNear,
  stepToHighSide,
} from './buildingPieces.ts';

/** Metres by which the aimed point may be outside the piece that is aimed at. */
export const AIM_TOLERANCE = 0.1;

export const SIDES: readonly V[] = [new V(1, 0, 0), new V(-1, 0, 0), new V(0, 0, 1), new V(0, 0, -1)];

/** What the tool gun aims at. */
export interface Aim {
  readonly sight: Ray;
  /** The point on the surface. */
  readonly surface: V;
  /** A point just behind the surface. */
  readonly inside: V;
  /** The horizontal direction of the line of sight. */
  readonly ahead: V;
}

type Shape = 'flat' | 'wall' | 'other';

/** What pieces can stand on or beside. */
export interface Support extends Box {
  readonly shape: Shape;
  /** Towards the high side of stairs, a ramp or a roof; undefined for what is level. */
  readonly highSide?: V | undefined;
  /** In metres; 0 for what belongs to the map. */
  readonly gridStep: number;
}

export interface PieceRequest {
  readonly world: World;
  readonly definition: ObjectDefinition;
  readonly aim: Aim;
  readonly moved: MovedPiece | undefined;
}

/** Floors, ramps and roofs are flat; fences and doors are like walls. */
export function shapeOf([width, height, depth]: Vector3Tuple): Shape {
  if (height < Math.min(width, depth)) return 'flat';
  return depth < Math.min(width, height) ? 'wall' : 'other';
}

export const topOf = ({ base, size }: Support): number => base.y + size[1];

/** The extent along a side's axis. */
export const extentAlong = (size: Vector3Tuple, { x }: V): number => (x === 0 ? size[2] : size[0]);
/** The extent across it. */
export const extentAcross = (size: Vector3Tuple, { x }: V): number => (x === 0 ? size[0] : size[2]);

const facesOf = ({ size }: Support): V[] =>
  SIDES.filter((side) => extentAlong(size, side) < extentAcross(size, side));

/** A line along the top of a support. Walls stand on it, and floors and roofs lie beyond it. */
export interface Edge {
  readonly middle: V;
  readonly length: number;
  /** Points beyond it. */
  readonly side: V;
}

/** A floor has four edges, a ramp only its upper one, and a wall the line along its middle, in both directions. */
export function edgesOf(support: Support): Edge[] {
  const { base, size, shape, highSide } = support;
  const isWall = shape === 'wall';
  const sides = isWall ? facesOf(support) : SIDES;
  return (highSide ? [highSide] : sides).map((side) => ({
    middle: base
      .clone()
      .setY(topOf(support))
      .addScaledVector(side, isWall ? 0 : extentAlong(size, side) / 2),
    length: extentAcross(size, side),
    side,
  }));
}

/** The side that is closest to the line of sight. */
export const sideAhead = (sides: readonly V[], { ahead }: Aim): V =>
  sides.reduce((best, side) => (side.dot(ahead) > best.dot(ahead) ? side : best));

/** What is aimed at, pieces alike first. Those that belong to the map are known by their solid boxes only. */
export function supportsAt({ world, definition: { size }, aim: { inside }, moved }: PieceRequest): Support[] {
  const supports: Support[] = [];
  for (const piece of piecesNear(world, inside, 2 * AIM_TOLERANCE, moved)) {
    const box = boxOf(piece);
    if (!boxContains(box, inside, AIM_TOLERANCE)) continue;
    const { definition, yaw } = piece;
    const uphill = stepToHighSide(definition)?.applyAxisAngle(new V(0, 1, 0), yaw);
    supports.push({
      ...box,
      shape: shapeOf(definition.size),
      highSide: uphill && SIDES.find((side) => side.dot(uphill) > uphill.length() / 2),
      gridStep: gridStep(definition),
    });
  }
  if (supports.length === 0) {
    for (const solid of world.map.solidsAt(inside.x, inside.z)) {
      const support = supportOf(solid);
      if (support && boxContains(support, inside, AIM_TOLERANCE)) supports.push(support);
    }
  }
  const shape = shapeOf(size);
  return supports.sort((a, b) => Number(b.shape === shape) - Number(a.shape === shape));
}

function supportOf({ walkable, rect, minY, maxY }: Solid): Support | undefined {
  const isAlongX = Math.abs(rect.ux) > 0.999;
  if (!walkable || (!isAlongX && Math.abs(rect.uz) < 0.999)) return undefined;
  const [length, width] = [2 * rect.halfLen, 2 * rect.halfWid];
  const height = maxY - minY;
  const extents = [Math.max(length, width), height, Math.min(length, width)] as const;
  return {
    size: isAlongX ? [length, height, width] : [width, height, length],
    base: new V(rect.cx, minY, rect.cz),
    // To the centimetre: the kit's solid parts overlap by less, with which the foot of a wall would be flat.
    shape: shapeOf(perAxis((axis) => Math.round(100 * extents[axis]) / 100)),
    gridStep: 0,
  };
}

const nearestStep = (coordinate: number, step: number): number => Math.round(coordinate / step) * step;

/** The nearest coordinate on the support's own grid, which may be off the world's. */
export function alignTo(
  support: Support | undefined,
  axis: 'x' | 'z',
  coordinate: number,
  step: number,
): number {
  const offset = support?.gridStep
    ? support.base[axis] - nearestStep(support.base[axis], support.gridStep)
    : 0;
  return offset + nearestStep(coordinate - offset, step);
}
