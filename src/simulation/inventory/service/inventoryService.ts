import { cloneData, fieldsOf, isRecord, textOf } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { feetOf } from '../feet.ts';
import type { Success } from '../moveOrSwap.ts';
import type { Pile } from '../pickups/pile.ts';
import { inventoryTransaction, type Refusal, Refused, refuse } from '../transaction.ts';
import { operate } from './operation.ts';
import { PileRecords } from './pileRecords.ts';
import { actorOf, admit, idOf, pileTarget, type ResolvedTarget, resolveTarget } from './resolveTarget.ts';
import type { InventoryOwner, InventoryWorld, Participant } from './serviceWorld.ts';
import { describe, type InventoryView, type PileSummary, summarize } from './views.ts';

/** Incremented when the request or response format changes. */
export const INVENTORY_API_VERSION = 1;

/** Refuses a request that was made from an outdated view. */
export const STALE_VIEW = 'Inventory changed; please try again';

/** The number of operations remembered per life for deduplication. */
const MAX_REMEMBERED_OPERATIONS = 128;

type Outcome = Success | Refusal;

export type InventoryResult = Outcome & { readonly view?: InventoryView };

interface InventorySession {
  /** The character that the session was opened with; a new life starts a new session. */
  readonly actor: InventoryOwner;
  /** The other inventory being inspected. */
  selected: unknown;
  /** The item being inspected within a pile. */
  itemUid: unknown;
  readonly operations: Map<string, { readonly fingerprint: string; readonly outcome: Outcome }>;
}

/**
 * The authority for all manual inventory changes by local and remote players. Requests are untrusted, responses are
 * plain copies, and operations are idempotent.
 */
export class InventoryService {
  readonly world: InventoryWorld;
  readonly #sessions = new Map<Participant, InventorySession>();
  #piles: PileRecords;

  constructor(world: InventoryWorld) {
    this.world = world;
    this.#piles = new PileRecords(world);
  }

  id(character: InventoryOwner): number {
    return idOf(this.world, character);
  }

  pileId(pile: Pile): string | number {
    return this.#piles.idOf(pile);
  }

  /** Returns the participant's view. A `target` in the request selects the other inventory to show from now on. */
  inspect(participant: Participant, request: unknown = {}): InventoryView {
    try {
      const actor = actorOf(this.world, participant);
      const session = this.#sessionOf(participant, actor);
      if (isRecord(request) && Object.hasOwn(request, 'target')) select(session, request);
      const self = describe(this.#resolve(participant, { kind: 'self' }, 'inspect'));
      const { selected, notice } = this.#describeSelected(participant, session);
      return { ok: true, self, selected, nearby: this.#nearby(participant, actor), notice };
    } catch (failure) {
      this.close(participant);
      return refuse(this.#reason(failure));
    }
  }

  /** Executes one operation on one item. */
  execute(participant: Participant, request: unknown): InventoryResult {
    let outcome: Outcome;
    try {
      const actor = actorOf(this.world, participant);
      const id = operationId(request);
      const { operations } = this.#sessionOf(participant, actor);
      const fingerprint = JSON.stringify(request);
      const earlier = operations.get(id);
      if (earlier && earlier.fingerprint !== fingerprint) {
        return refuse('Operation ID was already used for another request');
      }
      outcome = earlier?.outcome ?? this.#run(participant, actor, request as Record<string, unknown>);
      if (!earlier) remember(operations, id, { fingerprint, outcome });
    } catch (failure) {
      outcome = refuse(this.#reason(failure));
    }
    return { ...outcome, view: this.inspect(participant) };
  }

  /** Deselects the other inventory. Past operations stay cached, since a duplicate may still arrive. */
  close(participant: Participant): { readonly ok: true } {
    const session = this.#sessions.get(participant);
    if (session) {
      session.selected = undefined;
      session.itemUid = undefined;
    }
    return { ok: true };
  }

  update(): void {
    for (const [participant, { selected }] of this.#sessions) {
      if (!this.world.participants.includes(participant)) this.#sessions.delete(participant);
      else if (selected && !participant.character?.alive) this.close(participant);
    }
  }

  dispose(): void {
    this.#sessions.clear();
    this.#piles = new PileRecords(this.world);
  }

  #sessionOf(participant: Participant, actor: InventoryOwner): InventorySession {
    let session = this.#sessions.get(participant);
    if (session?.actor !== actor) {
      session = { actor, selected: undefined, itemUid: undefined, operations: new Map() };
      this.#sessions.set(participant, session);
    }
    return session;
  }

  #resolve(participant: Participant, target: unknown, operation: string): ResolvedTarget {
    return resolveTarget(this.world, this.#piles, participant, target, operation);
  }

  #describeSelected(participant: Participant, session: InventorySession) {
    if (!session.selected) return { selected: null, notice: '' };
    try {
      const target = this.#resolve(participant, session.selected, 'inspect');
      return { selected: describe(target, session.itemUid), notice: '' };
    } catch (failure) {
      this.close(participant);
      return { selected: null, notice: this.#reason(failure) };
    }
  }

  #nearby(participant: Participant, actor: InventoryOwner): PileSummary[] {
    const piles = this.world.pickups.near(feetOf(actor, new V()));
    return piles.flatMap((pile) => {
      try {
        const target = admit(this.world, participant, actor, pileTarget(this.#piles, pile), 'inspect');
        return [summarize(target, pile.items)];
      } catch {
        return [];
      }
    });
  }

  #run(participant: Participant, actor: InventoryOwner, request: Readonly<Record<string, unknown>>): Outcome {
    const { action, from = { kind: 'self' }, itemUid, count, expectedVersions } = request;
    const to = fieldsOf(request.to);
    const operation = textOf(action);
    const source = this.#resolve(participant, from, operation);
    const destination = this.#resolve(participant, to.target ?? { kind: 'self' }, operation);
    const item = source.inv.all().find(({ uid }) => uid === itemUid);
    if (!item) throw new Refused('That item has moved or is no longer available');
    // Attachments go onto the participant's own items, so check access to that inventory too.
    if (operation === 'equip' && 'fits' in item.def && ![source.inv, destination.inv].includes(actor.inv)) {
      this.#resolve(participant, { kind: 'self' }, operation);
    }
    const expected = fieldsOf(expectedVersions);
    if (isStale(expected.from, source) || isStale(expected.to, destination)) {
      throw new Refused(STALE_VIEW);
    }
    const inspected = this.#sessionOf(participant, actor).itemUid;
    const opened = destination.pile && destination.inv.all().find(({ uid }) => uid === inspected)?.grids;
    const { world } = this;
    const { pickups, guard } = world;
    const before = new Set(source.inv.all());
    const outcome = inventoryTransaction(
      [source.inv, destination.inv, actor.inv],
      [source.pile?.items, destination.pile?.items],
      () => operate({ action, actor, item, source, destination, opened, to, count, world }),
    );
    if (outcome.ok && source.inv !== destination.inv) {
      this.#renew(destination);
      // A swap also adds to its source.
      if (source.inv.all().some((one) => !before.has(one))) this.#renew(source);
    }
    for (const pile of new Set([source.pile, destination.pile])) {
      // The operation is committed: a rendering error must not cause a retry.
      if (outcome.ok && pile) guard.run('Showing a pile', () => pickups.refresh(pile), undefined);
    }
    return outcome;
  }

  #renew({ pile, inv }: ResolvedTarget): void {
    const { pickups, corpses } = this.world;
    if (pile) pickups.renew(pile);
    else corpses.renew(inv);
  }

  /** The user-facing message for an error. Anything but a refusal is an internal error. */
  #reason(failure: unknown): string {
    if (failure instanceof Refused) return failure.message;
    this.world.guard.report('The inventory service', failure);
    return 'Inventory operation failed';
  }
}

function select(session: InventorySession, { target, itemUid }: Readonly<Record<string, unknown>>): void {
  const isNone = !target || (isRecord(target) && target.kind === 'self');
  // The target is validated each time it is inspected.
  session.selected = isNone ? undefined : cloneData(target);
  session.itemUid = itemUid ?? undefined;
}

function operationId(request: unknown): string {
  const id = isRecord(request) ? request.operationId : undefined;
  if (typeof id === 'string' && /^[\w-]{1,80}$/.test(id)) return id;
  throw new Refused('A valid inventory operation ID is required');
}

function remember<Entry>(operations: Map<string, Entry>, id: string, entry: Entry): void {
  operations.set(id, entry);
  const [oldest] = operations.keys();
  if (operations.size > MAX_REMEMBERED_OPERATIONS && oldest !== undefined) operations.delete(oldest);
}

const isStale = (expected: unknown, { inv }: ResolvedTarget): boolean =>
  expected !== undefined && expected !== null && expected !== inv.version;
