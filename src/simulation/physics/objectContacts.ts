// Reports the engine's contact forces to world objects.
import { V } from '#core/vector.ts';
import type { EngineWorld, RigidBody, TempContactForceEvent } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** m/s. Limits the impulse reported for a single contact. */
const MAX_SPEED = 8;

/** The user data that the object system stores on an object's body. */
interface ObjectRecord {
  readonly handle: object;
  readonly removed?: boolean;
  readonly released?: boolean;
  readonly definition: { readonly physics: { readonly mass?: number } };
}

interface Measured {
  readonly object: ObjectRecord;
  readonly force: number;
  readonly impulse: V;
  /** What has struck the object while it was fixed. */
  readonly striker: RigidBody | null | undefined;
}

export function reportContacts(
  { rw, contactEvents, world, dynamicVehicles }: PhysicsState,
  dt: number,
): void {
  const { objects } = world;
  // Collect first: an impact handler may modify the world, which is not allowed while events are being drained.
  const measured: Measured[] = [];
  contactEvents.drainContactForceEvents((event) => {
    // The reported force acts on the second body.
    const [first, second] = [event.collider1(), event.collider2()];
    measure(rw, event, first, second, -dt, measured);
    measure(rw, event, second, first, dt, measured);
  });
  for (const { object, force, impulse, striker } of measured) {
    if (object.removed) continue;
    const isFixed = !object.released;
    const strike = (): boolean => {
      objects.impact(object.handle, { force, impulse });
      return isFixed && (object.released || object.removed) === true;
    };
    if (striker) dynamicVehicles.breakThrough(striker, object.definition.physics.mass ?? 1, strike);
    else strike();
  }
}

/** Adds the contact if the collider belongs to a world object. `seconds` is negative for the event's first collider. */
function measure(
  rw: EngineWorld,
  event: TempContactForceEvent,
  collider: number,
  other: number,
  seconds: number,
  out: Measured[],
): void {
  const body = rw.getCollider(collider)?.parent();
  const object = (body?.userData as { object?: ObjectRecord } | undefined)?.object;
  if (!object || object.removed) return;
  const impulse = new V();
  event.totalForce(impulse);
  impulse.multiplyScalar(seconds).clampLength(0, MAX_SPEED * (object.definition.physics.mass ?? 1));
  const striker = body?.isFixed() && !object.released ? rw.getCollider(other)?.parent() : undefined;
  out.push({ object, force: event.totalForceMagnitude(), impulse, striker });
}
