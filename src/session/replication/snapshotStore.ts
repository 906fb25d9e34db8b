import { fieldsOf, isRecord } from '#core/plainData.ts';
import { copyFields } from './copyState.ts';
import type { SnapshotEntity } from './packets.ts';

const MISMATCH = 'Snapshot baseline mismatch; request a full snapshot';

const isIntegerAtLeast = (value: unknown, min: number): value is number =>
  Number.isSafeInteger(value) && (value as number) >= min;

/** The client's copy of the replicated state. It shares no data with the packets it was built from. */
export class SnapshotStore {
  /** This and the following fields come from the last packet; undefined before the first. */
  round: number | undefined;
  sequence: number | undefined;
  tick = 0;
  /** Server simulation time in seconds. */
  time = 0;
  /** By network id. */
  entities: ReadonlyMap<number, SnapshotEntity> = new Map();

  /** Applies a whole-entity packet atomically: an invalid, stale or mismatched packet throws and changes nothing. */
  apply(packet: unknown): this {
    const { version, round, sequence, base, full, tick, time, upserts, removed } = isRecord(packet)
      ? packet
      : {};
    if (
      version !== 1 ||
      !isIntegerAtLeast(round, 0) ||
      !isIntegerAtLeast(sequence, 1) ||
      !isIntegerAtLeast(tick, 0) ||
      !(typeof time === 'number' && time >= 0 && time < Infinity) ||
      typeof full !== 'boolean' ||
      !Array.isArray(upserts) ||
      !Array.isArray(removed)
    ) {
      throw new Error('Invalid snapshot packet');
    }
    if (this.sequence !== undefined && (sequence <= this.sequence || round < (this.round ?? 0))) {
      throw new Error('Stale snapshot packet');
    }
    const fits = full
      ? base === null && removed.length === 0
      : this.sequence !== undefined && base === this.sequence && round === this.round;
    if (!fits) throw new Error(MISMATCH);

    const entities = new Map(full ? [] : this.entities);
    const named = new Set<unknown>();
    for (const upsert of upserts) {
      const { id, type, fields } = fieldsOf(upsert);
      if (!isIntegerAtLeast(id, 1) || named.has(id) || typeof type !== 'string' || !isRecord(fields)) {
        throw new Error('Invalid snapshot entity');
      }
      named.add(id);
      entities.set(id, { id, type, fields: copyFields(fields, Infinity) });
    }
    for (const id of removed) {
      if (!isIntegerAtLeast(id, 1) || named.has(id)) throw new Error('Invalid snapshot removal');
      named.add(id);
      entities.delete(id);
    }
    Object.assign(this, { round, sequence, tick, time, entities });
    return this;
  }
}
