// What shots find on the body of an object.
import { PHYSICS } from '#content/stock/physics.ts';
import { isRecord } from '#core/plainData.ts';
import type { RigidBody } from '../physics/engine.ts';
import type { BodyRecord } from '../physics/physicsState.ts';
import type { Actor } from '../world.ts';
import { damageObject } from './damage.ts';
import { stillHere } from './eventContext.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';

export interface HitTarget extends BodyRecord {
  readonly object: ObjectRecord;
}

/** Lets shots damage an object and push it, unless it hangs or hung on a hinge. */
export function makeTarget(objects: ObjectKeeper, object: ObjectRecord, body: RigidBody): void {
  const { world } = objects;
  const target: HitTarget = {
    ...{ object, body, def: { effect: 'wood' } },
    hit(point, direction, damage, context) {
      // Of several pellets one may have destroyed it already.
      if (object.removed) return;
      if (!object.definition.components.door) {
        world.physics?.impulse(body, direction, damage * PHYSICS.bulletPush, point);
      }
      const instigator = isRecord(context) ? (context.instigator as Actor | undefined) : undefined;
      damageObject(objects, object, damage, {
        ...{ source: 'bullet', instigator: stillHere(world, instigator) },
        position: point.toArray(),
      });
    },
  };
  body.userData = target;
}
