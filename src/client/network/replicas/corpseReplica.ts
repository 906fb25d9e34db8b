import { V, type Vector3Tuple } from '#core/vector.ts';
import type { CORPSE_STATE } from '#game/replication/corpseState.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import type { CorpsePose } from '#simulation/corpses/body/skeleton.ts';
import type { CorpseRecord, DeadCharacter } from '#simulation/corpses/corpseRecord.ts';
import { hideCharacter } from '#simulation/corpses/lifecycle.ts';
import { blendVector, saneVector } from './interpolation.ts';
import type { Replica, ReplicaHost, ReplicaKind } from './replicaKind.ts';

/** The character may be outside the player's area of interest. */
type Corpse = Omit<CorpseRecord, 'actor' | 'inv'> & { actor?: DeadCharacter; inv?: CorpseRecord['inv'] };

interface CorpseReplica extends Replica<Corpse> {
  /** The dead character's network id. */
  readonly actorId: number | null;
  /** The points of the last pose, unless it was interpolated. */
  restingPose?: CorpsePose | undefined;
}

const point = new V();

export const CORPSE_REPLICA: ReplicaKind<StateOf<typeof CORPSE_STATE>, CorpseReplica> = {
  isMovable: true,
  create({ world }, { fields: { identity } }) {
    const { id, name, actor: actorId } = identity;
    const state = {
      phase: 'body',
      lootable: false,
      createdAt: 0,
      bodyExpiresAt: 0,
      lootExpiresAt: 0,
    } as const;
    const entity = { id, name, ...state, position: new V(), removed: false } as Corpse;
    world.corpses.add(entity as CorpseRecord);
    return { entity, actorId };
  },

  apply({ world }, { entity: corpse }, { state, transform }) {
    if (state) {
      const { phase, lootable, createdAt, bodyExpiresAt, lootExpiresAt } = state;
      Object.assign(corpse, { phase, lootable, createdAt, bodyExpiresAt, lootExpiresAt });
    }
    if (transform) saneVector(transform.position, corpse.position);
    if (corpse.phase !== 'bag' || corpse.bag) return;
    corpse.bag = world.presentation.lootBag?.();
    if (corpse.bag) world.scene.add(corpse.bag);
  },

  blend(host, replica, { transform }, b, t) {
    const { entity: corpse } = replica;
    linkActor(host, replica);
    if (!transform) return;
    blendVector(corpse.position, transform.position, b?.transform?.position, t);
    corpse.bag?.position.copy(corpse.position);
    const ragdoll = corpse.actor?.ragdoll;
    const { points } = transform;
    const next = b?.transform?.points;
    if (!ragdoll || !points || (!next && replica.restingPose === points)) return;
    replica.restingPose = next ? undefined : points;
    const blended = Object.entries(points).map(([name, from]): [string, Vector3Tuple] => [
      name,
      blendVector(point, from, next?.[name as keyof CorpsePose], t).toArray(),
    ]);
    ragdoll.externalPose = Object.fromEntries(blended);
  },

  remove({ world }, { entity: corpse }) {
    corpse.removed = true;
    world.corpses.delete(corpse as CorpseRecord);
    corpse.bag?.removeFromParent();
    if (corpse.actor) hideCharacter(corpse.actor);
  },
};

/** A new corpse is shown at once, but its character dies only when the interpolated time gets there. */
function linkActor(host: ReplicaHost, replica: CorpseReplica): void {
  const { entity: corpse, actorId } = replica;
  const actor = host.entity(actorId);
  if (!(actor instanceof Character) || actor.alive) return;
  if (actor !== corpse.actor) replica.restingPose = undefined;
  corpse.actor = actor;
  actor.corpse = corpse as CorpseRecord;
  actor.lootable = corpse.lootable;
  if (corpse.bag) corpse.bag.rotation.y = actor.yaw;
  if (corpse.phase === 'body') actor.startRagdoll();
  else hideCharacter(actor);
}
