// Turns a death into a corpse record and a death state.
import { V } from '#core/vector.ts';
import { CorpseBody } from './body/corpseBody.ts';
import type { CorpseRecord, DeadCharacter } from './corpseRecord.ts';
import type { CorpseStore } from './corpseStore.ts';
import type { DeathContext } from './corpseWorld.ts';
import { decideOutcome } from './deathOutcome.ts';
import { removeDeathsOf } from './deathStates.ts';
import { enforceLimits, hideCharacter, removeCorpse, syncVisual, toBag } from './lifecycle.ts';

/** Metres from a swimmer's position, which is on the surface, down to its feet. */
const SWIMMER_DEPTH = 1.4;
/** Metres above the surface up to which a character counts as swimming rather than falling. */
const FLOATING_TOLERANCE = 0.2;

/** Returns undefined if the death leaves neither a body nor loot. */
export function capture(
  store: CorpseStore,
  actor: DeadCharacter,
  context: DeathContext,
): CorpseRecord | undefined {
  const { world } = store;
  if (world.remote || actor.corpse) return store.forActor(actor);
  const diedAt = actor.boat?.toWorld(actor.local, new V()) ?? actor.pos.clone();
  const { corpse, loot, position } = decideOutcome(world, actor, context, diedAt);
  // A hook may have removed the character.
  if (actor.removed) return undefined;

  const { continueDelay, bodyLifetime, lootLifetime } = store.settings;
  const at = world.time;
  const id = store.nextId();
  const record: CorpseRecord = {
    id,
    actor,
    inv: actor.inv,
    name: actor.name || 'Body',
    participant: actor.participant,
    createdAt: at,
    bodyExpiresAt: at + bodyLifetime,
    lootExpiresAt: at + lootLifetime,
    position: position ? new V(...position) : diedAt,
    // A corpse that the mode has moved elsewhere no longer lies in the boat.
    boat: !position || diedAt.equals(new V(...position)) ? actor.boat : undefined,
    phase: corpse ? 'body' : 'bag',
    lootable: loot,
    removed: !corpse && !loot,
    floating: false,
  };
  actor.corpse = record;
  actor.lootable = loot;
  if (actor.participant) {
    store.deaths.set(actor.participant, {
      id,
      actor,
      at,
      readyAt: at + continueDelay,
      continued: false,
      corpseId: record.removed ? undefined : id,
      position: record.position.toArray(),
      cause: actor.causeOfDeath,
    });
  }
  if (record.removed) {
    hideCharacter(actor);
    return undefined;
  }

  store.add(record);
  world.mode?._runtime?.inherit(actor, record, () => removeCharacter(store, actor));
  if (corpse && bodyLifetime > 0) createBody(store, record);
  else toBag(store, record);
  enforceLimits(store);
  return record;
}

/** Removes a character's corpse and death state. */
export function removeCharacter(store: CorpseStore, actor: DeadCharacter): void {
  if (actor.corpse) removeCorpse(store, actor.corpse);
  removeDeathsOf(store, actor);
}

function createBody({ world }: CorpseStore, record: CorpseRecord): void {
  const { actor, boat } = record;
  const { lastHit, prone, crouch } = actor;
  const feet = record.position.clone();
  if (actor.diedOn === 'water' && feet.y < world.waveHeight(feet.x, feet.z) + FLOATING_TOLERANCE) {
    feet.y = Math.max(feet.y - SWIMMER_DEPTH, world.landingHeight(feet.x, feet.z, feet.y));
  }
  record.body = new CorpseBody(world, record, { feet, prone, crouch, yaw: actor.yaw + (boat?.heading ?? 0) });
  if (lastHit) record.body.push(lastHit.dir, lastHit.strength, lastHit.point);
  actor.startRagdoll();
  syncVisual(record);
}
