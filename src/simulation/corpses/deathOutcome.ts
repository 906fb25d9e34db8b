import type { Bounds } from '#core/bounds.ts';
import { isVector3Tuple, isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { V } from '#core/vector.ts';
import type { Actor } from '../world.ts';
import type { CorpseWorld, DeathContext, DeathOutcome } from './corpseWorld.ts';

interface Outcome extends DeathOutcome {
  readonly corpse: boolean;
  readonly loot: boolean;
}

const HOOK = 'deathOutcome hook';

/** Asks the mode what a death at `position` leaves. If the hook fails or answers badly, the defaults apply. */
export function decideOutcome(world: CorpseWorld, actor: Actor, context: DeathContext, position: V): Outcome {
  const { guard, mode, bounds } = world;
  const remains = context.vehicleDestroyed !== true;
  const defaults = { corpse: remains, loot: remains };
  const ask = (): unknown => mode?.deathOutcome?.(actor, { ...context, position: position.toArray() });
  const answer = guard.run(HOOK, ask, undefined) ?? {};
  return guard.run(HOOK, () => checkOutcome(answer, defaults, bounds), defaults);
}

function checkOutcome(answer: unknown, defaults: Outcome, { minX, maxX, minZ, maxZ }: Bounds): Outcome {
  if (!isRecord(answer)) throw new Error('Invalid death outcome');
  const { corpse = defaults.corpse, loot = defaults.loot, position } = answer;
  if (typeof corpse !== 'boolean' || typeof loot !== 'boolean') throw new Error('Invalid death outcome');
  if (position === undefined) return { corpse, loot };
  // Copied, since `every` skips the holes of a sparse array.
  const point: unknown = Array.isArray(position) && [...position];
  if (!isVector3Tuple(point)) throw new Error('Invalid death position');
  const [x, , z] = point;
  if (!isWithin(x, minX, maxX) || !isWithin(z, minZ, maxZ)) throw new Error('Death position outside map');
  return { corpse, loot, position: point };
}
