import type { StateSchema } from '#session/replication/stateType.ts';
import { type DoorRecord, publicDoor } from '#simulation/doors/doorRecord.ts';
import type { ObjectRecord } from '#simulation/objects/objectRecord.ts';
import { snapshot } from '#simulation/objects/snapshot.ts';
import type { PropRecord } from '#simulation/physics/physicsState.ts';

const visibility = 'public';

export const OBJECT_STATE: StateSchema<ObjectRecord> = {
  fields: { state: { visibility, read: snapshot } },
};

export const DOOR_STATE: StateSchema<DoorRecord> = {
  fields: {
    definition: { visibility, read: publicDoor },
    transform: { visibility, read: ({ pos, yaw }) => ({ position: pos.toArray(), yaw }) },
    condition: {
      visibility,
      read: ({ fraction, target, locked, blocked, swingAngle }) => ({
        ...{ fraction, target, locked, blocked, swingAngle },
      }),
    },
  },
};

export const PROP_STATE: StateSchema<PropRecord> = {
  fields: {
    identity: { visibility, read: ({ type }) => ({ type }) },
    transform: {
      visibility,
      read({ body }) {
        const { x, y, z, w } = body.rotation();
        return {
          position: triple(body.translation()),
          rotation: [x, y, z, w],
          velocity: triple(body.linvel()),
        };
      },
    },
  },
};

const triple = ({ x, y, z }: { x: number; y: number; z: number }): number[] => [x, y, z];
