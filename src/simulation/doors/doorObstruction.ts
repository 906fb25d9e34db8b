import { rectanglesOverlap } from '#content/definitions/objects/doorGeometry.ts';
import type { DoorProperties } from '#content/definitions/objects/doors.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import type { StaticMeshes } from '../map/staticMeshes.ts';
import type { DoorRecord } from './doorRecord.ts';
import type { DoorWorld, PropShape } from './doorWorld.ts';

/**
 * Overlap tolerances in metres: with static meshes (floor, ceiling), with the top and bottom of solids, with the jambs.
 */
const MESH_TOLERANCE = 0.02;
const SOLID_TOLERANCE = 0.01;
const MAX_JAMB_TOLERANCE = 0.1;
/** The same for large doors, as a share of the width: a door that is scaled with its house is thicker, too. */
const MAX_JAMB_SHARE = 0.1;
/** A mesh this near to the plane of a leaf, in metres, only touches it. */
const COPLANAR_TOLERANCE = 0.001;
const VEHICLE_HEIGHT = 3;
/** Metres by which a vehicle that leans against a leaf may overlap it. */
const LEANING_TOLERANCE = 0.03;

type Obstacles = Pick<DoorWorld, 'map' | 'characters' | 'vehicles' | 'physics'>;

/** Whether the leaf would collide with anything at this footprint. */
export function isObstructed(world: Obstacles, door: DoorRecord, footprint: OrientedRect): boolean {
  const { staticMeshes } = world.map;
  return (
    (!!staticMeshes && hitsMesh(staticMeshes, door, footprint)) ||
    hitsCharacter(world, door, footprint) ||
    hitsSolid(world, door, shrunkLeaf(door.properties, footprint)) ||
    hitsProp(world, door, footprint) ||
    hitsVehicle(world, door, footprint)
  );
}

/**
 * Shrinks the leaf for tests against static geometry. A leaf hinged at the middle of its edge sweeps half its thickness
 * past the doorway, and its corners sweep past its width; without this tolerance a door could not fill its doorway.
 */
function shrunkLeaf({ hingeDepth = 0 }: DoorProperties, leaf: OrientedRect): OrientedRect {
  const { cx, cz, ux, uz, halfLen, halfWid } = leaf;
  const tolerance = Math.min(halfLen, Math.max(MAX_JAMB_TOLERANCE, 2 * halfWid * MAX_JAMB_SHARE));
  const sides = Math.min(tolerance + Math.abs(hingeDepth), halfWid / 2);
  return new OrientedRect(cx, cz, ux, uz, halfLen - tolerance, halfWid - sides);
}

/** Whether the leaf would collide with a static mesh at this footprint. */
export function hitsMesh(
  meshes: Pick<StaticMeshes, 'intersectsBox'>,
  { properties, minY, maxY }: Pick<DoorRecord, 'properties' | 'minY' | 'maxY'>,
  footprint: OrientedRect,
): boolean {
  const leaf = shrunkLeaf(properties, footprint);
  const hitsAfterShift = (distance: number): boolean => {
    leaf.cx += leaf.ux * distance;
    leaf.cz += leaf.uz * distance;
    return meshes.intersectsBox(leaf, minY + MESH_TOLERANCE, maxY - MESH_TOLERANCE);
  };
  // A fully open leaf lies in the plane of its jamb. Only a mesh that crosses the leaf is met on both sides of it.
  return hitsAfterShift(COPLANAR_TOLERANCE) && hitsAfterShift(-2 * COPLANAR_TOLERANCE);
}

function hitsCharacter({ characters }: Obstacles, { minY, maxY }: DoorRecord, leaf: OrientedRect): boolean {
  return characters.some(
    ({ pos, alive, removed, inVehicle, bodyHeight, radius }) =>
      alive &&
      !removed &&
      !inVehicle &&
      pos.y < maxY &&
      pos.y + bodyHeight > minY + MESH_TOLERANCE &&
      leaf.contains(pos.x, pos.z, radius),
  );
}

function hitsSolid({ map }: Obstacles, { minY, maxY, solid }: DoorRecord, leaf: OrientedRect): boolean {
  const { cx, cz, halfLen, halfWid } = leaf;
  const half = Math.hypot(halfLen, halfWid);
  return map.solidIndex
    .within(cx - half, cz - half, cx + half, cz + half)
    .some(
      (other) =>
        other !== solid &&
        other.minY < maxY - SOLID_TOLERANCE &&
        other.maxY > minY + SOLID_TOLERANCE &&
        rectanglesOverlap(other.rect, leaf),
    );
}

function hitsProp({ physics }: Obstacles, { minY, maxY }: DoorRecord, leaf: OrientedRect): boolean {
  return !!physics?.props.some(({ body, def }) => {
    const { x, y, z } = body.translation();
    const half = physics.halfHeight(def);
    return y - half < maxY && y + half > minY && leaf.contains(x, z, propRadius(def));
  });
}

const propRadius = ({ radius, size = [] }: PropShape): number =>
  radius ?? Math.hypot(size[0] ?? 0.5, size[2] ?? 0.5) / 2;

function hitsVehicle(
  { vehicles }: Obstacles,
  { minY, maxY, solid }: DoorRecord,
  leaf: OrientedRect,
): boolean {
  return vehicles.some((vehicle) => {
    const { alive, pos } = vehicle;
    if (!alive || pos.y >= maxY || pos.y + VEHICLE_HEIGHT <= minY) return false;
    const meets = (rect: OrientedRect, margin = 0): boolean => {
      const footprint = vehicle.footprint(margin);
      return !!footprint && rectanglesOverlap(footprint, rect);
    };
    return meets(leaf) && (!meets(solid.rect) || meets(leaf, -LEANING_TOLERANCE));
  });
}
