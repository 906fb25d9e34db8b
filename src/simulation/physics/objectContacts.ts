// Passes the forces that the engine measured on world objects on to them.
import { V } from '#core/vector.ts';
import type { TempContactForceEvent } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** m/s: no single contact hands an object more speed than this. */
const MOST_SPEED = 8;

/** What the object system leaves on the body of an object. */
interface ObjectRecord {
  readonly handle: object;
  readonly removed?: boolean;
  readonly definition: { readonly physics: { readonly mass?: number } };
}

interface Measured {
  readonly object: ObjectRecord;
  readonly force: number;
  readonly impulse: V;
}

export function reportContacts({ rw, contactEvents, world }: PhysicsState, dt: number): void {
  const { objects } = world;
  if (!objects) return;
  // An object that is hit may change the world, which must not happen while the engine hands out its events.
  const measured: Measured[] = [];
  const take = (event: TempContactForceEvent, side: number, sign: number): void => {
    const record = rw.getCollider(side)?.parent()?.userData as { object?: ObjectRecord } | undefined;
    const object = record?.object;
    if (!object || object.removed) return;
    const impulse = new V();
    event.totalForce(impulse);
    impulse.multiplyScalar(sign * dt).clampLength(0, MOST_SPEED * (object.definition.physics.mass ?? 1));
    measured.push({ object, force: event.totalForceMagnitude(), impulse });
  };
  contactEvents.drainContactForceEvents((event) => {
    // The force is the one on the second body.
    take(event, event.collider1(), -1);
    take(event, event.collider2(), 1);
  });
  for (const { object, force, impulse } of measured) {
    if (!object.removed) objects.impact(object.handle, { force, impulse });
  }
}
