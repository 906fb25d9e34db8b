// Undoing a hold of the gravity tool: what was held goes back, and so does all that is joined to it. If a part stayed
// behind, its joint would fling it after the others.
import type { World } from '#game/world/world.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { PlacedTarget } from '../construction/constructionState.ts';
import { editEntry, type UndoEntry } from '../construction/history.ts';
import { isInVehicle } from '../construction/moveProblem.ts';
import { editRefusalOf } from '../construction/permission.ts';
import { applyPose, isLive, joinedTargets, type Pose, poseOf, stopBody } from '../construction/target.ts';
import { liftReturned } from './liftThings.ts';
import type { ToolGunState } from './toolGunState.ts';

/** A smaller change of position (metres) or of the quaternion's components isn't worth an undo step. */
const MOVE_EPSILON = 0.001;

/** Where all is that is joined to the body; its own target comes first. */
export const placesWith = (world: World, body: RigidBody): PlacedTarget[] =>
  joinedTargets(world, body).map((target) => ({ target, before: poseOf(target) }));

export function hasMoved({ target, before }: PlacedTarget): boolean {
  const { position, rotation } = poseOf(target);
  // A quaternion and its negative are the same rotation.
  const sign = rotation.dot(before.rotation) < 0 ? -1 : 1;
  const turn = (['x', 'y', 'z', 'w'] as const).reduce(
    (sum, key) => sum + Math.abs(rotation[key] - sign * before.rotation[key]),
    0,
  );
  return turn > MOVE_EPSILON || position.distanceTo(before.position) > MOVE_EPSILON;
}

/** A vehicle or boat goes back, too. Otherwise, undo would remove it, or what was built before. */
export function undoCraftHold(world: World, body: RigidBody, craft: Vehicle | Boat, before: Pose): UndoEntry {
  const target = { body, owner: undefined, label: '' };
  return editEntry({
    exists: () => !craft.removed && body.isValid(),
    refusal() {
      const isBoarded = ('crew' in craft ? craft.crew.length : craft.passengers.size) > 0;
      if (isBoarded) return { reason: 'somebody is aboard', isLasting: true };
      const isTaken = isInVehicle(world, target, before, []);
      return isTaken ? { reason: 'another vehicle stands there', isLasting: true } : undefined;
    },
    revert() {
      body.setTranslation(before.position, true);
      body.setRotation(before.rotation, true);
      stopBody(body);
    },
  });
}

/** `places` are those at pick-up. What isn't joined to the held target any more stays where it is. */
export function undoHold(tool: ToolGunState, places: readonly [PlacedTarget, ...PlacedTarget[]]): UndoEntry {
  const { world } = tool;
  const [{ target: held }] = places;
  /** Undefined for what has been joined to it since. */
  const moved = (): (PlacedTarget | undefined)[] =>
    joinedTargets(world, held.body)
      .map(({ body }) => places.find(({ target }) => target.body === body))
      .filter((place) => !place || hasMoved(place));
  return editEntry({
    exists: () => isLive(world, held),
    refusal() {
      for (const place of moved()) {
        const isStuck = place?.target !== held && !place?.target.body?.isDynamic();
        if (!place || isStuck) {
          const reason = `"${held.label}" is joined to something that can't go back with it`;
          return { reason, isLasting: true };
        }
        // However far they were thrown.
        const refusal = editRefusalOf(tool, place.target, 'grab', Infinity);
        if (refusal) return refusal;
      }
      return undefined;
    },
    revert() {
      const returned = moved().flatMap((place) => place ?? []);
      for (const { target, before } of returned) {
        applyPose(world, target, before);
        if (target.body) stopBody(target.body);
      }
      liftReturned(
        world,
        returned.flatMap(({ target }) => target.body ?? []),
      );
    },
  });
}
