import type { JointAxesMask } from '@dimforge/rapier3d-compat';
import type { ImpulseJoint, RigidBody } from './engine.ts';
import { joinedBodies } from './joinedBodies.ts';
import type { PhysicsState } from './physicsState.ts';

/** Metres. What only touches goes on colliding, such as a gate and its stop. */
const MIN_OVERLAP = 0.01;

/**
 * Turns off contacts between parts that overlap, of the two machines that are about to be joined: the engine would push
 * them apart without end, against the joints. Returns the joints that do so, which hold nothing.
 */
export function ignoreOverlaps(
  { R, rw }: Pick<PhysicsState, 'R' | 'rw'>,
  first: RigidBody,
  second: RigidBody,
): ImpulseJoint[] {
  const partsWith = (body: RigidBody) => joinedBodies({ R, rw }, body, 'rigid', () => true);
  const [parts, others] = [partsWith(first), partsWith(second)];
  if (others.some(({ handle }) => handle === first.handle)) return [];
  const centre = { x: 0, y: 0, z: 0 };
  const loose = R.JointData.generic(centre, centre, { x: 1, y: 0, z: 0 }, 0 as JointAxesMask);
  const pairs = parts.flatMap((part) => others.map((other) => [part, other] as const));
  return pairs
    .filter((pair) => overlap(...pair))
    .map((pair) => {
      const joint = rw.createImpulseJoint(loose, ...pair, false);
      joint.setContactsEnabled(false);
      return joint;
    });
}

const collidersOf = (body: RigidBody) =>
  Array.from({ length: body.numColliders() }, (_, n) => body.collider(n));

const overlap = (part: RigidBody, other: RigidBody): boolean =>
  collidersOf(part).some((own) =>
    collidersOf(other).some((its) => (own.contactCollider(its, 0)?.distance ?? 0) < -MIN_OVERLAP),
  );
