import { sameData } from '#core/plainData.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { type DoorRecord, publicDoor } from '#simulation/doors/doorRecord.ts';
import { type Pile, worldPos } from '#simulation/inventory/pickups/pile.ts';
import type { ObjectRecord, ObjectSnapshot } from '#simulation/objects/state/objectRecord.ts';
import { currentState } from '#simulation/objects/state/snapshot.ts';
import { extrapolate } from '#simulation/physics/extrapolate.ts';
import type { PropRecord } from '#simulation/physics/physicsState.ts';
import type { Rope } from '#simulation/physics/rope.ts';
import type { ReplicationSource } from './replicationSource.ts';

const visibility = 'public';

const position = new V();
const rotation = new Quaternion();

export const OBJECT_STATE = {
  fields: { state: { visibility, read: objectState } },
} satisfies StateSchema<ObjectRecord>;

const lastStates = new WeakMap<ObjectRecord, ObjectSnapshot>();

/** Returns the same state object while nothing changes: a world may hold hundreds of mostly idle objects. */
function objectState(record: ObjectRecord): ObjectSnapshot {
  const last = lastStates.get(record);
  const state = currentState(record);
  // Where it is drawn, like vehicles, or a load would judder in their beds at most tick rates.
  if (!state.frozen) record.node?.position.toArray(state.position);
  // Definitions are immutable, so they compare by identity.
  if (last && sameData(last, state)) return last;
  lastStates.set(record, Object.freeze(state));
  return state;
}

export const DOOR_STATE = {
  fields: {
    definition: { visibility, read: publicDoor },
    transform: { visibility, read: ({ pos, yaw }) => ({ position: pos.toArray(), yaw }) },
    condition: {
      visibility,
      read: ({ fraction, target, locked, blocked, swingAngle }) => ({
        fraction,
        target,
        locked,
        blocked,
        swingAngle,
      }),
    },
  },
} satisfies StateSchema<DoorRecord>;

export const PICKUP_STATE = {
  fields: {
    appearance: {
      visibility,
      read: ({ items: [top], cash, spin }) => ({
        item: top?.id ?? null,
        cash: cash ?? null,
        ring: spin,
        ...(top?.color !== undefined && { color: top.color }),
        ...(top?.def.kind === 'gun' && top.def.attachmentIds && { attachments: top.def.attachmentIds }),
      }),
    },
    transform: {
      visibility,
      read(pile, { replication }) {
        const { anchor, group } = pile;
        rotation.copy(group.quaternion);
        if (anchor) rotation.premultiply(anchor.group.quaternion);
        return {
          position: (anchor ? worldPos(pile, position) : group.position).toArray(),
          rotation: rotation.toArray(),
          anchor: replication.id(anchor) ?? null,
        };
      },
    },
  },
} satisfies StateSchema<Pile, ReplicationSource, Character>;

export const PROP_STATE = {
  fields: {
    identity: { visibility, read: propIdentity },
    transform: { visibility, read: propTransform },
    frozen: { visibility, read: ({ body }) => !body.isDynamic() },
  },
} satisfies StateSchema<PropRecord, ReplicationSource, Character>;

const propIdentities = new Map<string, Pick<PropRecord, 'type'>>();

function propIdentity({ type }: PropRecord): Pick<PropRecord, 'type'> {
  let identity = propIdentities.get(type);
  if (!identity) {
    identity = Object.freeze({ type });
    propIdentities.set(type, identity);
  }
  return identity;
}

type Numbers = readonly number[];
type PropTransform = Readonly<Record<'position' | 'rotation' | 'velocity', Numbers>>;

const restingTransforms = new WeakMap<PropRecord, PropTransform>();

/** Returns the same object while a prop sleeps in one place, as most of a map's props do. */
function propTransform(prop: PropRecord, { physics }: ReplicationSource): PropTransform {
  const { body } = prop;
  body.translation(position);
  const isResting = body.isSleeping();
  const last = isResting ? restingTransforms.get(prop) : undefined;
  if (last && sameData(last.position, position.toArray())) return last;
  body.rotation(rotation);
  if (physics && !isResting) extrapolate(body, physics.acc, position, rotation);
  const velocity = toTuple(body.linvel());
  const transform = { position: position.toArray(), rotation: rotation.toArray(), velocity };
  if (isResting) restingTransforms.set(prop, Object.freeze(transform));
  else restingTransforms.delete(prop);
  return transform;
}

export const ROPE_STATE = {
  fields: {
    rope: {
      visibility,
      read: ({ from, to, anchorA, anchorB, length }, { replication }) => ({
        from: replication.id(from) ?? null,
        to: replication.id(to) ?? null,
        anchorA,
        anchorB,
        length,
      }),
    },
  },
} satisfies StateSchema<Rope, ReplicationSource, Character>;

const toTuple = ({ x, y, z }: Vector3Like): number[] => [x, y, z];
