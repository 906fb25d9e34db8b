import { isWithin } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import { feetOf } from '#simulation/inventory/feet.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';

/** Cash pickups. */
export interface PickupServices {
  /** Spawns a cash pickup. */
  cash(place: Spot, amount: number): Pile;
  /** Collects all cash within a horizontal reach and a vertical tolerance, in metres: `{ reach: 3, height: 1.5 }`. */
  collectCash(actor: ActorRef, within: { readonly reach: number; readonly height?: number }): void;
}

const HEIGHT = 1.5;

export const createPickupServices = ({
  world,
  active,
  actor,
  point,
  duration,
}: ServiceContext): PickupServices =>
  Object.freeze<PickupServices>({
    cash(place, amount) {
      active();
      if (!isWithin(amount, 0, Number.MAX_VALUE)) throw new Error('Invalid cash amount');
      return world.pickups.spawnCash(point(place), amount);
    },
    collectCash(who, within) {
      const character = actor(who);
      const reach = duration(within?.reach);
      const height = duration(within.height ?? HEIGHT);
      const { pickups } = world;
      const feet = feetOf(character, new V());
      const place = new V();
      for (const pile of pickups.list) {
        if (!pile.cash) continue;
        const { x, y, z } = pickups.worldPos(pile, place);
        const isNear = Math.hypot(x - feet.x, z - feet.z) < reach && Math.abs(y - feet.y) < height;
        if (isNear) pickups.collect(character, pile);
      }
    },
  });
