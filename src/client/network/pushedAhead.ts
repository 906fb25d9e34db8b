// Others and loose things are drawn in the past, but the player isn't: whom they follow, and what they push, would be drawn
// around their own head.
import { CHARACTER } from '#content/stock/character.ts';
import { flatDistance, lerp, smoothstep } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { isOnFoot } from '#simulation/characters/movement/movementHost.ts';
import { placeAt } from './carriedThings.ts';
import { type Neighbour, neighbourAt } from './neighbours.ts';
import type { ReplicaRecord, ReplicaRecords } from './replicaRecords.ts';
import { poseOf } from './replicas/interpolation.ts';
import type { ObjectReplica } from './replicas/objectReplicas.ts';
import type { PropHandle, PropMeshes } from './replicas/propMeshes.ts';

/** How far from the player something matters, in metres. Nobody gets farther ahead of the drawn time. */
const REACH = 4;
/** How fast something gets out of the way, and back, in m/s. */
const SPEED = 5;
/** How quickly it follows the ground's height, per second: on stairs, that changes by leaps. */
const RISE_RATE = 10;
/** In metres. What is less far apart counts as touching. */
const TOLERANCE = 0.05;

const spot = new V();

/**
 * Draws what would be in the player's body ahead of it. `ahead` is how far the player has come since the drawn time: moved as
 * far, things are where the player meets them on the server. They are moved by the share of it, from 0 to 1, that gets them
 * out of the body.
 */
export class PushedAhead {
  readonly #world: World;
  readonly #records: Pick<ReplicaRecords, 'byId'>;
  readonly #propMeshes: PropMeshes;
  #near: readonly ReplicaRecord[] = [];
  /** How far from their places things are drawn. */
  readonly #shifts = new WeakMap<ReplicaRecord, V>();

  constructor(world: World, records: Pick<ReplicaRecords, 'byId'>, propMeshes: PropMeshes) {
    this.#world = world;
    this.#records = records;
    this.#propMeshes = propMeshes;
  }

  /** Looks for neighbours among the entities of the newest snapshot. */
  restart({ pos, netId }: Character): void {
    this.#near = [...this.#records.byId.values()].filter((record) => {
      const position = poseOf(record.fields)?.position;
      const isNear = position && spot.fromArray(position).distanceTo(pos) < REACH;
      return record.id !== netId && (isNear || this.#shifts.has(record));
    });
  }

  /** Call it once all is in its place for a server time. */
  draw(time: number, dt: number): void {
    const { player } = this.#world;
    const { byId } = this.#records;
    const own = player && isOnFoot(player.state) ? byId.get(player.netId) : undefined;
    const ahead = player && own ? player.pos.clone().sub(placeAt(own, time)).setY(0) : new V();
    // Whoever was put elsewhere hasn't walked there.
    if (ahead.length() > REACH) ahead.set(0, 0, 0);
    const near = this.#near
      .filter((record) => record.replica && byId.get(record.id) === record)
      .map((record) => neighbourAt(record, time));
    const shares = new Map(near.map((one) => [one, player ? shareAhead(player, ahead, one, near) : 0]));
    const pushed = near.filter((one) => one.moves && shares.get(one));
    const longest = Math.max(0, ...pushed.map((one) => shares.get(one) ?? 0));
    for (const thing of thingsMovedBy(pushed, near)) shares.set(thing, longest);
    for (const one of near) this.#shift(one, ahead.clone().multiplyScalar(shares.get(one) ?? 0), dt);
  }

  /** Draws something nearer to `target`, which is relative to its place. */
  #shift({ record, person, place, radius, bottom, top }: Neighbour, target: V, dt: number): void {
    const shift = this.#shifts.get(record) ?? new V();
    if (shift.length() + target.length() === 0) return;
    const world = this.#world;
    // Up and down stairs and slopes, but neither over edges nor onto walls.
    const distance = target.length();
    const { x, y, z } = spot.addVectors(place, target);
    const rise = world.groundHeight(x, z, y + top) - world.groundHeight(place.x, place.z, y);
    if (rise > Math.max(distance, CHARACTER.stepUp)) target.set(0, 0, 0);
    else if (rise > -distance) target.y = lerp(shift.y, rise, Math.min(1, RISE_RATE * dt));
    shift.add(target.sub(shift).clampLength(0, SPEED * dt));
    if (shift.length() > 0) {
      const middle = place.clone().setY(y + (bottom + top) / 2);
      const wall = world.rayStatic(middle, spot.copy(shift).normalize(), shift.length() + radius);
      if (wall) shift.setLength(Math.max(0, wall.t - radius));
    }
    if (shift.length() > 0) this.#shifts.set(record, shift);
    else this.#shifts.delete(record);

    place.add(shift);
    const entity = record.replica?.entity;
    if (person) person.pos.copy(place);
    else if (record.type === 'prop') this.#propMeshes.move(entity as PropHandle, place);
    else (entity as ObjectReplica['entity']).node?.position.copy(place);
  }
}

/** The share of the way ahead after which something is out of the player's body; 0 if it isn't in the way. */
function shareAhead(player: Character, ahead: V, one: Neighbour, near: readonly Neighbour[]): number {
  const { person, place, radius, bottom, top } = one;
  const { x, y, z } = place.clone().sub(player.pos);
  // One steps onto what is low.
  const minTop = person ? 0 : CHARACTER.stepUp + TOLERANCE;
  if (radius === 0 || y + top < minTop || y + bottom > player.bodyHeight) return 0;
  // Where a line leaves a circle; NaN if it misses it.
  const a = ahead.x ** 2 + ahead.z ** 2;
  const b = x * ahead.x + z * ahead.z;
  const c = x ** 2 + z ** 2 - (player.radius + radius) ** 2;
  const share = Math.min(1, (Math.sqrt(b ** 2 - a * c) - b) / a);
  if (!(share > 0) || mayBeJoined(one, near)) return 0;
  // Whoever walks beside the player stays there, and whoever comes towards them walks around them.
  const cosine = (a + b) / Math.sqrt(a) / (Math.hypot(x + ahead.x, z + ahead.z) || 1);
  const speed = person ? person.moveVel.dot(ahead) / Math.sqrt(a) : 0;
  return share * smoothstep(0.3, 0.8, cosine) * smoothstep(-1, 0, speed);
}

/** Whether it rests against another thing. What is joined to what is only known once the server moves them. */
const mayBeJoined = (one: Neighbour, near: readonly Neighbour[]): boolean =>
  !one.moves &&
  !one.person &&
  near.some(
    ({ record, person, place, radius }) =>
      record !== one.record &&
      !person &&
      radius > 0 &&
      flatDistance(place, one.place) < radius + one.radius + TOLERANCE,
  );

/** The things that move on together: a row of crates, the parts of a cart, or somebody and the flag on their back. */
function thingsMovedBy(pushed: readonly Neighbour[], near: readonly Neighbour[]): readonly Neighbour[] {
  const things = near.filter(({ person, moves, reach }) => !person && moves && reach > 0);
  const moved = new Set(pushed);
  // This also visits what it adds.
  for (const { place, reach } of moved)
    for (const thing of things)
      if (flatDistance(thing.place, place) < thing.reach + reach + TOLERANCE) moved.add(thing);
  return things.filter((thing) => moved.has(thing));
}
