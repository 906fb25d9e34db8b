// Continuous collision detection for rocks and ordnance: one step's path is sampled for the first thing that it meets.
import type { ParticleKind } from '#content/stock/particleKind.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { GROUPS } from '../../physics/collisionGroups.ts';
import type { StaticHit } from '../../world.ts';
import type { FlightWorld, TargetBoat, TargetVehicle } from './flightWorld.ts';

/** Exactly one member is set. */
export interface Impact {
  readonly vehicle?: TargetVehicle;
  readonly character?: CharacterState;
  readonly boat?: TargetBoat;
  /** The surface material of a wall, a deck or the ground. */
  readonly surface?: ParticleKind;
  readonly water?: true;
}

/** What the projectile passes through. */
export interface Ignored {
  readonly owner: { readonly boat?: object | undefined } | undefined;
  /** The vehicle or boat that it was launched from. */
  readonly craft: object | undefined;
}

/** Metres between samples, at most. */
const SAMPLE_SPACING = 0.25;
/** Metres in one step, at most: a package may define any speed, and each sample costs time. */
const MAX_STEP = 500;
/** Metres kept from a wall, so that a blast starts in front of it and not inside. */
const WALL_GAP = 0.05;
/** Metres beyond its radius that a character's hitbox may reach when it leans or lies prone. */
const HITBOX_MARGIN = 1.5;

const direction = new V();
const start = new V();
const local = new V();
const nearby: CharacterState[] = [];

/** Moves `pos` by `vel × dt`, or only up to the first impact, which is returned. A step is at most `MAX_STEP` long. */
export function sweep(world: FlightWorld, pos: V, vel: V, dt: number, ignored: Ignored): Impact | undefined {
  const step = Math.min(vel.length() * dt, MAX_STEP);
  direction.copy(vel).normalize();
  const wall = step > 0 ? firstObstacle(world, pos, step) : undefined;
  const distance = wall?.t ?? step;
  start.copy(pos);
  nearby.length = 0;
  for (const character of world.characters) {
    if (character !== ignored.owner && isInReach(character, pos, distance)) nearby.push(character);
  }

  const samples = Math.max(1, Math.ceil(distance / SAMPLE_SPACING));
  for (let n = 1; n <= samples; n++) {
    pos.copy(start).addScaledVector(direction, (distance * n) / samples);
    const impact = bodyAt(world, pos, ignored) ?? (wall && n === samples ? undefined : terrainAt(world, pos));
    if (impact) return impact;
  }
  if (!wall) return undefined;
  pos.addScaledVector(direction, -WALL_GAP);
  return { surface: wall.effect };
}

/** The first wall or loose thing along `direction`. */
function firstObstacle(
  world: FlightWorld,
  pos: V,
  range: number,
): Pick<StaticHit, 't' | 'effect'> | undefined {
  const wall = world.rayStatic(pos, direction, range);
  const loose = world.physics?.rayProp(pos, direction, wall?.t ?? range, GROUPS.looseProps);
  return loose ? { t: loose.t, effect: loose.prop.def?.effect ?? 'wood' } : wall;
}

function isInReach({ hitBase, body }: CharacterState, { x, z }: V, distance: number): boolean {
  const reach = distance + body.radius + HITBOX_MARGIN + (body.hitbox?.length ?? 0);
  return Math.abs(hitBase.x - x) < reach && Math.abs(hitBase.z - z) < reach;
}

function bodyAt({ vehicles, boats }: FlightWorld, point: V, { owner, craft }: Ignored): Impact | undefined {
  for (const vehicle of vehicles) {
    if (vehicle.alive && vehicle !== craft && vehicle.hitTest(point)) return { vehicle };
  }
  for (const character of nearby) if (character.hitTest(point)) return { character };
  for (const boat of boats) {
    if (boat.removed || boat === craft) continue;
    const { pos, hullRadius } = boat;
    const isNear = Math.abs(pos.x - point.x) <= hullRadius && Math.abs(pos.z - point.z) <= hullRadius;
    if (isNear && boat.inHull(boat.toLocal(point, local), boat === owner?.boat)) return { boat };
  }
  return undefined;
}

function terrainAt(world: FlightWorld, point: V): Impact | undefined {
  const surface = world.softAt(point);
  if (surface) return { surface };
  return isUnderwater(world, point) ? { water: true } : undefined;
}

export const isUnderwater = (world: FlightWorld, { x, y, z }: V): boolean => y < world.waveHeight(x, z);
