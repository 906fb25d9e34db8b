import { PHYSICS } from '#content/stock/physics.ts';
import { distanceToEdge } from '#core/bounds.ts';
import { V } from '#core/vector.ts';
import { feetOf } from '../feet.ts';
import type { Collector, PickupWorld } from './pickupWorld.ts';

/** Metres ahead of the feet: where items are let go, and where they land. They may roll half a metre further. */
const AHEAD = { start: 0.6, landing: 1.15 };
/** Metres at which items are let go: below the eyes, but at least this far above the feet. */
const HEIGHT = { belowEyes: 0.5, aboveFeet: 0.3 };
/** m/s. */
const UPWARD_SPEED = 1.5;
/** Metres between the middle of an item and a wall or the map's edge. */
const WALL_MARGIN = 0.3;
/** In metres: floor this much lower than the feet is a ledge, from which items keep away. */
const LEDGE = { depth: 0.3, margin: 0.45, probeStep: 0.1 };

interface Drop {
  readonly position: V;
  /** Absent if the items lie on the ground at once. */
  readonly vel?: V;
}

/**
 * Where a character lets go of items, and how fast they move so that they land in reach. At a ledge, on stairs and on
 * steep ground they are put down, since they would tumble.
 */
export function dropAhead(world: PickupWorld, character: Collector): Drop {
  const { physics } = world;
  if (character.vehicle) return putDown(world, character.vehicle.exitSpot());
  const feet = feetOf(character, new V());
  const ahead = character.lookDir(new V()).setY(0).normalize();
  const reach = levelGroundAhead(world, feet, ahead);
  const isThrown = reach === AHEAD.landing;
  const lowest = feet.y + HEIGHT.aboveFeet;
  const height = isThrown ? Math.max(character.eyeWorld(new V()).y - HEIGHT.belowEyes, lowest) : lowest;
  const from = feet.clone().setY(height);
  const to = from.clone().addScaledVector(ahead, reach);
  const floor = world.landingHeight(to.x, to.z, feet.y);
  to.y = Math.max(height, floor + HEIGHT.aboveFeet);

  // The physics has no ground beyond the map's edge, but it has the decks of boats.
  const isAtEdge = !character.aboard && distanceToEdge(world.map.bounds, to) <= WALL_MARGIN;
  if (!physics?.ready || isAtEdge) {
    const wall = world.rayStatic(from, ahead, AHEAD.start + WALL_MARGIN)?.t ?? Infinity;
    const position = from.addScaledVector(
      ahead,
      Math.max(0, Math.min(AHEAD.start, reach, wall - WALL_MARGIN)),
    );
    return putDown(
      world,
      position.setY(world.landingHeight(position.x, position.z, feet.y, height - feet.y)),
    );
  }
  const clear = physics.clearWayForPile(from, to);
  const vel = character.velocity(new V());
  if (!isThrown) return { position: from.lerp(to, clear), vel: vel.setY(0) };
  const start = Math.min(clear, AHEAD.start / AHEAD.landing);
  vel.addScaledVector(ahead, ((clear - start) * AHEAD.landing) / flightSeconds(height - floor));
  return { position: from.lerp(to, start), vel: vel.setY(UPWARD_SPEED) };
}

/** Under water nobody could reach it, so it floats. */
function putDown(world: PickupWorld, position: V): Drop {
  const surface = world.waveHeight(position.x, position.z);
  if (surface <= position.y) return { position };
  position.y = surface;
  return world.physics?.ready ? { position, vel: new V() } : { position };
}

const flightSeconds = (height: number): number =>
  (UPWARD_SPEED + Math.sqrt(UPWARD_SPEED ** 2 + 2 * PHYSICS.bodyGravity * Math.max(0, height))) /
  PHYSICS.bodyGravity;

/** How far ahead items can land without falling off a ledge or down stairs. */
function levelGroundAhead(world: PickupWorld, feet: V, ahead: V): number {
  const point = new V();
  for (let distance = LEDGE.probeStep; distance < AHEAD.landing + LEDGE.margin; distance += LEDGE.probeStep) {
    point.copy(feet).addScaledVector(ahead, distance);
    const floor = world.landingHeight(point.x, point.z, feet.y);
    if (floor < feet.y - LEDGE.depth) return Math.max(0, distance - LEDGE.margin);
  }
  return AHEAD.landing;
}
