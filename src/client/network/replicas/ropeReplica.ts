import type { ROPE_STATE } from '#game/replication/objectStates.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import type { Rope, TiedThing } from '#simulation/physics/rope.ts';
import { saneNumber, saneVector } from './interpolation.ts';
import type { Replica, ReplicaKind } from './replicaKind.ts';

interface RopeEntity extends Rope {
  from: TiedThing | undefined;
  to: TiedThing | undefined;
}

export const ROPE_REPLICA: ReplicaKind<StateOf<typeof ROPE_STATE>, Replica<RopeEntity>> = {
  explodes: true,

  create({ world }, { fields: { rope } }) {
    const entity: RopeEntity = {
      from: undefined,
      to: undefined,
      anchorA: saneVector(rope.anchorA).toArray(),
      anchorB: saneVector(rope.anchorB).toArray(),
      length: saneNumber(rope.length),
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
