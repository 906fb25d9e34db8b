import { sameData } from '#core/plainData.ts';
import { copyFields } from './copyState.ts';
import type { SnapshotEntity, SnapshotPacket, StateSnapshot } from './packets.ts';

/** Packets of whole entities for one recipient. Each holds what has changed since the previous one. */
export class StateStream {
  readonly #takeSnapshot: () => StateSnapshot;
  #last: StateSnapshot | undefined;

  constructor(takeSnapshot: () => StateSnapshot) {
    this.#takeSnapshot = takeSnapshot;
  }

  next(): SnapshotPacket {
    const snapshot = this.#takeSnapshot();
    const { entities, ...head } = snapshot;
    const last = this.#last?.round === head.round ? this.#last : undefined;
    const known = new Map(last?.entities.map((entity) => [entity.id, entity]));
    const upserts: SnapshotEntity[] = [];
    for (const entity of entities) {
      if (!sameData(known.get(entity.id), entity, true))
        upserts.push({ ...entity, fields: copyFields(entity.fields) });
      known.delete(entity.id);
    }
    this.#last = snapshot;
    return { ...head, base: last?.sequence ?? null, full: !last, upserts, removed: [...known.keys()] };
  }

  /** Forces a full packet, to resynchronise the recipient. */
  reset(): void {
    this.#last = undefined;
  }
}
