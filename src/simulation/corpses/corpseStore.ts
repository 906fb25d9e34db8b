import { DEATH_DEFAULTS, type DeathSettings } from '#content/stock/death.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { CauseOfDeath, CorpseRecord, DeadCharacter, DeathParticipant } from './corpseRecord.ts';
import type { CorpseWorld } from './corpseWorld.ts';

/** A participant's latest death. Times are world seconds. */
export interface DeathState {
  readonly id: string;
  readonly actor: DeadCharacter;
  /** Undefined if the death left nothing. */
  readonly corpseId: string | undefined;
  /** Where the corpse started. */
  readonly position: Vector3Tuple;
  readonly cause: CauseOfDeath | undefined;
  readonly at: number;
  readonly readyAt: number;
  continued: boolean;
}

/** The state of the corpse system. */
export class CorpseStore {
  readonly world: CorpseWorld;
  settings: DeathSettings = DEATH_DEFAULTS;
  readonly records = new Map<string, CorpseRecord>();
  readonly deaths = new Map<DeathParticipant, DeathState>();
  #list: readonly CorpseRecord[] = [];
  #serial = 0;

  constructor(world: CorpseWorld) {
    this.world = world;
  }

  nextId(): string {
    return `corpse-${this.world.replication.round}-${++this.#serial}`;
  }

  /** Oldest first. Copy-on-write, so records can be removed during iteration. */
  all(): readonly CorpseRecord[] {
    return this.#list;
  }

  get(id: string): CorpseRecord | undefined {
    return this.records.get(id);
  }

  forActor({ corpse }: DeadCharacter): CorpseRecord | undefined {
    return corpse && this.records.get(corpse.id);
  }

  add(record: CorpseRecord): void {
    this.records.set(record.id, record);
    this.#list = [...this.records.values()];
  }

  delete({ id }: CorpseRecord): void {
    this.records.delete(id);
    this.#list = [...this.records.values()];
  }
}
