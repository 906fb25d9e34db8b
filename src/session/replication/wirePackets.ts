// Expands packets from the wire, which hold changed fields instead of whole entities.
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { bareRecord } from './copyState.ts';
import type { EntityDelta, SnapshotEntity, SnapshotPacket, WirePacket } from './packets.ts';

/** Expands a wire packet's deltas to whole entities, using the recipient's current state as the baseline. */
export function expandPacket(
  packet: WirePacket,
  entities: ReadonlyMap<number, SnapshotEntity>,
): SnapshotPacket {
  return { ...packet, upserts: packet.upserts.map((delta) => expand(delta, entities)) };
}

function expand(delta: unknown, entities: ReadonlyMap<number, SnapshotEntity>): SnapshotEntity {
  const { id, type, f, x = [], all }: Partial<Record<keyof EntityDelta, unknown>> = fieldsOf(delta);
  if (!Number.isSafeInteger(id) || typeof type !== 'string' || !isRecord(f) || !Array.isArray(x)) {
    throw new Error('Invalid snapshot entity');
  }
  const entity = { id, type, fields: f } as SnapshotEntity;
  if (all) return entity;
  const baseline = entities.get(entity.id);
  if (baseline?.type !== type) throw new Error('Snapshot baseline mismatch; request a full snapshot');
  const fields = Object.assign(bareRecord(), baseline.fields, f);
  for (const name of x) delete fields[name];
  return { ...entity, fields };
}
