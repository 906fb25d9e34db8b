// What hangs on a target, and moves with it.
import type { World } from '#game/world/world.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import { liftCovered } from '../tools/liftThings.ts';
import type { PlacedTarget } from './constructionState.ts';
import {
  applyPose,
  type ConstructionTarget,
  isAlwaysFixed,
  type Pose,
  poseOf,
  stopBody,
  targetOf,
} from './target.ts';

/** All that is hinged or welded to the target, frozen or not, unless something that stays where it is holds it, too. */
export function loadOf(world: World, { body }: ConstructionTarget): PlacedTarget[] {
  const { physics } = world;
  if (!physics || !body) return [];
  const follows = (part: RigidBody): boolean => {
    const target = part === body ? undefined : targetOf(world, part.userData);
    return !!target && !target.object?.door && !isAlwaysFixed(target);
  };
  const partsWith = (part: RigidBody) => joinedBodies(physics, part, 'rigid', follows);
  const parts = partsWith(body);
  const held = new Set(parts.filter((part) => part !== body && !follows(part)).flatMap(partsWith));
  return parts
    .filter((part) => follows(part) && !held.has(part))
    .flatMap((part) => targetOf(world, part.userData) ?? [])
    .map((target) => ({ target, before: poseOf(target) }));
}

/** Where a part of the load goes when the target goes from one pose to another. */
export function carriedPose({ position, rotation }: Pose, from: Pose, to: Pose): Pose {
  const turn = to.rotation.clone().multiply(from.rotation.clone().invert());
  return {
    position: position.clone().sub(from.position).applyQuaternion(turn).add(to.position),
    rotation: turn.multiply(rotation),
  };
}

/**
 * Moves the target with its load, which its joints would fling after it. What is in `places` goes there instead. Returns
 * where the load was.
 */
export function moveWithLoad(
  world: World,
  target: ConstructionTarget,
  to: Pose,
  places: readonly PlacedTarget[] = [],
): PlacedTarget[] {
  const from = poseOf(target);
  const load = loadOf(world, target);
  applyPose(world, target, to);
  for (const { target: part, before } of load) {
    const place = places.find(({ target: { body } }) => body === part.body);
    applyPose(world, part, place?.before ?? carriedPose(before, from, to));
    if (part.body) stopBody(part.body);
  }
  if (target.object) liftCovered(world, target.object);
  return load;
}
