import type { InterestOptions } from './interest.ts';
import type { PendingSnapshot } from './snapshot.ts';
import { packetNumbers } from './stateText.ts';
import type { Viewer } from './stateType.ts';
import type { EntityView } from './trackedEntity.ts';

/** The packets for one recipient. Each holds what has changed since the previous one. */
export class DeltaStream {
  /** What the last packet showed, sorted by id. */
  #views: readonly EntityView[] = [];
  #last: { readonly frame: number; readonly round: number; readonly sequence: number } | undefined;

  /** Forces a full packet, to resynchronise the recipient. */
  reset(): void {
    this.#last = undefined;
  }

  /** Returns a `WirePacket` as JSON, in parts that other packets may share. */
  next(
    snapshot: PendingSnapshot,
    viewer: Viewer | undefined,
    interest: InterestOptions | undefined,
  ): string[] {
    const { frame, round, sequence, tick, time } = snapshot;
    const last = this.#last?.round === round ? this.#last : undefined;
    const known = last ? this.#views : [];
    // Growing the list would leave several times as much garbage.
    const views = new Array<EntityView>(frame.entities.length);
    let count = 0;
    const removed: number[] = [];
    const parts = [''];
    let next = 0;
    // Both lists are sorted by id, so one merge pass finds the added, changed and removed entities.
    for (const entity of frame.entities) {
      let before = known[next];
      while (before && before.id < entity.id) {
        removed.push(before.id);
        before = known[++next];
      }
      if (before?.id === entity.id) next++;
      else before = undefined;

      const view = entity.viewFor(viewer, before);
      if (view && entity.isRelevant(view, viewer, interest, before !== undefined)) {
        views[count++] = view;
        const text = last && before ? entity.deltaOf(view, before, last.frame) : entity.textOf(view);
        if (text) parts.push(parts.length === 1 ? text.slice(1) : text);
      } else if (before) removed.push(before.id);
    }
    for (; next < known.length; next++) removed.push((known[next] as EntityView).id);
    views.length = count;
    this.#views = views;
    this.#last = { frame: frame.number, round, sequence };
    parts[0] =
      `{"version":1,"round":${round},"sequence":${sequence},"base":${last?.sequence ?? null},"full":${!last},` +
      `"tick":${tick},"time":${packetNumbers(time)},"removed":[${removed}],"upserts":[`;
    parts.push(']}');
    return parts;
  }
}
