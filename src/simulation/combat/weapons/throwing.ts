import { CHARACTER } from '#content/stock/character.ts';
import type { ThrowableDefinition } from '#content/stock/items/itemDefinition.ts';
import { AI } from '#content/stock/npcCombat.ts';
import { V } from '#core/vector.ts';
import { emitGuarded } from '../../emitGuarded.ts';
import { GRENADE_RADIUS } from '../../physics/droppedBodies.ts';
import type { Attacker } from '../combatWorld.ts';

/** Metres from the eyes at which a throw along the look starts. */
const RELEASE = { ahead: 0.6, below: 0.12 };
/** Metres: how far ahead walls are looked for, and the gap kept to one. */
const WALL = { probe: 0.75, gap: 0.12 };
/** Metres ahead of the release in which cover is looked for. */
const COVER_PROBE = 1.5;
const UP = new V(0, 1, 0);
/** Metres below the eyes at which a throw at a point starts. */
const AIMED_RELEASE_BELOW = 0.1;
/** Seconds added to an estimated flight time, which raises the arc. */
const LOB_SECONDS = 0.2;

/** Throws along the look direction. Returns false with the face against a wall. */
export function throwAhead(thrower: Attacker, { speed, lift }: ThrowableDefinition): boolean {
  const origin = thrower.eyeWorld(new V());
  const look = thrower.lookDir(new V());
  const { world } = thrower;
  const eyeHeight = origin.y;
  const room = (world.rayStatic(origin, look, WALL.probe)?.t ?? Infinity) - WALL.gap;
  if (room < 0) return false;
  origin.addScaledVector(look, Math.min(RELEASE.ahead, room));
  const velocity = thrower.velocity(new V()).addScaledVector(look, speed);
  velocity.y += lift;
  origin.y += isBehindCover(world, origin, look, velocity) ? GRENADE_RADIUS : -RELEASE.below;
  // Whoever lies and looks down, or uphill, has the ground there.
  const floor = world.landingHeight(origin.x, origin.z, eyeHeight - CHARACTER.stepUp, CHARACTER.stepUp);
  origin.y = Math.max(origin.y, floor + GRENADE_RADIUS);
  return launch(thrower, origin, velocity);
}

/** Whether a throw would hit cover that one sees over, unless it starts just above the line of sight. */
function isBehindCover(world: Attacker['world'], sight: V, look: V, velocity: V): boolean {
  const direction = velocity.clone().normalize();
  const isFree = (height: number): boolean =>
    [-GRENADE_RADIUS, 0, GRENADE_RADIUS].every(
      (up) => !world.rayStatic(sight.clone().addScaledVector(UP, height + up), direction, COVER_PROBE),
    );
  return (
    !isFree(-RELEASE.below) &&
    isFree(GRENADE_RADIUS) &&
    !world.rayStatic(sight, look, COVER_PROBE) &&
    !world.rayStatic(sight, UP, 2 * GRENADE_RADIUS)
  );
}

/** Throws on the ballistic arc that reaches a point after `flightTime` seconds, estimated from the distance if absent. */
export function throwAt(thrower: Attacker, def: ThrowableDefinition, point: V, flightTime = 0): boolean {
  const origin = thrower.eyeWorld(new V());
  origin.y -= AIMED_RELEASE_BELOW;
  const velocity = new V().subVectors(point, origin);
  const seconds = flightTime > 0 ? flightTime : velocity.length() / AI.rockSpeedGuess + LOB_SECONDS;
  const { world } = thrower;
  const gravity = world.projectiles.gravityOf(def);
  velocity.divideScalar(seconds);
  velocity.y += 0.5 * gravity * seconds;
  // It starts some way along the arc, or it would come out of the thrower's face.
  if (!world.rayStatic(origin, velocity.clone().normalize(), WALL.probe)) {
    const passed = Math.min(RELEASE.ahead / velocity.length(), seconds / 2);
    origin.addScaledVector(velocity, passed);
    origin.y -= 0.5 * gravity * passed ** 2;
    velocity.y -= gravity * passed;
  }
  return launch(thrower, origin, velocity);
}

/** Releases the held item. Returns false if it is no throwable, or the throw is not finite. */
export function launch(thrower: Attacker, origin: V, velocity: V): boolean {
  const { world, item } = thrower;
  const { def } = item;
  if (def.kind !== 'throwable' || !Number.isFinite(origin.lengthSq() + velocity.lengthSq())) return false;
  world.projectiles.spawn(origin, velocity, thrower, def.damage, def);
  thrower.cooldown = def.cooldown;
  thrower.throwAnim = 1;
  if (!def.infinite) thrower.inv.take(item.id, 1);
  if (def.fuse) emitGuarded(world, 'thrown', { character: thrower, item: def });
  return true;
}
