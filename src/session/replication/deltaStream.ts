import type { InterestOptions } from './interest.ts';
import type { PendingSnapshot } from './snapshot.ts';
import { packetNumbers } from './stateText.ts';
import type { Viewer } from './stateType.ts';
import type { EntityView, PacketPart, TrackedEntity } from './trackedEntity.ts';

/** The packets for one recipient. Each holds what has changed since the previous one. */
export class DeltaStream {
  /** The entities of the last packet's frame. */
  #entities: readonly TrackedEntity[] = [];
  /** What the recipient holds of each of them. */
  #views: (EntityView | undefined)[] = [];
  /** Undefined if the next packet must be a full one. */
  #last: { readonly frame: number; readonly round: number; readonly sequence: number } | undefined;

  /** Forces a full packet, to resynchronise the recipient. */
  reset(): void {
    this.#last = undefined;
  }

  /** Returns a `WirePacket` as JSON, in parts. */
  next(
    snapshot: PendingSnapshot,
    viewer: Viewer | undefined,
    interest: InterestOptions | undefined,
  ): PacketPart[] {
    const { frame, round, sequence, tick, time } = snapshot;
    const { entities } = frame;
    const last = this.#last?.round === round ? this.#last : undefined;
    // A failure would leave some of the views ahead of the recipient's.
    this.#last = undefined;
    if (!last) this.#entities = [];
    const removed = this.#entities === entities ? [] : this.#alignWith(entities);
    const views = this.#views;
    const parts: PacketPart[] = [''];
    for (let index = 0; index < entities.length; index++) {
      const entity = entities[index] as TrackedEntity;
      const before = views[index];
      const view = entity.viewFor(viewer, before);
      if (view && entity.isRelevant(view, viewer, interest, before !== undefined)) {
        if (view !== before) views[index] = view;
        const part = last && before ? entity.deltaOf(view, before, last.frame) : entity.textOf(view);
        if (part) parts.push(part);
      } else if (before) {
        views[index] = undefined;
        removed.push(entity.id);
      }
    }
    this.#last = { frame: frame.number, round, sequence };
    parts[0] =
      `{"version":1,"round":${round},"sequence":${sequence},"base":${last?.sequence ?? null},"full":${!last},` +
      `"tick":${tick},"time":${packetNumbers(time)},"removed":[${removed}],"upserts":[`;
    // Every entity's part begins with a comma.
    const first = parts[1];
    if (first) parts[1] = typeof first === 'string' ? first.slice(1) : first.subarray(1);
    parts.push(']}');
    return parts;
  }

  /** Aligns the views with another list of entities. Returns the ids of those that the recipient held and that are gone. */
  #alignWith(entities: readonly TrackedEntity[]): number[] {
    const removed: number[] = [];
    const views = entities.map((): EntityView | undefined => undefined);
    let index = 0;
    // Both lists are sorted by id.
    for (const [place, { id }] of this.#entities.entries()) {
      const view = this.#views[place];
      if (!view) continue;
      while ((entities[index]?.id ?? Infinity) < id) index++;
      if (entities[index]?.id === id) views[index] = view;
      else removed.push(id);
    }
    this.#entities = entities;
    this.#views = views;
    return removed;
  }
}
