// NPCs on the water: rowing to a firing position, fighting from the deck, and swimming to safety.
import { AI } from '#content/stock/npcCombat.ts';
import { distanceToEdge } from '#core/bounds.ts';
import { clamp, flatDistance, headingFromDir, wrapAngle, yawFromDir } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { staminaPolicy } from '../../characters/movement/stamina.ts';
import type { Boat } from '../../vehicles/boat/boat.ts';
import type { AiState } from './aiState.ts';
import { beginAttack } from './attack.ts';
import { between } from './npcWorld.ts';
import { face } from './walking.ts';
import { maxRange } from './weapons.ts';

/** In metres. */
const DECK_ARRIVAL = 0.35;
const EDGE_MARGIN = 30;
const SLOW_DOWN = 8;
/** A swimmer avoids boats on a way ashore that is no longer than this, and than this fraction of its range. */
const LAND_FIRST = { metres: 30, reserve: 0.8 };

/** One step of the cycle: take the helm, drive to a stand-off point, stand up and fire a burst. */
export function inBoat(ai: AiState, dt: number, target: Character, point: V): void {
  const { c, world } = ai;
  const { boat } = c;
  if (!boat) return;
  const distance = flatDistance(boat.pos, point);
  const drive = (): void => ai.setMode('drive', between(world, ...AI.driveTime));
  if (target.state === 'ground' && distance < AI.disembarkRange) {
    c.stand();
    face(c, point);
    c.input.moveY = 1;
    c.jump();
    ai.setMode('approach');
    return;
  }
  if (ai.mode !== 'attack') {
    const { helm } = boat;
    if (c.state === 'seat') {
      if (c.driving) steerToward(ai, boat, point);
      if (ai.timer > ai.modeFor && distance < maxRange(c)) beginAttack(ai);
    } else if (!helm || helm.occupant) beginAttack(ai);
    else if (!walkTo(c, helm.standSpot) && c.sit(helm)) drive();
  }
  if (ai.mode !== 'attack') return;
  c.stand();
  if (ai.attack(dt, target, point, distance)) drive();
}

/** Walks on deck toward a spot in the boat's space. Returns false once there. */
export function walkTo(c: Character, spot: V): boolean {
  if (flatDistance(spot, c.local) < DECK_ARRIVAL) return false;
  c.yaw = yawFromDir(spot.x - c.local.x, spot.z - c.local.z);
  c.input.moveY = 1;
  return true;
}

/** Steers to a point that weaves slowly around the target, and away from the edge of the world. */
export function steerToward({ c, world, side, wander }: AiState, { x, z, heading }: Boat, target: V): void {
  const bearing = headingFromDir(x - target.x, z - target.z) + 0.6 * side + 0.3 * Math.sin(wander);
  const dx = target.x + AI.engageDistance * Math.sin(bearing) - x;
  const dz = target.z + AI.engageDistance * Math.cos(bearing) - z;
  const isNearEdge = distanceToEdge(world.map.bounds, { x, z }) < EDGE_MARGIN;
  const wanted = isNearEdge ? headingFromDir(-x, -z) : headingFromDir(dx, dz);
  c.input.moveX = -clamp(1.6 * wrapAngle(wanted - heading), -1, 1);
  c.input.moveY = Math.hypot(dx, dz) > SLOW_DOWN ? 1 : 0.35;
}

/** How far a swimmer gets before it drowns. */
const range = (c: Character): number => (c.stamina / staminaPolicy(c).swim.moveDrain) * c.body.swimSpeed;

/** Swims to the nearer of a floating boat and dry land; without an enemy, rather to land. */
export function swim(ai: AiState): void {
  const { c, world } = ai;
  const land = world.map.nearestLand(c.pos.x, c.pos.z);
  const ashore = land ? flatDistance(land, c.pos) : Infinity;
  // Without an enemy, it would stay in the boat for good.
  const avoidsBoats = !ai.memory && ashore < Math.min(LAND_FIRST.metres, LAND_FIRST.reserve * range(c));
  let reach = avoidsBoats ? 0 : Math.min(AI.swimSearchRadius, ashore);
  let boat: Boat | undefined;
  for (const other of world.boats) {
    const distance = flatDistance(other, c.pos);
    if (other.afloat && distance < reach) [boat, reach] = [other, distance];
  }
  if (boat && c.climb(boat)) {
    ai.setMode('drive');
    return;
  }
  const refuge = boat ?? land;
  if (refuge) c.yaw = yawFromDir(refuge.x - c.pos.x, refuge.z - c.pos.z);
  c.input.moveY = 1;
  ai.setMode('approach');
}
