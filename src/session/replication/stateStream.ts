import type { SnapshotPacket } from './packets.ts';
import type { Sight } from './sight.ts';
import type { Look, SnapshotOptions } from './snapshot.ts';
import type { Viewer } from './stateType.ts';

/** How a stream looks at the world, and what it tells of an entity to whoever saw it as `before`. */
export interface StreamSource<Upsert> {
  /** Whose packets these are. Somebody else, or nobody any more, starts anew. */
  viewer(): Viewer | undefined;
  look(viewer: Viewer | undefined, options: SnapshotOptions): Look;
  change(sight: Sight, before: Sight | undefined): Upsert | undefined;
}

/** What changed for one recipient, packet by packet. Each packet builds on the one before. */
export class StateStream<Upsert> {
  readonly #source: StreamSource<Upsert>;
  /** What the recipient has since the last packet, by rising id. */
  #held: readonly Sight[] = [];
  #last:
    | { readonly round: number; readonly sequence: number; readonly viewer: Viewer | undefined }
    | undefined;

  constructor(source: StreamSource<Upsert>) {
    this.#source = source;
  }

  next({ frame, interest }: SnapshotOptions = {}): SnapshotPacket<Upsert> {
    const viewer = this.#source.viewer();
    const keep = idsOf(this.#held);
    const { sights, ...head } = this.#source.look(viewer, {
      frame,
      interest: interest && { keep, ...interest },
    });
    const { round, sequence } = head;
    const last = this.#last?.round === round && this.#last.viewer === viewer ? this.#last : undefined;
    const changes = this.#changes(last ? this.#held : [], sights);
    this.#held = sights;
    this.#last = { round, sequence, viewer };
    return { ...head, base: last?.sequence ?? null, full: !last, ...changes };
  }

  /** Makes the next packet a full one, for a recipient that lost track. */
  reset(): void {
    this.#last = undefined;
  }

  /** Both lists rise by id: one walk along them finds what came, changed and went. */
  #changes(held: readonly Sight[], sights: readonly Sight[]): { upserts: Upsert[]; removed: number[] } {
    const upserts: Upsert[] = [];
    const removed: number[] = [];
    let next = 0;
    for (const sight of sights) {
      let before = held[next];
      while (before && before.id < sight.id) {
        removed.push(before.id);
        before = held[++next];
      }
      if (before?.id === sight.id) next++;
      else before = undefined;
      const upsert = before === sight ? undefined : this.#source.change(sight, before);
      if (upsert) upserts.push(upsert);
    }
    for (; next < held.length; next++) removed.push((held[next] as Sight).id);
    return { upserts, removed };
  }
}

/** Only a recipient with something at the edge of its interest needs the set. */
function idsOf(sights: readonly Sight[]): { has(id: number): boolean } {
  let ids: Set<number> | undefined;
  return {
    has(id) {
      ids ??= new Set(sights.map((sight) => sight.id));
      return ids.has(id);
    },
  };
}
