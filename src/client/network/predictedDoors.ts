// Doors are drawn in the past like everything else, but the server moves the player among them as they are.
import { MAX_OPEN_ANGLE } from '#content/definitions/objects/doors.ts';
import { clamp } from '#core/math.ts';
import type { DOOR_STATE } from '#game/replication/objectStates.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import { isObstructed } from '#simulation/doors/doorObstruction.ts';
import type { DoorRecord } from '#simulation/doors/doorRecord.ts';
import { swingDoor } from '#simulation/doors/doorSwing.ts';
import type { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { Actor } from '#simulation/world.ts';
import type { ReplicaRecords } from './replicaRecords.ts';
import { saneNumber } from './replicas/interpolation.ts';

/** How far from the player a door matters, in metres. Nobody runs farther between two snapshots. */
const REACH = 4;

interface PredictedDoor {
  readonly drawn: DoorRecord;
  /** A copy that is ahead of the drawn door. */
  readonly door: DoorRecord;
  /** The fraction in the newest snapshot. */
  readonly start: number;
  /** It was blocked there in the last two snapshots, perhaps by something that isn't known here. */
  readonly isStuck: boolean;
}

/** The doors near the player, as they stand when the server applies the inputs that are on their way. */
export class PredictedDoors {
  readonly #doors: DoorSystem;
  readonly #records: Pick<ReplicaRecords, 'byId'>;
  #near: readonly PredictedDoor[] = [];

  constructor(doors: DoorSystem, records: Pick<ReplicaRecords, 'byId'>) {
    this.#doors = doors;
    this.#records = records;
  }

  /** Starts again from the newest snapshot. */
  restart({ pos, inVehicle }: Actor): void {
    const starts = new Map(this.#near.map(({ drawn, start }) => [drawn, start]));
    const near = inVehicle ? [] : this.#doors.along(pos, pos, REACH);
    this.#near = near.map((drawn) => {
      const door = { ...drawn, ...this.#latest(drawn) };
      const start = door.fraction;
      return { drawn, door, start, isStuck: door.blocked && starts.get(drawn) === start };
    });
  }

  /** Runs a callback while the doors block bodies where they will be, instead of where they are drawn. */
  during(callback: () => void): void {
    const isApart = ({ drawn, door }: PredictedDoor): boolean =>
      door.fraction !== drawn.fraction || door.swingAngle !== drawn.swingAngle;
    for (const near of this.#near) if (isApart(near)) this.#place(near.drawn, near.door);
    try {
      callback();
    } finally {
      for (const near of this.#near) if (isApart(near)) this.#place(near.drawn, near.drawn);
    }
  }

  /** Swings the doors for the time of a step, before the body takes it. Call it in `during`. */
  swing(body: Actor, seconds: number): void {
    const { map, vehicles } = this.#doors.world;
    const obstacles = { map, vehicles, characters: [body] };
    const host = {
      revision: 0,
      obstructed: (door: DoorRecord, footprint: DoorRecord['closed']) =>
        isObstructed(obstacles, door, footprint),
      pose() {},
      notify() {},
    };
    for (const { drawn, door, isStuck } of this.#near) {
      if (isStuck || door.fraction === door.target) continue;
      swingDoor(host, door, seconds);
      this.#place(drawn, door);
    }
  }

  #latest(door: DoorRecord): Partial<DoorRecord> {
    const { condition }: Partial<StateOf<typeof DOOR_STATE>> =
      this.#records.byId.get(door.netId)?.fields ?? {};
    if (!condition) return {};
    const { fraction, target, blocked, swingAngle } = condition;
    return {
      fraction: saneNumber(fraction),
      target,
      blocked,
      swingAngle: clamp(saneNumber(swingAngle), -MAX_OPEN_ANGLE, MAX_OPEN_ANGLE),
    };
  }

  #place(drawn: DoorRecord, leaf: DoorRecord): void {
    if (this.#doors.byId.get(drawn.id) === drawn) this.#doors.placeSolid(drawn, leaf);
  }
}
