import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { Vehicle } from '../base/vehicle.ts';

/** The ground's slope is measured this many metres around the vehicle's middle. */
const SLOPE_REACH = 1;
/** A vehicle that is placed higher above the ground, in metres, is in the air. */
const STANDING_HEIGHT = 0.5;
const UP = new V(0, 1, 0);

/**
 * Where a vehicle's body starts. Vehicles are placed level: on a slope, a part of them would start in the ground, which
 * throws them over. `feet` are the lowest points of the hull and the wheels, in the vehicle's frame.
 */
export function startingPose(
  { world, pos, group }: Vehicle,
  feet: readonly V[],
): { position: V; rotation: Quaternion } {
  const position = pos.clone();
  const rotation = group.quaternion.clone();
  const { x, y, z } = position;
  const heightAt = (dx: number, dz: number): number => world.landingHeight(x + dx, z + dz, y);
  const middle = heightAt(0, 0);
  if (y - middle < STANDING_HEIGHT) {
    const slopeAlong = (dx: number, dz: number): number =>
      commonSlope(middle - heightAt(-dx, -dz), heightAt(dx, dz) - middle) / SLOPE_REACH;
    const normal = new V(-slopeAlong(SLOPE_REACH, 0), 1, -slopeAlong(0, SLOPE_REACH)).normalize();
    rotation.premultiply(new Quaternion().setFromUnitVectors(UP, normal));
  }
  const depths = feet.map((foot) => {
    const point = foot.clone().applyQuaternion(rotation).add(position);
    return world.landingHeight(point.x, point.z, point.y) - point.y;
  });
  position.y += Math.max(0, ...depths);
  return { position, rotation };
}

/** The lesser of two rises in a row. A kerb or an edge, with level ground on one side, is no slope. */
const commonSlope = (before: number, after: number): number =>
  before * after > 0 ? Math.sign(after) * Math.min(Math.abs(before), Math.abs(after)) : 0;
