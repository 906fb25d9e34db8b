import { RateLimit } from '#core/rateLimit.ts';
import type { SnapshotMessage, WireEvent } from '#session/protocol/messages.ts';
import type { SnapshotEntity, SnapshotPacket } from '#session/replication/packets.ts';
import { SnapshotStore } from '#session/replication/snapshotStore.ts';
import { expandPacket } from '#session/replication/wirePackets.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import type { Connection } from './connection.ts';
import { replayEvent } from './replayEvent.ts';
import type { ReplicaRecords } from './replicaRecords.ts';
import type { ReplicaHost } from './replicas/replicaKind.ts';
import { ServerClock } from './serverClock.ts';
import { concernsPlayer, type EventGroup, fireInterval, fromMuzzle, splitEvents } from './splitEvents.ts';

/** In seconds. After a pause, as of a hidden window, all that happened meanwhile would sound at once. */
const MAX_EVENT_AGE = 0.5;
/** In seconds. Who changes guns, or vehicles, may fire sooner than the last gun could. */
const MAX_SHOT_DELAY = 0.1;

export interface SnapshotHost extends ReplicaHost {
  readonly records: ReplicaRecords;
  readonly connection: Pick<Connection, 'send'>;
  /** The network id of the player's character. */
  readonly you: number | undefined;
  /** Called when a snapshot belongs to another round than the last one. */
  clearRound(): void;
  /** Called once a snapshot's entities are up to date, with the last input that the server has applied. */
  followPlayer(you: number | undefined, ack: number): void;
}

/** Applies a server's snapshots to the replicas, and delays their events until the interpolated time. */
export class SnapshotReceiver {
  readonly store = new SnapshotStore();
  readonly #host: SnapshotHost;
  readonly #clock = new ServerClock();
  readonly #resyncs = new RateLimit(1, 1);
  #eventQueue: { readonly time: number; readonly list: readonly EventGroup[] }[] = [];
  /** By shooter: the drawn time at which their gun can fire again. */
  readonly #nextShots = new WeakMap<object, number>();

  constructor(host: SnapshotHost) {
    this.#host = host;
  }

  /** The server's time now, in seconds; −Infinity before the first snapshot. */
  get serverTime(): number {
    return this.#clock.timeAt(this.#host.now());
  }

  receive({ p, you, ack, ev }: SnapshotMessage): void {
    const host = this.#host;
    const roundBefore = this.store.round;
    const packet = this.#apply(p);
    if (!packet) return;
    const { round, time } = packet;
    if (roundBefore !== undefined && round !== roundBefore) host.clearRound();
    this.#clock.observe(time, host.now());
    const events: readonly WireEvent[] = Array.isArray(ev) ? ev.filter(Boolean) : [];
    for (const event of events) {
      const victim = event.e === 'died' && host.records.byId.get(event.c);
      if (victim) victim.hasDied = true;
    }
    // Asked now, since the player may lose the character that has died.
    const isConcerned = concernsPlayer(events, host.you, host.world.player);
    this.#updateRecords(packet);
    host.followPlayer(you ?? undefined, Number(ack) || 0);

    const { now, later } = splitEvents(events, host.you);
    this.#replay(this.#pace(now, host.world.time));
    this.#eventQueue.push({ time, list: this.#pace(later, time) });
    this.#eventQueue = this.#eventQueue
      .filter((queued) => queued.time >= time - MAX_EVENT_AGE)
      .sort((a, b) => a.time - b.time);
    // The player's own wounds and death don't wait, so neither does the fatal shot or the blast, nor what it did to others.
    if (isConcerned) {
      host.records.catchUp();
      this.replayEvents(Infinity);
    }
  }

  /** Replays the delayed events up to a server time. */
  replayEvents(until: number): void {
    for (let next = this.#eventQueue[0]; next && next.time <= until; next = this.#eventQueue[0]) {
      this.#eventQueue.shift();
      this.#replay(next.list);
    }
    this.#host.records.dropEnded(until);
  }

  dropEvents(): void {
    this.#eventQueue = [];
  }

  /** Asks the server for a full snapshot if this one doesn't fit the last. */
  #apply(wirePacket: SnapshotMessage['p']): SnapshotPacket | undefined {
    try {
      const packet = expandPacket(wirePacket, this.store.entities);
      this.store.apply(packet);
      return packet;
    } catch {
      if (this.#resyncs.take(this.#host.now())) this.#host.connection.send({ t: 'resync' });
      return undefined;
    }
  }

  #updateRecords({ time, full, removed, upserts }: SnapshotPacket): void {
    const { records } = this.#host;
    const { entities } = this.store;
    const gone = full ? [...records.byId.keys()].filter((id) => !entities.has(id as number)) : removed;
    for (const id of gone) records.end(id, time);
    // Those that a hidden window, which draws no frames, would collect.
    records.dropEnded(time - MAX_EVENT_AGE);
    records.upsert(
      upserts.map(({ id }) => entities.get(id) as SnapshotEntity),
      time,
    );
  }

  /**
   * Snapshots bring automatic fire unevenly, so each shot waits until its gun can fire again, but not behind another one
   * that waits, nor when somebody dies. Returns what doesn't wait.
   */
  #pace(groups: readonly EventGroup[], time: number): readonly EventGroup[] {
    if (groups.some(([event]) => event?.e === 'died')) return groups;
    return groups.filter((group) => {
      const shooter = this.#shooterOf(group);
      const interval = shooter ? fireInterval(group.at(-1), shooter) : 0;
      if (!shooter || interval === 0) return true;
      const next = this.#nextShots.get(shooter) ?? 0;
      const due = next < time + Math.min(interval, MAX_SHOT_DELAY) ? Math.max(next, time) : time;
      this.#nextShots.set(shooter, due + interval);
      if (due > time) this.#eventQueue.push({ time: due, list: [group] });
      return due === time;
    });
  }

  #shooterOf(group: EventGroup): Character | undefined {
    const shot = group.at(-1);
    const shooter = shot?.e === 'shot' || shot?.e === 'vshot' ? this.#host.entity(shot.c) : undefined;
    return shooter instanceof Character ? shooter : undefined;
  }

  #replay(groups: readonly EventGroup[]): void {
    const host = this.#host;
    const guarded = <Result>(run: () => Result, fallback: Result): Result =>
      host.world.guard.run("A server's event", run, fallback);
    for (const group of groups) {
      const events = guarded(() => fromMuzzle(group, this.#shooterOf(group), host.world.player), group);
      for (const event of events) guarded(() => replayEvent(host, event), undefined);
    }
  }
}
