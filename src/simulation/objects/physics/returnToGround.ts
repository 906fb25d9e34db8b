// The engine sometimes lets thin things, such as panels, slip through the terrain, which is a surface without thickness.
import type { Vector3Like } from '#core/vector.ts';
import type { RigidBody } from '../../physics/engine.ts';
import { joinedBodies } from '../../physics/joinedBodies.ts';
import { isUnderGround } from '../../physics/underGround.ts';
import type { HasMap } from '../../world.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectPhysics } from '../state/objectWorld.ts';
import { orientation } from '../state/pose.ts';
import { axesOf, cornersOf } from './uprightBoxes.ts';

/** Metres below the ground. */
const MIN_DEPTH = 0.3;
const STILL = { x: 0, y: 0, z: 0 };

/**
 * Puts a thing back onto the ground if that is above it and nothing is below, along with what it is joined to: a part that
 * moved alone would fling the others away. Machines that are partly above the ground don't fall. Off the map's edge,
 * things fall on.
 */
export function returnToGround(
  { map }: HasMap,
  { R, rw }: ObjectPhysics,
  { position: [x, y, z], rotation, definition: { size, physics } }: ObjectRecord,
  body: RigidBody,
): void {
  if (y > map.heightAt(x, z) - MIN_DEPTH || !physics.collision) return;
  const parts = joinedBodies({ R, rw }, body, 'rigid');
  const depths = parts.map((part) => depthOf(map, part.translation()));
  if (Math.min(...depths) < 0 || !parts.every((part) => part.isDynamic())) return;
  if (!isUnderGround({ R, rw }, { x, y, z })) return;
  const deepest = Math.max(...depths);
  // Also the end that is higher on a slope comes above the ground, or else it would slip through again.
  const lifts = cornersOf(size, axesOf(orientation(rotation))).map(
    (corner) => Math.max(deepest, map.heightAt(x + corner.x, z + corner.z) - y) - corner.y,
  );
  const lift = Math.max(...lifts);
  for (const part of parts) {
    const at = part.translation();
    part.setTranslation({ ...at, y: at.y + lift }, true);
    part.setLinvel(STILL, true);
    part.setAngvel(STILL, true);
  }
}

const depthOf = (map: HasMap['map'], { x, y, z }: Vector3Like): number => map.heightAt(x, z) - y;
