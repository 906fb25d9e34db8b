import { V, type Vector3Tuple } from '#core/vector.ts';
import type { ROPE_STATE } from '#game/replication/objectStates.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import type { Rope, TiedThing } from '#simulation/physics/rope.ts';
import { blendNumber, blendVector } from './interpolation.ts';
import type { Replica, ReplicaKind } from './replicaKind.ts';

interface RopeEntity extends Rope {
  from: TiedThing | undefined;
  to: TiedThing | undefined;
}

export const ROPE_REPLICA: ReplicaKind<StateOf<typeof ROPE_STATE>, Replica<RopeEntity>> = {
  explodes: true,

  create({ world }, { fields: { rope } }) {
    const anchor = (at: Vector3Tuple) => blendVector(new V(), at, undefined, 0).toArray();
    const entity: RopeEntity = {
      from: undefined,
      to: undefined,
      anchorA: anchor(rope.anchorA),
      anchorB: anchor(rope.anchorB),
      length: blendNumber(rope.length, undefined, 0),
    };
    world.ropes = [...world.ropes, entity];
    return { entity };
  },

  /** What it is tied to comes and goes with the distance. */
  blend(host, { entity }, { rope }) {
    entity.from = host.entity(rope.from);
    entity.to = host.entity(rope.to);
  },

  remove({ world }, { entity }) {
    world.ropes = world.ropes.filter((other) => other !== entity);
  },
};
