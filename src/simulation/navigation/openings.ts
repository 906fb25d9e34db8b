// Finds the doorways of an authored map, with or without a door in them.
import { passageHit } from '#content/definitions/objects/doorGeometry.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import type { Bounds } from '#core/bounds.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { V } from '#core/vector.ts';
import type { BuiltMap, Solid } from '../map/builtMap.ts';
import type { WalkingBody } from './localColliders.ts';

export interface Opening {
  /** The middle of its threshold. */
  readonly sill: V;
  readonly width: number;
  /** The heading of the way through it. */
  readonly yaw: number;
}

/** The grid finds its own way through wider gaps. */
const MAX_GAP_METRES = 1.5;
/** A longer face of a block is the side of a wall, not a jamb. */
const MAX_JAMB_DEPTH_METRES = 2;

/**
 * The doors in an area of the map, and the gaps at the ends of its walls that are barely wider than the body. Yields for
 * time slicing.
 */
export function* findOpenings(
  map: BuiltMap,
  body: WalkingBody,
  { minX, minZ, maxX, maxZ }: Bounds,
): Generator<void, Opening[]> {
  const openings = (map.doorDefinitions ?? [])
    .map(doorOpening)
    .filter(({ sill: { x, z } }) => x >= minX && x <= maxX && z >= minZ && z <= maxZ);
  if (!map.def.mapDocument) return openings;
  const walls = map.solidIndex.within(minX, minZ, maxX, maxZ);
  return yield* findGaps(map, body, walls, MAX_GAP_METRES, openings);
}

/** Adds the gaps at the ends of the walls to the known openings. What is nearby is looked up if it isn't given. */
export function* findGaps(
  map: BuiltMap,
  body: WalkingBody,
  walls: readonly Solid[],
  maxWidth: number,
  openings: Opening[] = [],
  nearby?: readonly Solid[],
): Generator<void, Opening[]> {
  for (const wall of walls) {
    if (!isWall(wall, body)) continue;
    yield;
    for (const jamb of jambsOf(wall.rect)) {
      const gap = gapAt(map, body, wall, jamb, maxWidth, nearby);
      // Both jambs find the same gap, and it may hold a door.
      if (gap && !openings.some(({ sill, width }) => sill.distanceTo(gap.sill) < width / 2))
        openings.push(gap);
    }
  }
  return openings;
}

export const doorOpening = ({ position: [x, y, z], size: [width, height], yaw }: MapObject): Opening => ({
  sill: new V(x, y - height / 2, z),
  width,
  yaw,
});

const isWall = ({ minY, maxY, dynamicDoor }: Solid, { maxStep }: WalkingBody): boolean =>
  !dynamicDoor && maxY - minY > maxStep;

interface Jamb {
  readonly centre: V;
  readonly normal: V;
}

function jambsOf({ cx, cz, ux, uz, halfLen, halfWid }: OrientedRect): Jamb[] {
  const axes = [
    { axis: new V(ux, 0, uz), offset: halfLen, depth: 2 * halfWid },
    { axis: new V(-uz, 0, ux), offset: halfWid, depth: 2 * halfLen },
  ];
  return axes
    .filter(({ depth }) => depth <= MAX_JAMB_DEPTH_METRES)
    .flatMap(({ axis, offset }) =>
      [axis, axis.clone().negate()].map((normal) => ({
        centre: new V(cx, 0, cz).addScaledVector(normal, offset),
        normal,
      })),
    );
}

/** The gap between a jamb and the nearest wall that it faces, if the body only just fits through. */
function gapAt(
  map: BuiltMap,
  body: WalkingBody,
  wall: Solid,
  { centre, normal }: Jamb,
  maxWidth: number,
  nearby?: readonly Solid[],
): Opening | undefined {
  const { x, z } = centre;
  const floor = Math.max(wall.minY, map.heightAt(x, z));
  const origin = new V(x, floor + body.maxStep, z);
  const r = maxWidth;
  const end = origin.clone().addScaledVector(normal, r);
  let width = Infinity;
  for (const other of nearby ?? map.solidIndex.within(x - r, z - r, x + r, z + r)) {
    if (other === wall || !isWall(other, body)) continue;
    const hit = passageHit(other.rect, other.minY, other.maxY, origin, end, 0, body.bodyHigh - body.maxStep);
    if (hit !== undefined) width = Math.min(width, hit * r);
    if (width <= 2 * body.clearance) return undefined;
  }
  if (width > maxWidth) return undefined;
  const sill = new V(x, floor, z).addScaledVector(normal, width / 2);
  return { sill, width, yaw: Math.atan2(-normal.z, normal.x) };
}
