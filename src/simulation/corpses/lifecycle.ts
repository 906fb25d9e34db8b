// A corpse goes from body to bag to removed, by age and by the limits on their numbers.
import { V } from '#core/vector.ts';
import { emitGuarded } from '../emitGuarded.ts';
import { FLOAT_DEPTH } from './body/bodyForm.ts';
import type { CorpseRecord, DeadCharacter } from './corpseRecord.ts';
import type { CorpseStore } from './corpseStore.ts';
import type { CorpseWorld } from './corpseWorld.ts';

/** Metres from the ground, and from the water surface, up to a bag's centre. */
const BAG_HEIGHT = { ground: 0.13, water: 0.06 };

export function hideCharacter(actor: DeadCharacter): void {
  actor.ragdoll?.dispose();
  actor.ragdoll = undefined;
  actor.model.group.visible = false;
}

function disposeBody(record: CorpseRecord): void {
  record.body?.dispose();
  record.body = undefined;
  hideCharacter(record.actor);
}

/** Replaces the body with a loot bag, or removes the corpse if there is nothing to loot, as with an animal. */
export function toBag(store: CorpseStore, record: CorpseRecord): void {
  const { world } = store;
  disposeBody(record);
  record.phase = 'bag';
  record.bagLocal = record.boat?.toLocal(record.position, new V());
  if (!record.lootable || !record.actor.capabilities.items) {
    removeCorpse(store, record);
    return;
  }
  record.bag ??= world.presentation.lootBag?.();
  if (!record.bag) return;
  record.bag.position.copy(record.position);
  record.bag.rotation.y = record.actor.yaw;
  world.scene.add(record.bag);
}

export function removeCorpse(store: CorpseStore, record: CorpseRecord): void {
  store.world.mode?._runtime?.forget(record);
  if (record.removed) return;
  record.removed = true;
  record.lootable = record.actor.lootable = false;
  store.delete(record);
  disposeBody(record);
  record.bag?.removeFromParent();
  record.bag = undefined;
  emitGuarded(store.world, 'corpseRemoved', { id: record.id });
}

/** Keeps the newest bodies, moving bodies and bags within their limits. */
export function enforceLimits(store: CorpseStore): void {
  const { maxBodies, maxActiveBodies, maxBags } = store.settings;
  retireOldest(store, 'body', maxBodies, toBag);
  const records = store.all();
  let active = 0;
  for (let index = records.length - 1; index >= 0; index--) {
    const body = records[index]?.body;
    // A still body isn't frozen: its release would wake those it lies on, and so freeze it again.
    if (body && !body.sleeping && !body.isStill) body.freeze(++active > maxActiveBodies);
  }
  retireOldest(store, 'bag', maxBags, removeCorpse);
}

function retireOldest(
  store: CorpseStore,
  phase: CorpseRecord['phase'],
  limit: number,
  retire: (store: CorpseStore, record: CorpseRecord) => void,
): void {
  const records = store.all();
  let excess = -limit;
  for (const record of records) if (record.phase === phase) excess++;
  if (excess <= 0) return;
  for (const record of records) if (record.phase === phase && excess-- > 0) retire(store, record);
}

/** Shows the body's pose on the character's ragdoll. */
export function syncVisual({ body, actor: { ragdoll } }: CorpseRecord): void {
  if (body && ragdoll) ragdoll.externalPose = body.snapshot();
}

export function updateCorpse(store: CorpseStore, record: CorpseRecord, dt: number): void {
  const { world } = store;
  if (world.time >= record.lootExpiresAt) record.lootable = false;
  if (record.phase === 'body' && world.time >= record.bodyExpiresAt) toBag(store, record);
  if (record.phase === 'bag' && !record.lootable) removeCorpse(store, record);
  if (record.removed) return;
  record.actor.lootable = record.lootable;
  const { body } = record;
  if (!body) {
    settleBag(world, record);
    return;
  }
  const wasResting = body.frozen || (body.sleeping && !record.boat && !record.floating);
  body.update(dt);
  if (!wasResting) syncVisual(record);
}

function settleBag(world: CorpseWorld, record: CorpseRecord): void {
  const { boat, bagLocal, position } = record;
  if (boat?.afloat && bagLocal) boat.toWorld(bagLocal, position);
  else {
    record.boat = undefined;
    const floor = world.landingHeight(position.x, position.z, position.y);
    const water = world.waveHeight(position.x, position.z);
    position.y = water - floor > FLOAT_DEPTH ? water + BAG_HEIGHT.water : floor + BAG_HEIGHT.ground;
  }
  record.bag?.position.copy(position);
}
