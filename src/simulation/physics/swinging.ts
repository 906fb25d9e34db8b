import { V } from '#core/vector.ts';
import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** Per second. */
const DAMPING = 0.25;
/** A rope this much nearer to the vertical than to the ground carries its lower end; a flatter one tows it. */
const MIN_RISE = 0.5;

const ends = [new V(), new V()] as const;
const velocity = new V();

/** Slows what hangs from a rope, which would otherwise swing for many minutes. */
export function slowSwinging({ ropes }: Pick<PhysicsState, 'ropes'>, dt: number): void {
  for (const rope of ropes) {
    const load = rope.isValid() ? loadOf(rope.body1(), rope.body2()) : undefined;
    if (!rope.isValid()) ropes.delete(rope);
    if (!load?.isDynamic() || load.isSleeping()) continue;
    load.setLinvel(velocity.copy(load.linvel()).multiplyScalar(1 - DAMPING * dt), false);
  }
}

/** The lower end of a steep rope. */
function loadOf(first: RigidBody, second: RigidBody): RigidBody | undefined {
  const [from, to] = ends;
  to.copy(second.translation()).sub(from.copy(first.translation()));
  if (Math.abs(to.y) < MIN_RISE * to.length()) return undefined;
  return to.y < 0 ? second : first;
}
