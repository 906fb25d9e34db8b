// The people and things near the player, for `pushedAhead.ts`.
import { PROPS } from '#content/stock/props.ts';
import type { V } from '#core/vector.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import { isOnFoot } from '#simulation/characters/movement/movementHost.ts';
import { solidPartsOf } from '#simulation/objects/physics/solidEntry.ts';
import { placeAt } from './carriedThings.ts';
import type { ReplicaRecord } from './replicaRecords.ts';
import type { ObjectReplica } from './replicas/objectReplicas.ts';
import type { PropHandle } from './replicas/propMeshes.ts';

/** The share of their radius that people keep free: on the server, too, they may overlap slightly. */
const KEPT_FREE = 0.7;
/** In metres. What has moved less counts as at rest. */
const MIN_MOVE = 0.05;

/** Something near the player, as a vertical cylinder. */
export interface Neighbour {
  readonly record: ReplicaRecord;
  /** Undefined for a thing. */
  readonly person: Character | undefined;
  /** Where it was at the drawn time. */
  readonly place: V;
  /** Whether it has moved since. */
  readonly moves: boolean;
  /** In metres; 0 if it can't be in the way. */
  readonly radius: number;
  /** How far it may touch other things, in metres; 0 if it is drawn as it is. */
  readonly reach: number;
  /** Metres from its place up to its bottom and its top. */
  readonly bottom: number;
  readonly top: number;
}

export function neighbourAt(record: ReplicaRecord, time: number): Neighbour {
  const person = record.replica?.entity instanceof Character ? record.replica.entity : undefined;
  // Things at rest aren't put back to their places before each frame.
  const place = person?.pos.clone() ?? placeAt(record, time);
  const moves = placeAt(record).distanceTo(place) > MIN_MOVE;
  const [width = 0, height = 0, depth = 0] = sizeOf(record) ?? [];
  const radius = isSolid(record) ? Math.min(width, depth) / 2 : 0;
  const bottom = person ? 0 : -height / 2;
  const reach = Math.hypot(width, depth) / 2;
  return { record, person, place, moves, radius, reach, bottom, top: bottom + height };
}

/** The size of somebody on foot, or of a thing that isn't fixed. */
function sizeOf({ type, replica, lead, carried = 0 }: ReplicaRecord): readonly number[] | undefined {
  if (!replica || (replica as Partial<ObjectReplica>).indexed || lead > 0 || carried > 0) return undefined;
  const { entity } = replica;
  if (entity instanceof Character) {
    const width = 2 * KEPT_FREE * entity.radius;
    return isOnFoot(entity.state) ? [width, entity.bodyHeight, width] : undefined;
  }
  if (type === 'object') return (entity as ObjectReplica['entity']).objectState.definition.size;
  if (type !== 'prop') return undefined;
  const { size, radius = 0, height = 2 * radius } = PROPS[(entity as PropHandle).type] ?? {};
  return size ?? [2 * radius, height, 2 * radius];
}

function isSolid({ type, replica }: ReplicaRecord): boolean {
  if (type !== 'object') return true;
  const { definition, frozen } = (replica as ObjectReplica).entity.objectState;
  const { mode, collision } = definition.physics;
  // One may walk over some parts of furniture, as of a bed.
  return !frozen && mode === 'dynamic' && collision === true && solidPartsOf(definition).length === 1;
}
