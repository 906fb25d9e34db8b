import type { EntityView } from './entityView.ts';
import type { SnapshotPacket } from './packets.ts';
import type { SnapshotOptions, SnapshotViews } from './snapshot.ts';
import type { Viewer } from './stateType.ts';

/** Supplies a stream with snapshots, and encodes an entity's change against the baseline `before`. */
interface StreamSource<Upsert> {
  /** The current viewer. A change of viewer forces a full packet. */
  viewer(): Viewer | undefined;
  collect(viewer: Viewer | undefined, options: SnapshotOptions): SnapshotViews;
  change(view: EntityView, before: EntityView | undefined): Upsert | undefined;
}

/** Delta-compressed packet stream for one recipient. Each packet's baseline is the previous packet. */
export class StateStream<Upsert> {
  readonly #source: StreamSource<Upsert>;
  /** The recipient's state as of the last packet, sorted by id. */
  #baseline: readonly EntityView[] = [];
  #last:
    | { readonly round: number; readonly sequence: number; readonly viewer: Viewer | undefined }
    | undefined;

  constructor(source: StreamSource<Upsert>) {
    this.#source = source;
  }

  next({ frame, interest }: SnapshotOptions = {}): SnapshotPacket<Upsert> {
    const viewer = this.#source.viewer();
    const keep = idsOf(this.#baseline);
    const { version, round, sequence, tick, time, views } = this.#source.collect(viewer, {
      frame,
      interest: interest && { keep, ...interest },
    });
    const last = this.#last?.round === round && this.#last.viewer === viewer ? this.#last : undefined;
    const { upserts, removed } = this.#changes(last ? this.#baseline : [], views);
    this.#baseline = views;
    this.#last = { round, sequence, viewer };
    const base = last?.sequence ?? null;
    return { version, round, sequence, tick, time, base, full: !last, upserts, removed };
  }

  /** Forces a full packet, to resynchronise the recipient. */
  reset(): void {
    this.#last = undefined;
  }

  /** Both lists are sorted by id, so one merge pass finds the added, changed and removed entities. */
  #changes(
    baseline: readonly EntityView[],
    views: readonly EntityView[],
  ): { upserts: Upsert[]; removed: number[] } {
    const upserts: Upsert[] = [];
    const removed: number[] = [];
    let next = 0;
    for (const view of views) {
      let before = baseline[next];
      // The usual case. It needs no look into the views.
      if (before === view) {
        next++;
        continue;
      }
      while (before && before.id < view.id) {
        removed.push(before.id);
        before = baseline[++next];
      }
      if (before?.id === view.id) next++;
      else before = undefined;
      const upsert = this.#source.change(view, before);
      if (upsert) upserts.push(upsert);
    }
    for (; next < baseline.length; next++) removed.push((baseline[next] as EntityView).id);
    return { upserts, removed };
  }
}

/** A binary search of views that are sorted by id. */
function idsOf(views: readonly EntityView[]): { has(id: number): boolean } {
  return {
    has(id) {
      let [low, high] = [0, views.length];
      while (low < high) {
        const middle = (low + high) >> 1;
        if ((views[middle] as EntityView).id < id) low = middle + 1;
        else high = middle;
      }
      return views[low]?.id === id;
    },
  };
}
