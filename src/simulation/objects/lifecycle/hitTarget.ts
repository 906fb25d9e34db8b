// The user data on an object's rigid body that receives shots.
import { PHYSICS } from '#content/stock/physics.ts';
import { isRecord } from '#core/plainData.ts';
import { pushingDamage } from '../../endlessDamage.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { BodyRecord } from '../../physics/physicsState.ts';
import type { Actor } from '../../world.ts';
import { characterIfPresent } from '../state/eventContext.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { damageObject } from './damage.ts';

export interface HitTarget extends BodyRecord {
  readonly object: ObjectRecord;
}

/** Lets shots damage the object and, unless it is or was a door, push it. */
export function attachHitTarget(objects: ObjectStore, object: ObjectRecord, body: RigidBody): void {
  const { world } = objects;
  const target: HitTarget = {
    object,
    body,
    def: { effect: 'wood' },
    hit(point, direction, damage, context) {
      // An earlier pellet of the same shot may have destroyed it.
      if (object.removed) return;
      if (!object.definition.components.door) {
        world.physics?.impulse(body, direction, pushingDamage(damage) * PHYSICS.bulletPush, point);
      }
      const instigator = isRecord(context) ? (context.instigator as Actor | undefined) : undefined;
      damageObject(objects, object, damage, {
        source: 'bullet',
        instigator: characterIfPresent(world, instigator),
        position: point.toArray(),
      });
    },
  };
  body.userData = target;
}
