import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { AiState } from './aiState.ts';
import { inBoat, swim } from './boats.ts';
import { onFoot } from './fightOnFoot.ts';
import { search } from './idle.ts';

const WEAVE_RADIANS_PER_SECOND = 0.35;
/** How far an unarmed NPC goes for a gun in the middle of a fight, in metres. */
const FETCH_RADIUS = 12;

const point = new V();

/** The built-in decision of an NPC that is not in a vehicle. */
export function think(ai: AiState, dt: number): void {
  const { c, target } = ai;
  ai.wander += WEAVE_RADIANS_PER_SECOND * dt;
  if (c.state === 'swim') swim(ai);
  if (c.state !== 'ground' && !c.aboard) return;
  if (!target) {
    if (c.state !== 'ground') return;
    ai.manageWeapons();
    if (!search(ai, dt) && !ai.rideAlong(dt)) ai.idleAround(dt);
    return;
  }
  ai.lastSeen = undefined;
  ai.manageWeapons(flatDistance(c.pos, target.eyeWorld(point)));
  if (c.aboard) inBoat(ai, dt, target, point);
  else if (!ai.fetchWeapon(FETCH_RADIUS)) onFoot(ai, dt, target, point);
}
