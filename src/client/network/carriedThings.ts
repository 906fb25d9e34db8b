// Things are drawn in the past, but the player isn't: what a package moves with them, such as a flag on their back, would
// trail behind.
import { approach, flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { around, type ReplicaRecord, type ReplicaRecords } from './replicaRecords.ts';
import { blendVector, poseOf } from './replicas/interpolation.ts';
import type { ObjectReplica } from './replicas/objectReplicas.ts';

/** In metres, seen from above. Pets that follow the player stay farther away. */
const REACH = 0.8;
/** How many seconds before the drawn time the compared moves begin. With fewer, a quick turn swings a flag too far. */
const LOOK_BACK = 0.2;
/** How fast `carried` changes per second: whoever drops a thing sees it glide back. */
const RATE = 4;

/** Draws what moves with the player as far ahead of a server time as they are. Call it once all is in its place. */
export function drawCarried(
  { player, characters }: World,
  records: ReplicaRecords['byId'],
  time: number,
  dt: number,
): void {
  const own = player && records.get(player.netId);
  const start = own && placeAt(own, time);
  const ahead = start ? player.pos.clone().sub(start) : new V();
  const move = own ? moveSince(own, time - LOOK_BACK) : new V();
  // Lifts and boats also move their own lamps and flags, and are drawn in the past.
  if (player?.state === 'ground') move.y = 0;
  if (player?.boat) move.set(0, 0, 0);
  for (const record of records.values()) {
    const { type, replica, samples, carried = 0 } = record;
    const isAtRest = (samples.at(-1)?.time ?? time) <= time;
    if (type !== 'object' || !replica || (isAtRest && carried === 0)) continue;
    const place = placeAt(record, time);
    const distance = start ? flatDistance(place, start) : Infinity;
    const isCarried =
      distance < REACH &&
      characters.every((one) => one === player || flatDistance(place, one.pos) > distance) &&
      canBeCarried(record) &&
      moveSince(record, time - LOOK_BACK).dot(move) > move.lengthSq() / 2;
    record.carried = approach(carried, Number(isCarried), RATE * dt);
    // Everything else stays where it was drawn.
    if (isCarried || carried > 0)
      (replica as ObjectReplica).entity.node?.position.copy(place).addScaledVector(ahead, record.carried);
  }
}

/** What is solid or loose may touch other things, and would be drawn inside them. */
function canBeCarried({ replica, lead }: ReplicaRecord): boolean {
  const { indexed, entity } = replica as ObjectReplica;
  return !indexed && entity.objectState.frozen && lead === 0;
}

/** How far something has moved from a server time to the newest snapshot. */
const moveSince = (record: ReplicaRecord, time: number): V => placeAt(record).sub(placeAt(record, time));

/** Where something was at a server time, or is in the newest snapshot. */
export function placeAt({ samples }: ReplicaRecord, time = Infinity): V {
  const { a, b, t } = around(samples, time);
  return blendVector(new V(), poseOf(a)?.position ?? [], b && poseOf(b)?.position, t);
}
