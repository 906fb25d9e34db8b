import { V } from '#core/vector.ts';
import type { ImpulseJoint, RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** Per second. */
const DAMPING = 0.25;
/** A rope this much nearer to the vertical than to the ground carries its lower end; a flatter one tows it. */
const MIN_RISE = 0.5;

/** Metres and radians per second. */
const STILL_SPEED = 0.15;

const ends = [new V(), new V()] as const;
const velocity = new V();

/** Slows what hangs from a rope or turns on a fixed hinge, such as a gate, which would otherwise go on for many minutes. */
export function slowSwinging({ R, swinging }: Pick<PhysicsState, 'R' | 'swinging'>, dt: number): void {
  for (const joint of swinging) {
    if (!joint.isValid()) {
      swinging.delete(joint);
      continue;
    }
    const load = loadOf(joint, joint.type() === R.JointType.Revolute);
    if (!load?.isDynamic() || load.isSleeping()) continue;
    load.setLinvel(velocity.copy(load.linvel()).multiplyScalar(1 - DAMPING * dt), false);
    load.setAngvel(velocity.copy(load.angvel()).multiplyScalar(1 - DAMPING * dt), false);
  }
}

/** What is joined to something that stays where it is, or the lower end of a steep rope. Wheels on a cart roll freely. */
function loadOf(joint: ImpulseJoint, isHinge: boolean): RigidBody | undefined {
  const [first, second] = [joint.body1(), joint.body2()];
  if (!first.isDynamic() || (isHinge && isStill(first))) return second;
  if (!second.isDynamic() || (isHinge && isStill(second))) return first;
  const [from, to] = ends;
  to.copy(second.translation()).sub(from.copy(first.translation()));
  if (isHinge || Math.abs(to.y) < MIN_RISE * to.length()) return undefined;
  return to.y < 0 ? second : first;
}

const isStill = (body: RigidBody): boolean =>
  Math.max(velocity.copy(body.linvel()).length(), velocity.copy(body.angvel()).length()) < STILL_SPEED;
