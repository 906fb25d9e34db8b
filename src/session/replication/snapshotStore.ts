import { isRecord } from '#core/plainData.ts';
import { copyFields } from './copyState.ts';
import type { SnapshotEntity } from './packets.ts';

const MISMATCH = 'Snapshot baseline mismatch; request a full snapshot';

const isWhole = (value: unknown, least: number): value is number =>
  Number.isSafeInteger(value) && (value as number) >= least;

/** What a client was told of a server's world, detached from the packets that told it. */
export class SnapshotStore {
  /** Of the last packet, as is all that follows; missing before the first. */
  round: number | undefined;
  sequence: number | undefined;
  tick = 0;
  /** The server's seconds. */
  time = 0;
  /** By network id. */
  entities: ReadonlyMap<number, SnapshotEntity> = new Map();

  /** Takes in a packet of whole entities. One that does not fit is refused, and changes nothing. */
  apply(packet: unknown): this {
    const { version, round, sequence, base, full, tick, time, upserts, removed } = isRecord(packet)
      ? packet
      : {};
    if (
      version !== 1 ||
      !isWhole(round, 0) ||
      !isWhole(sequence, 1) ||
      !isWhole(tick, 0) ||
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
      const { id, type, fields } = isRecord(upsert) ? upsert : {};
      if (!isWhole(id, 1) || named.has(id) || typeof type !== 'string' || !isRecord(fields)) {
        throw new Error('Invalid snapshot entity');
      }
      named.add(id);
      entities.set(id, { id, type, fields: copyFields(fields) });
    }
    for (const id of removed) {
      if (!isWhole(id, 1) || named.has(id)) throw new Error('Invalid snapshot removal');
      named.add(id);
      entities.delete(id);
    }
    Object.assign(this, { round, sequence, tick, time, entities });
    return this;
  }
}
