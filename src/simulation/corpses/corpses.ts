import { type DeathSettings, deathSettings } from '#content/stock/death.ts';
import { INVENTORY } from '#content/stock/inventory.ts';
import type { V } from '#core/vector.ts';
import type { Inventory } from '../inventory/inventory.ts';
import type { TargetHit } from '../physics/physicsState.ts';
import { capture, removeCharacter } from './capture.ts';
import type { CorpseRecord, DeadCharacter, DeathParticipant } from './corpseRecord.ts';
import { CorpseStore } from './corpseStore.ts';
import type { DeathContext, DeathInspection } from './corpseWorld.ts';
import {
  type ContinueResult,
  continueDeath,
  currentDeath,
  inspectDeath,
  pruneDeaths,
} from './deathStates.ts';
import { blastCorpses, rayCorpses } from './hits.ts';
import { enforceLimits, removeCorpse, syncVisual, toBag, updateCorpse } from './lifecycle.ts';

/** A world's corpses and the death states of its participants. On a client it only holds the server's records. */
export class Corpses extends CorpseStore {
  /** Merges overrides into the current settings and returns a copy. Throws, changing nothing, if they are invalid. */
  configure(overrides?: Partial<DeathSettings>): DeathSettings {
    this.settings = deathSettings(overrides, this.settings);
    return { ...this.settings };
  }

  /** Call once per death. Returns undefined if it leaves neither a body nor loot. */
  capture(actor: DeadCharacter, context: DeathContext = {}): CorpseRecord | undefined {
    return capture(this, actor, context);
  }

  /** The participant's current death; undefined while alive. */
  inspect(participant: DeathParticipant): DeathInspection | undefined {
    return inspectDeath(this, participant);
  }
  /** A synonym of `inspect`. */
  deathState(participant: DeathParticipant): DeathInspection | undefined {
    return this.inspect(participant);
  }
  /** False between a death and its `continue`. */
  canRespawn(participant: DeathParticipant): boolean {
    return currentDeath(this, participant)?.continued ?? true;
  }
  /** Continues from the death with that id, once its delay has passed. */
  continue(participant: DeathParticipant, id: string): ContinueResult {
    return continueDeath(this, participant, id);
  }

  /** Raycasts against the bodies; the direction must be a unit vector. */
  ray(origin: V, direction: V, limit: number): TargetHit | undefined {
    return rayCorpses(this.all(), origin, direction, limit);
  }
  blast(position: V, radius: number, strength: number): void {
    blastCorpses(this.all(), position, radius, strength);
  }

  toBag(record: CorpseRecord): void {
    toBag(this, record);
  }
  remove(record: CorpseRecord): void {
    removeCorpse(this, record);
  }
  /** Call after items were put into an inventory: if it is a corpse's, they stay as long as newly dropped ones. */
  renew(inv: Inventory): void {
    const record = this.all().find((one) => one.inv === inv);
    if (record) record.lootExpiresAt = Math.max(record.lootExpiresAt, this.world.time + INVENTORY.dropLife);
  }
  /** Removes the corpse and the death state of a character that leaves the world. */
  forget(actor: DeadCharacter): void {
    removeCharacter(this, actor);
  }
  syncVisual(record: CorpseRecord): void {
    syncVisual(record);
  }
  enforceLimits(): void {
    enforceLimits(this);
  }

  update(dt: number): void {
    if (this.world.remote) return;
    for (const record of this.all()) updateCorpse(this, record, dt);
    this.enforceLimits();
    pruneDeaths(this);
  }

  clear(): void {
    for (const record of this.all()) this.remove(record);
    this.deaths.clear();
  }
}
