// The replicated entities on this machine: their recent snapshots, and the replicas that show them.
import { approach, lerp } from '#core/math.ts';
import { sameData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { OWN_CRAFT_DELAY, OWN_CRAFT_RANGE } from '#session/protocol/protocol.ts';
import type { SnapshotEntity, StateFields } from '#session/replication/packets.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import { MAX_DELAY } from './playbackClock.ts';
import { poseOf } from './replicas/interpolation.ts';
import type { Replica, ReplicaHost, ReplicaKind } from './replicas/replicaKind.ts';
import { REPLICAS } from './replicas/replicas.ts';

/** Beside those of the longest delay, for the interpolation delay at low snapshot rates and for rests. */
const SPARE_SAMPLES = 4;
/** Bounds the queue while no frames are drawn. */
const MAX_PENDING_CHANGES = 30;
/** For how many seconds a movement is drawn to go on while snapshots are missing: a car may have hit a wall meanwhile. */
const MAX_EXTRAPOLATION = 0.25;
/** How fast `lead` changes per second, so that time runs only a little faster or slower meanwhile. */
const LEAD_RATE = 1.5;

const spot = new V();

export interface Sample {
  /** Server seconds. */
  readonly time: number;
  readonly fields: StateFields;
}

export interface ReplicaRecord {
  readonly id: number;
  readonly type: string;
  readonly kind: ReplicaKind | undefined;
  /** Oldest first. */
  readonly samples: Sample[];
  /** Discrete changes that wait for the interpolated time, oldest first. */
  readonly pending: (Sample & { readonly changed: ReadonlySet<string> })[];
  /** The latest fields. */
  fields: StateFields;
  /** Undefined if the record is data only. */
  replica: Replica | undefined;
  /** The time at which it is shown, from 0 for that of most things to 1 for that of the player's craft. */
  lead: number;
  /** How much it is drawn with the player, from 0 to 1. */
  carried?: number;
  /** Set with the event of somebody's death, which waits for the interpolated time. */
  hasDied?: true;
  /** The server time at which the server removed it, if it is still shown. */
  endsAt?: number | undefined;
}

/** A replica that throws is logged once, and costs nothing but itself. */
export class ReplicaRecords {
  readonly byId = new Map<unknown, ReplicaRecord>();
  readonly #host: ReplicaHost;
  readonly #craftDelay: number;
  readonly #maxSamples: number;
  /** The server time of the last packet, and of the one before. */
  #packetTime = -Infinity;
  #timeBefore = -Infinity;
  /** The records with replicas, in the order of their kinds; rebuilt when records come or go. */
  #drawn: readonly ReplicaRecord[] | undefined;

  constructor(host: ReplicaHost, snapshotRate: number) {
    this.#host = host;
    this.#craftDelay = OWN_CRAFT_DELAY / snapshotRate;
    this.#maxSamples = Math.ceil(MAX_DELAY * snapshotRate) + SPARE_SAMPLES;
  }

  /** Takes a packet's entities. Replicas are created last, since they may refer to each other's records. */
  upsert(entities: readonly SnapshotEntity[], time: number): void {
    this.#timeBefore = this.#packetTime;
    this.#packetTime = time;
    const created: ReplicaRecord[] = [];
    for (const { id, type, fields } of entities) {
      let record = this.byId.get(id);
      if (record?.type !== type) {
        this.drop(id);
        const kind = REPLICAS.get(type);
        record = { id, type, kind, samples: [], pending: [], fields, replica: undefined, lead: 0 };
        this.byId.set(id, record);
        created.push(record);
      }
      this.#addSample(record, { time, fields });
    }
    for (const record of created) this.#create(record);
    for (const record of created) this.#apply(record, record.fields, new Set(Object.keys(record.fields)));
  }

  drop(id: unknown): void {
    const record = this.byId.get(id);
    if (!record) return;
    const { kind, replica } = record;
    this.byId.delete(id);
    this.#drawn = undefined;
    if (replica) this.#guarded(record, () => kind?.remove?.(this.#host, replica));
  }

  /** Drops what the server removed. What explodes and who has died stay until the interpolated time gets there. */
  end(id: unknown, time: number): void {
    const record = this.byId.get(id);
    if (record?.kind?.explodes || record?.hasDied) record.endsAt ??= time;
    else this.drop(id);
  }

  /** Drops what ended up to a server time. Replay the events until then first: they may name it. */
  dropEnded(until: number): void {
    for (const { id, endsAt } of this.byId.values())
      if (endsAt !== undefined && endsAt <= until) this.drop(id);
  }

  /** Applies the record's queued changes up to a server time. */
  applyChanges(record: ReplicaRecord, until = Infinity): void {
    const { pending } = record;
    for (let next = pending[0]; next && next.time <= until; next = pending[0]) {
      pending.shift();
      this.#apply(record, next.fields, next.changed);
    }
  }

  /** Applies all changes that wait for the interpolated time. */
  catchUp(): void {
    for (const record of this.byId.values()) this.applyChanges(record);
  }

  /**
   * Shows every replica as it was at a server time, but the player's craft, and what may touch it, almost as they are
   * `now`. Only these are extrapolated, while a snapshot is late.
   */
  frame(time: number, now: number, dt: number): void {
    this.#drawn ??= this.#inDrawOrder();
    for (const record of this.#drawn) {
      const { replica } = record;
      if (!replica) continue;
      this.#guarded(record, () => {
        this.#updateLead(record, time, dt);
        const shown = lerp(time, now - this.#craftDelay, record.lead);
        this.#show(record, replica, Math.min(shown, this.#packetTime + MAX_EXTRAPOLATION), dt);
      });
    }
  }

  #show(record: ReplicaRecord, replica: Replica, time: number, dt: number): void {
    const { kind, samples, lead } = record;
    this.applyChanges(record, replica.mine ? Infinity : time);
    if (kind?.flies && (samples[0]?.time ?? 0) > time) return;
    const { a, b, t } = around(samples, time, lead > 0 ? this.#packetTime : undefined);
    kind?.blend?.(this.#host, replica, a, b, t);
    kind?.frame?.(this.#host, replica, dt);
  }

  #updateLead(record: ReplicaRecord, time: number, dt: number): void {
    const lead = Number(this.#isBesideCraft(record));
    const isAtRest = (record.samples.at(-1)?.time ?? time) <= time;
    record.lead = isAtRest ? lead : approach(record.lead, lead, LEAD_RATE * dt);
  }

  /** Whether it is the player's craft, or may touch it: a load, what it pushes, or the boat that it stands on. */
  #isBesideCraft(record: ReplicaRecord): boolean {
    const { ownCraft } = this.#host;
    const pose = poseOf(record.fields);
    if (!ownCraft || !pose || !(record.kind?.isMovable || isPassenger(record))) return false;
    return spot.fromArray(pose.position).distanceTo(ownCraft.pos) < OWN_CRAFT_RANGE;
  }

  #inDrawOrder(): ReplicaRecord[] {
    const types = [...REPLICAS.keys()];
    const records = [...this.byId.values()].filter(({ replica }) => replica);
    return records.sort((a, b) => types.indexOf(a.type) - types.indexOf(b.type));
  }

  #addSample(record: ReplicaRecord, sample: Sample): void {
    const { samples, pending, fields: before } = record;
    const { time, fields } = sample;
    const newest = samples.at(-1);
    // What the packet before didn't mention was at rest until then. Otherwise its move would be stretched over the whole
    // rest.
    if (newest && newest.time < this.#timeBefore) samples.push({ ...newest, time: this.#timeBefore });
    samples.push(sample);
    samples.splice(0, samples.length - this.#maxSamples);
    record.fields = fields;
    record.endsAt = undefined;
    if (!record.replica) return;
    const changed = new Set(Object.keys(fields).filter((name) => !sameData(fields[name], before[name])));
    if (changed.size > 0) pending.push({ time, fields, changed });
    if (pending.length > MAX_PENDING_CHANGES)
      this.applyChanges(record, pending.at(-MAX_PENDING_CHANGES)?.time);
  }

  #create(record: ReplicaRecord): void {
    this.#drawn = undefined;
    this.#guarded(record, () => {
      record.replica = record.kind?.create(this.#host, record);
      // As on the server: requests name entities by it.
      if (record.replica) Object.defineProperty(record.replica.entity, 'netId', { value: record.id });
    });
  }

  #apply(record: ReplicaRecord, fields: StateFields, changed: ReadonlySet<string>): void {
    const { kind, replica } = record;
    if (replica && kind?.apply)
      this.#guarded(record, () => kind.apply?.(this.#host, replica, fields, changed));
  }

  #guarded(record: ReplicaRecord, callback: () => void): void {
    try {
      callback();
    } catch (failure) {
      this.#report(record, failure);
    }
  }

  #report({ type }: ReplicaRecord, failure: unknown): void {
    this.#host.world.guard.report(`The replica of a "${type}"`, failure);
  }
}

/**
 * What is known of an entity before and after a time, and the share of the way between them. With the time of the last
 * packet, a movement goes on after that. What the packet didn't mention is at rest.
 */
export function around(
  samples: readonly Sample[],
  time: number,
  packetTime?: number,
): { readonly a: StateFields; readonly b: StateFields | undefined; readonly t: number } {
  const last = samples.findLastIndex((sample) => sample.time <= time);
  const goesOn = last > 0 && samples[last]?.time === packetTime;
  const index = goesOn ? last - 1 : Math.max(last, 0);
  const a = samples[index] as Sample;
  const b = last < 0 ? undefined : samples[index + 1];
  return { a: a.fields, b: b?.fields, t: b ? (time - a.time) / (b.time - a.time) : 0 };
}

/** Whether it is somebody aboard a boat, or who jumps on its deck: they would leap back if time changed meanwhile. */
function isPassenger({ replica, lead }: ReplicaRecord): boolean {
  const character = replica?.entity;
  if (!(character instanceof Character)) return false;
  return character.boat !== undefined || (lead > 0 && character.state === 'air');
}
