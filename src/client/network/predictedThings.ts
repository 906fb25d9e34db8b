// Moving things are drawn in the past, but the server moves the player among them as they are.
import { CHARACTER } from '#content/stock/character.ts';
import { sameData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { forgetLooseThings } from '#game/world/queries/looseGround.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import type { ObjectSnapshot } from '#simulation/objects/state/objectRecord.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Actor } from '#simulation/world.ts';
import { MAX_DELAY } from './playbackClock.ts';
import { around, type ReplicaRecord, type ReplicaRecords, type Sample } from './replicaRecords.ts';
import type { CharacterFields } from './replicas/characterFields.ts';
import { blendPose, poseOf } from './replicas/interpolation.ts';
import { block, type ObjectReplica } from './replicas/objectReplicas.ts';
import type { PropHandle } from './replicas/propMeshes.ts';

/**
 * How far from the player the middle of a thing matters, in metres, beside half the size of what is fixed. Nobody runs
 * farther between two snapshots.
 */
const REACH: Readonly<Record<string, number>> = { prop: 4, object: 4, vehicle: 12 };
const ONE = new V(1, 1, 1);
const spot = new V();
const drawn = new V();

interface Pose {
  readonly position: V;
  /** Only valid for props: world objects are turned by angles. */
  readonly quaternion: Quaternion;
}

interface PredictedThing {
  readonly samples: readonly Sample[];
  place(pose: Pose): void;
  /** Puts it back where it is drawn. */
  restore(): void;
}

const pose: Pose = { position: new V(), quaternion: new Quaternion() };

/** The things that move near the player, where they are when the server applies the inputs that are on their way. */
export class PredictedThings {
  readonly #world: World;
  readonly #records: Pick<ReplicaRecords, 'byId'>;
  #near: readonly ReplicaRecord[] = [];
  #placed: readonly PredictedThing[] = [];
  /** Server seconds. */
  #newest = 0;
  #time = 0;

  constructor(world: World, records: Pick<ReplicaRecords, 'byId'>) {
    this.#world = world;
    this.#records = records;
  }

  /** Starts again from the newest snapshot, which is of the server time `time`. */
  restart({ pos, inVehicle }: Actor, time: number): void {
    this.#newest = time;
    this.#time = time;
    this.#near = [...this.#records.byId.values()].filter((record) => {
      const newest = record.samples.at(-1);
      const reach = REACH[record.type];
      if (inVehicle || !newest || !reach) return false;
      // What has been at rest for longer is drawn there, too.
      if (newest.time <= time - 2 * MAX_DELAY && record.endsAt === undefined) return false;
      const { indexed, entity } = (record.replica ?? {}) as Partial<ObjectReplica>;
      const [west = 0, , east = 0] = indexed?.bounds ?? [];
      const isNear = (position: readonly number[] = []): boolean =>
        pos.distanceTo(spot.fromArray(position)) < reach + (east - west) / 2;
      // What was put elsewhere is still drawn where it was.
      return isNear(poseOf(newest.fields)?.position) || isNear(entity?.objectState?.position);
    });
  }

  /** Runs a callback while the things are where they will be, instead of where they are drawn. */
  during(callback: () => void): void {
    this.#placed = this.#near.flatMap((record) => this.#predicted(record) ?? []);
    this.move(0);
    try {
      callback();
    } finally {
      for (const thing of this.#placed) thing.restore();
      this.#notify();
    }
  }

  /** Puts a player who stands on a moving floor where it is drawn: on a fast lift, far below the server's. */
  onDrawnFloor(player: CharacterFields): CharacterFields {
    const { transform, pose } = player;
    if (!transform || pose?.state !== 'ground') return player;
    const { x, y, z } = spot.fromArray(transform.position);
    for (const { replica, type, fields } of this.#near) {
      if (type !== 'object' || !replica) continue;
      const { indexed, entity } = replica as ObjectReplica;
      const lead = spot.fromArray(poseOf(fields)?.position ?? []);
      const { x: east, y: rise, z: south } = lead.sub(drawn.fromArray(entity.objectState.position));
      const carries = indexed?.platforms.some(
        ({ rect, top }) =>
          Math.abs(top + rise - y) < CHARACTER.stepUp &&
          rect.contains(x, z) &&
          // What was above the player may have been put on the ground elsewhere.
          rect.contains(x - east, z - south),
      );
      if (carries) return { ...player, transform: { ...transform, position: [x, y - rise, z] } };
    }
    return player;
  }

  /** Moves the things for the time of a step, before the body takes it. Call it in `during`. */
  move(seconds: number): void {
    this.#time += seconds;
    for (const { samples, place } of this.#placed) {
      const { a, b, t } = around(samples, this.#time, this.#newest);
      blendPose(pose, poseOf(a), b && poseOf(b), t);
      place(pose);
    }
    this.#notify();
  }

  #notify(): void {
    if (this.#placed.length > 0) forgetLooseThings(this.#world);
  }

  #predicted(record: ReplicaRecord): PredictedThing | undefined {
    const { samples, replica, type } = record;
    if (!replica) return undefined;
    if (type === 'prop') {
      const { matrix } = replica.entity as PropHandle;
      const drawn = matrix.clone();
      return {
        samples,
        place: ({ position, quaternion }) => matrix.compose(position, quaternion, ONE),
        restore: () => matrix.copy(drawn),
      };
    }
    if (type === 'vehicle') {
      const vehicle = replica.entity as Vehicle;
      const { group, pos } = vehicle;
      const place = ({ position, quaternion }: Pose): void => {
        pos.copy(position);
        group.position.copy(position);
        group.quaternion.copy(quaternion);
        vehicle.heading = group.rotation.y;
      };
      const drawn = { position: pos.clone(), quaternion: group.quaternion.clone() };
      return { samples, place, restore: () => place(drawn) };
    }
    return this.#predictedObject(record, replica as ObjectReplica);
  }

  #predictedObject(
    { samples, fields, endsAt }: ReplicaRecord,
    replica: ObjectReplica,
  ): PredictedThing | undefined {
    const { indexed, entity } = replica;
    const { objectState: state } = entity;
    if (this.#world.objects.replicas.get(state.id) !== state) return undefined;
    const put = (shown?: ObjectSnapshot): void => block(this.#world, replica, shown);
    const restore = (): void => put(state);
    // It is drawn for a moment longer, but is no longer in the way on the server.
    if (endsAt !== undefined) return { samples, place: () => put(), restore };
    // A moving floor carries people wherever it is drawn, but they would be pushed out of anything thicker.
    if (indexed && indexed.platforms.length > 0) return undefined;
    // Taking it out of the map and back would change the order in which obstacles push people.
    if (indexed && sameData(poseOf(fields)?.position, state.position)) return undefined;
    // What rested until now may have been put elsewhere at once, and so doesn't go on.
    const hasJumped = indexed && samples.at(-2)?.fields === samples.at(-3)?.fields;
    return {
      samples: hasJumped ? samples.slice(-1) : samples,
      place: ({ position }) => put({ ...state, position: position.toArray() }),
      restore,
    };
  }
}
