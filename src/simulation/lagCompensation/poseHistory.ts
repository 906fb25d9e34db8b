// Where characters, vehicles, boats and moving objects were a moment ago. Recording writes into the same objects again
// and again; everything else happens only when somebody attacks.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { OWN_CRAFT_RANGE } from '#session/protocol/protocol.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { SeenTargets } from '../rays/hitscan.ts';
import type { HullPlacement } from '../vehicles/base/hullModel.ts';
import { type Hull, PastBody, PastHull, type PastPose } from './pastPoses.ts';

interface RecordedWorld {
  /** Seconds. */
  readonly time: number;
  readonly characters: readonly CharacterState[];
  readonly vehicles: readonly Hull[];
  readonly boats: readonly Hull[];
  readonly objects: { readonly moving: Iterable<{ readonly node?: HullPlacement | undefined }> };
}

/** Metres between two records. A longer way is a teleport, and nobody is hit where they were before one. */
const MAX_STEP = { body: 4, hull: 40 };

/** The last poses of one target, by the number of the record. */
class Track<Pose extends PastPose> {
  readonly #poses: readonly Pose[];
  readonly #shown: Pose;
  readonly #maxStep: number;
  /** The records since the target appeared or was teleported. */
  #first = 0;
  #last = Number.NEGATIVE_INFINITY;

  constructor(poses: readonly Pose[], shown: Pose, maxStep: number) {
    this.#poses = poses;
    this.#shown = shown;
    this.#maxStep = maxStep;
  }

  add(record: number): void {
    const pose = this.#at(record);
    pose.record();
    const isContinuous =
      this.#last === record - 1 && pose.position.distanceTo(this.#at(this.#last).position) <= this.#maxStep;
    if (!isContinuous) this.#first = record;
    this.#last = record;
  }

  /** The pose at a share of the way from one record to the next. Valid until the next call. */
  between(record: number, share: number): Pose {
    const from = clamp(record, this.#first, this.#last);
    const to = Math.min(from + 1, this.#last);
    this.#shown.blend(this.#at(from), this.#at(to), from === record ? share : 0);
    return this.#shown;
  }

  #at(record: number): Pose {
    return this.#poses[record % this.#poses.length] as Pose;
  }
}

export class PoseHistory {
  readonly #times: Float64Array;
  /** The number of the last record. */
  #last = -1;
  readonly #bodies = new WeakMap<object, Track<PastBody>>();
  readonly #hulls = new WeakMap<object, Track<PastHull>>();

  /** Remembers a number of seconds. `rate` is the number of records per second. */
  constructor(rate: number, seconds: number) {
    this.#times = new Float64Array(Math.ceil(seconds * rate) + 1);
  }

  record({ time, characters, vehicles, boats, objects }: RecordedWorld): void {
    this.#last++;
    this.#times[this.#last % this.#times.length] = time;
    for (const character of characters) this.#add(this.#bodies, PastBody, character, MAX_STEP.body);
    for (const vehicle of vehicles) this.#add(this.#hulls, PastHull, vehicle, MAX_STEP.hull);
    for (const boat of boats) this.#add(this.#hulls, PastHull, boat, MAX_STEP.hull);
    for (const { node } of objects.moving) if (node) this.#add(this.#hulls, PastHull, node, MAX_STEP.body);
  }

  /**
   * What a viewer was shown at an earlier time, who was aboard the same boat or vehicle then. The vehicle and what is beside
   * it were shown as of the later `craftTime`.
   */
  seenAt(
    time: number,
    { boat, vehicle }: Pick<CharacterState, 'boat' | 'vehicle'>,
    craftTime = time,
  ): SeenTargets {
    const moment = this.#momentAt(time);
    const craftMoment = this.#momentAt(craftTime);
    const craft = vehicle && this.#hulls.get(vehicle)?.between(...craftMoment);
    const hull = (target: Hull | HullPlacement): PastHull | undefined => {
      const track = this.#hulls.get(target);
      const beside = craft && track?.between(...craftMoment);
      const isBeside = beside && beside.position.distanceTo(craft.position) < OWN_CRAFT_RANGE;
      return isBeside ? beside : track?.between(...moment);
    };
    const deck = boat && hull(boat);
    return {
      ray(origin, direction) {
        if (!deck) return { origin, direction };
        const start = deck.toPast(origin, new V());
        const end = deck.toPast(origin.clone().add(direction), new V());
        return { origin: start, direction: end.sub(start).normalize() };
      },
      // Whoever has got into a vehicle is safe there at once.
      body: (character) =>
        character.hitTop > -Infinity ? this.#bodies.get(character)?.between(...moment) : undefined,
      hull,
    };
  }

  /** The last record at a time, and the share of the way to the next. */
  #momentAt(time: number): [record: number, share: number] {
    const oldest = Math.max(0, this.#last - this.#times.length + 1);
    let record = this.#last;
    while (record > oldest && this.#timeOf(record) > time) record--;
    const start = this.#timeOf(record);
    return [record, clamp((time - start) / (this.#timeOf(record + 1) - start), 0, 1)];
  }

  #add<Target extends object, Pose extends PastPose>(
    tracks: WeakMap<object, Track<Pose>>,
    Past: new (target: Target) => Pose,
    target: Target,
    maxStep: number,
  ): void {
    let track = tracks.get(target);
    if (!track) {
      const poses = Array.from(this.#times, () => new Past(target));
      track = new Track(poses, new Past(target), maxStep);
      tracks.set(target, track);
    }
    track.add(this.#last);
  }

  #timeOf(record: number): number {
    return record > this.#last ? Infinity : (this.#times[record % this.#times.length] ?? 0);
  }
}
