import { rectanglesOverlap } from '#content/definitions/doorGeometry.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import type { DoorRecord } from './doorRecord.ts';
import type { DoorWorld, PropShape } from './doorWorld.ts';

/** Metres by which a leaf may scrape floor and ceiling, and the top and bottom of what stands beside it. */
const SCRAPE = 0.02;
const TOUCH = 0.01;
const MOST_PLAY = 0.1;
/** People without a body of their own, in metres. */
const RADIUS = 0.35;
const HEIGHT = 1.8;
const VEHICLE_HEIGHT = 3;

/** Whether the leaf would meet something if it stood on this footprint. */
export function isObstructed(world: DoorWorld, door: DoorRecord, footprint: OrientedRect): boolean {
  const leaf = fittedLeaf(door, footprint);
  return (
    !!world.map.staticMeshes?.intersectsBox(leaf, door.minY + SCRAPE, door.maxY - SCRAPE) ||
    meetsSomebody(world, door, footprint) ||
    meetsSolid(world, door, leaf) ||
    meetsProp(world, door, footprint) ||
    meetsVehicle(world, door, footprint)
  );
}

/**
 * A leaf that turns about the middle of its edge needs half its thickness beyond its doorway, and its corners reach
 * beyond its width. So that a door can fill its doorway, fixed things may come that near to it.
 */
function fittedLeaf({ properties: { hingeDepth = 0 } }: DoorRecord, leaf: OrientedRect): OrientedRect {
  const { cx, cz, ux, uz, halfLen, halfWid } = leaf;
  const play = Math.min(halfLen, MOST_PLAY);
  const sides = Math.min(play + Math.abs(hingeDepth), halfWid / 2);
  return new OrientedRect(cx, cz, ux, uz, halfLen - play, halfWid - sides);
}

function meetsSomebody({ characters }: DoorWorld, { minY, maxY }: DoorRecord, leaf: OrientedRect): boolean {
  return characters.some(
    ({ pos, removed, inVehicle, bodyHeight = HEIGHT, radius = RADIUS }) =>
      !removed &&
      !inVehicle &&
      pos.y < maxY &&
      pos.y + bodyHeight > minY + SCRAPE &&
      leaf.contains(pos.x, pos.z, radius),
  );
}

function meetsSolid({ map }: DoorWorld, { minY, maxY, solid }: DoorRecord, leaf: OrientedRect): boolean {
  const { cx, cz, halfLen, halfWid } = leaf;
  const half = Math.hypot(halfLen, halfWid);
  return map.solidIndex
    .within(cx - half, cz - half, cx + half, cz + half)
    .some(
      (other) =>
        other !== solid &&
        other.minY < maxY - TOUCH &&
        other.maxY > minY + TOUCH &&
        rectanglesOverlap(other.rect, leaf),
    );
}

function meetsProp({ physics }: DoorWorld, { minY, maxY }: DoorRecord, leaf: OrientedRect): boolean {
  return !!physics?.props.some(({ body, def }) => {
    const { x, y, z } = body.translation();
    const half = physics.halfHeight(def);
    return y - half < maxY && y + half > minY && leaf.contains(x, z, propRadius(def));
  });
}

const propRadius = ({ radius, size = [] }: PropShape): number =>
  radius ?? Math.hypot(size[0] ?? 0.5, size[2] ?? 0.5) / 2;

function meetsVehicle({ vehicles }: DoorWorld, { minY, maxY }: DoorRecord, leaf: OrientedRect): boolean {
  return vehicles.some(
    ({ alive, pos, def }) =>
      alive && pos.y < maxY && pos.y + VEHICLE_HEIGHT > minY && leaf.contains(pos.x, pos.z, def.radius),
  );
}
