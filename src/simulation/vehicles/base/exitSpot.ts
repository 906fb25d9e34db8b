import { CHARACTER } from '#content/stock/character.ts';
import type { Bounds } from '#core/bounds.ts';
import { flatDistance, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { DeckSpot } from '../../characters/rideables.ts';
import { HEADROOM_PROBES } from '../../map/staticMesh/ceilingOver.ts';
import { GROUPS } from '../../physics/collisionGroups.ts';
import { footprintOf } from './hitBoxes.ts';
import type { VehicleWorld } from './vehicleState.ts';

/** The vehicle or boat that a character gets out of. */
export interface Craft {
  readonly world: VehicleWorld;
  readonly pos: V;
  readonly heading: number;
  /** Metres. */
  readonly radius: number;
  /** The hull seen from above, in the craft's own space. */
  readonly hull: Bounds;
  /** The height in metres of the floor that it stands on or floats above. */
  readonly floor: number;
}

/** Metres from the craft's radius if there is room, and else from its hull. */
const GAP = { wide: 1.2, narrow: 0.1 };
/** Metres between the tested spots on one side. */
const STRIDE = 0.5;
/** Metres from the craft, and the number of directions, in which there may be a spot beyond other vehicles. */
const SEARCH = { radius: 8, directions: 16 };
/** Metres above the floor up to which a craft stands on it. From the air, people don't come to the top of a wall or tree. */
const MAX_CLEARANCE = 3;
/** Metres below a vehicle's origin at which there may be a deck. Its springs let it sink in, and a hull may be higher. */
const DECK_DEPTHS = [0.2, 0.9] as const;
/** Heights above the floor, in metres, at which a wall or fence separates a spot from the craft. */
const WALL_HEIGHTS = [0.9, 1.5];
/** A free spot is one from which a character is pushed by less than this, in metres. */
const MAX_PUSH = 0.01;
/** Metres above the floor. What is lower can be stepped on. */
const FOOT_HEIGHT = 0.1;

const spot = new V();
const probe = new V();
const pushed = new V();
const direction = new V();
const foot = new V();
const UP = new V(0, 1, 0);

/** Where a character who leaves the craft stands: near it on the same floor, or else on the nearest open ground. */
export function exitSpot(craft: Craft): V {
  const { world, pos, heading, radius, floor } = craft;
  const x = pos.x + Math.cos(heading) * (radius + GAP.wide);
  const z = pos.z - Math.sin(heading) * (radius + GAP.wide);
  const near = nearbySpot(craft);
  if (near) return near;
  const open = new V().copy(world.openSpot(x, z, floor));
  open.y = world.groundHeight(open.x, open.z, open.y);
  // Next to a roof, that may be inside another building.
  return isClear(world, open) ? open : new V().copy(world.openSpot(x, z, world.map.heightAt(x, z)));
}

/** The spot on a boat's deck beside a vehicle that stands there, or else behind it or in front of it. */
export function deckSpot({ world, pos, heading, radius, hull }: Craft): DeckSpot | undefined {
  const [sin, cos] = [Math.sin(heading), Math.cos(heading)];
  const deckAt = (aside: number, ahead = 0): DeckSpot | undefined => {
    const [x, z] = [pos.x + cos * aside + sin * ahead, pos.z - sin * aside + cos * ahead];
    return DECK_DEPTHS.map((depth) => world.findLanding(probe.set(x, pos.y - depth, z))).find((spot) => spot);
  };
  const middle = deckAt(0);
  if (!middle) return undefined;
  // The boat may lie below a pier on which the vehicle stands.
  const ground = world.landingHeight(pos.x, pos.z, pos.y + DECK_DEPTHS[0]);
  if (ground > middle.boat.toWorld(middle.spot, probe).y) return undefined;
  const wide = radius + GAP.wide;
  const gap = CHARACTER.radius + GAP.narrow;
  const narrow = hull.maxX + gap;
  const beside = [wide, -wide, narrow, -narrow].map((aside) => deckAt(aside));
  const spots = [...beside, deckAt(0, hull.minZ - gap), deckAt(0, hull.maxZ + gap), middle].filter(
    (spot) => spot !== undefined,
  );
  const isTaken = ({ boat, spot }: DeckSpot): boolean => {
    const at = boat.toWorld(spot, probe);
    const isInside = (other: VehicleWorld['vehicles'][number]): boolean | undefined =>
      other.pos !== pos &&
      other.pos.distanceTo(at) < SEARCH.radius &&
      footprintOf(other)?.contains(at.x, at.z, CHARACTER.radius);
    return (
      world.vehicles.some(isInside) ||
      world.characters.some((other) => other.boat === boat && other.local.distanceTo(spot) < 2 * other.radius)
    );
  };
  return spots.find((spot) => !isTaken(spot)) ?? spots[0];
}

/** A spot on the same floor, if there is one. */
export const nearbySpot = (craft: Craft): V | undefined =>
  spotBeside(craft) ?? (craft.pos.y - craft.floor < MAX_CLEARANCE ? spotAround(craft) : undefined);

/**
 * A spot on the left of the craft, else on its right, behind it or in front of it. No wall separates the spot from the
 * craft, and it is on the same floor.
 */
function spotBeside(craft: Craft): V | undefined {
  const { heading, hull } = craft;
  const [sin, cos] = [Math.sin(heading), Math.cos(heading)];
  return (
    spotOnSide(craft, cos, -sin, hull.maxX) ??
    spotOnSide(craft, -cos, sin, -hull.minX) ??
    spotOnSide(craft, -sin, -cos, -hull.minZ) ??
    spotOnSide(craft, sin, cos, hull.maxZ)
  );
}

/** The nearest spot on the same floor that no wall separates from the craft. Other vehicles may be in between. */
function spotAround(craft: Craft): V | undefined {
  const { world, pos, heading, floor } = craft;
  let nearest: V | undefined;
  let reach = SEARCH.radius;
  for (let n = 0; n < SEARCH.directions; n++) {
    const angle = heading + (n / SEARCH.directions) * 2 * Math.PI;
    let height = floor;
    for (let away = STRIDE; away < reach; away += STRIDE) {
      spot.set(pos.x + Math.cos(angle) * away, 0, pos.z - Math.sin(angle) * away);
      spot.y = world.landingHeight(spot.x, spot.z, height);
      if (Math.abs(spot.y - height) > CHARACTER.stepUp || isWalledOff(craft, spot)) break;
      height = spot.y;
      if (!isFree(world, spot)) continue;
      nearest = spot.clone();
      reach = away;
    }
  }
  return nearest;
}

/** Follows the floor away from the hull. If a wall or an edge is in the way, the spot is close to the hull. */
function spotOnSide(craft: Craft, dx: number, dz: number, hullReach: number): V | undefined {
  const { world, pos, radius, floor } = craft;
  const nearest = hullReach + CHARACTER.radius + GAP.narrow;
  const farthest = Math.max(nearest, radius + GAP.wide);
  const strides = Math.max(1, Math.ceil((farthest - nearest) / STRIDE));
  let found: V | undefined;
  let height = floor;
  const stepTo = (away: number): void => {
    spot.set(pos.x + dx * away, 0, pos.z + dz * away);
    spot.y = world.landingHeight(spot.x, spot.z, height);
  };
  // Across a slope, the floor beside a wide hull is higher or lower than a step.
  for (let away = STRIDE; away < nearest; away += STRIDE) {
    stepTo(away);
    if (Math.abs(spot.y - height) <= CHARACTER.stepUp) height = spot.y;
  }
  for (let n = 0; n <= strides; n++) {
    stepTo(lerp(nearest, farthest, n / strides));
    if (Math.abs(spot.y - height) > CHARACTER.stepUp || isWalledOff(craft, spot)) break;
    height = spot.y;
    if ((!found || n === strides) && isFree(world, spot)) found = spot.clone();
  }
  return found;
}

function isWalledOff({ world, pos, floor }: Craft, { x, y, z }: V): boolean {
  direction.set(x - pos.x, y - floor, z - pos.z);
  const distance = direction.length();
  direction.divideScalar(distance);
  return WALL_HEIGHTS.some((height) =>
    world.rayStatic(probe.set(pos.x, floor + height, pos.z), direction, distance),
  );
}

/** Whether a character can stand there: on dry ground, and clear of walls, vehicles, props and other characters. */
function isFree(world: VehicleWorld, { x, y, z }: V): boolean {
  if (world.waveHeight(x, z) - y > CHARACTER.swimDepth) return false;
  if (!isClear(world, probe.set(x, y, z))) return false;
  if (!world.canOccupyHeight({ pos: probe, radius: CHARACTER.radius }, CHARACTER.height)) return false;
  if (touchesLoose(world, probe)) return false;
  return !world.characters.some(
    ({ alive, inVehicle, aboard, pos, radius }) =>
      alive && !inVehicle && !aboard && pos.distanceTo(probe) < radius + CHARACTER.radius,
  );
}

/** Whether a character there would touch a loose thing, and throw it over with the next step. */
function touchesLoose({ physics }: VehicleWorld, { x, y, z }: V): boolean {
  const { height, radius } = CHARACTER;
  return HEADROOM_PROBES.some(([side, ahead]) => {
    const from = foot.set(x + side * radius, y + FOOT_HEIGHT, z + ahead * radius);
    return physics?.rayProp(from, UP, height - FOOT_HEIGHT, GROUPS.looseProps);
  });
}

/** Whether no wall, vehicle or prop pushes a character away from there. */
function isClear(world: VehicleWorld, point: V): boolean {
  world.pushOut(pushed.copy(point));
  return flatDistance(pushed, point) <= MAX_PUSH;
}
