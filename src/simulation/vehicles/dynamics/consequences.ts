// What a physics step does to a vehicle and to the characters in its way.
import { CHARACTER } from '#content/stock/character.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { takeDamage } from '../../combat/takeDamage.ts';
import { eject } from '../base/crew.ts';
import { inBox } from '../base/hitBoxes.ts';
import { isLostAtSea } from '../base/sea.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { VehicleEntry } from '../host/vehicleEntry.ts';

const CRASH_COOLDOWN_SECONDS = 0.35;
/** m/s. Whoever holds the key to land a helicopter comes down with 10 m/s, and survives that on land. */
const MAX_DITCHING_SPEED = 12;
/**
 * Metres: the tested point above a character's feet, the margins around the hit box, and the reach ahead of it, because
 * people are pushed out of its way between two steps.
 */
const RUN_OVER = { height: 0.6, margin: 0.4, verticalMargin: 0.5, ahead: 0.1 };
const RUN_OVER_IMPULSE = 10;

const push = new V();
const span = new V();
const local = new V();
const inverse = new Quaternion();

/** A cheap upper bound on the distance in metres from the origin to the feet of a character that the box hits. */
const boxReach = ({ x, y, z, w, h, l }: HitBox): number =>
  Math.abs(x) +
  Math.abs(y) +
  Math.abs(z) +
  (w + h + l) / 2 +
  2 * RUN_OVER.margin +
  RUN_OVER.verticalMargin +
  RUN_OVER.height;

/** `pedestrians` are the characters that are neither in a vehicle nor aboard a boat. */
export function applyConsequences(
  entry: VehicleEntry,
  vehicle: Vehicle,
  pedestrians: readonly CharacterState[],
  dt: number,
): void {
  const { world, kind, pos } = vehicle;
  const { position } = entry.state;
  crash(entry, vehicle, dt);
  if (isLostAtSea(world, kind, position) && !vehicle.deckSpot()) {
    // Until now, it is that of the last frame.
    pos.copy(position);
    sink(vehicle, entry.state.velocity.length());
  }
  if (pedestrians.length > 0 && (kind === 'tank' || kind === 'car')) runOver(entry, vehicle, pedestrians);
}

/** Whoever drives into the water or lands on it gets out and swims. Whoever crashes into it dies with the aircraft. */
function sink(vehicle: Vehicle, speed: number): void {
  const isCrash = vehicle.kind !== 'car' && speed > MAX_DITCHING_SPEED;
  const swimmers = isCrash ? [] : vehicle.crew;
  for (const occupant of swimmers) vehicle.removeOccupant(occupant);
  vehicle.destroy(undefined);
  for (const occupant of swimmers) {
    eject(vehicle, occupant);
    // Until the next step, they would be seen on the bottom.
    const { pos } = occupant;
    pos.y = Math.max(pos.y, vehicle.world.waveHeight(pos.x, pos.z) - CHARACTER.swimDepth);
  }
}

function crash(entry: VehicleEntry, vehicle: Vehicle, dt: number): void {
  const { crashThreshold, crashDamage } = vehicle.def.physics;
  entry.impactCooldown = Math.max(0, entry.impactCooldown - dt);
  const excess = entry.state.velocity.distanceTo(entry.previousVelocity) - (crashThreshold ?? Infinity);
  if (excess <= 0 || entry.impactCooldown > 0) return;
  entry.impactCooldown = CRASH_COOLDOWN_SECONDS;
  vehicle.damage(excess * (crashDamage ?? 0), 'crash');
}

/** Characters have no colliders for vehicles, so the hit boxes are swept along this step's path instead. */
function runOver(
  { state, driver, lastPosition }: VehicleEntry,
  { def, world, team }: Vehicle,
  pedestrians: readonly CharacterState[],
): void {
  const { physics, hitBoxes } = def;
  if (!driver || !('runOverSpeed' in physics) || !physics.runOverDamage) return;
  if (!(push.copy(state.velocity).setY(0).length() > (physics.runOverSpeed ?? Infinity))) return;
  push.normalize();
  inverse.copy(state.rotation).conjugate();
  span.subVectors(state.position, lastPosition).addScaledVector(push, RUN_OVER.ahead);
  const spanSq = span.lengthSq();
  const reach = span.length() + Math.max(...hitBoxes.map(boxReach));
  for (const victim of pedestrians) {
    if (victim.pos.distanceToSquared(lastPosition) > reach * reach) continue;
    if (!victim.alive) continue;
    if (victim.team === team && !world.friendlyFire) continue;
    local.subVectors(victim.pos, lastPosition);
    local.addScaledVector(span, -clamp(local.dot(span) / spanSq, 0, 1));
    local.y += RUN_OVER.height;
    local.applyQuaternion(inverse);
    if (!hitBoxes.some((box) => inBox(local, box, RUN_OVER.margin, RUN_OVER.verticalMargin))) continue;
    takeDamage(victim, physics.runOverDamage, undefined, driver, push, RUN_OVER_IMPULSE, {
      kind: 'crush',
    });
    if (victim.prone < 0.5) victim.corpse?.body?.knockOver(state.velocity);
  }
}
