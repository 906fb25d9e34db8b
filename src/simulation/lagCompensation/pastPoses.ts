// The pose of one target at an earlier time, as far as hits depend on it.
import { lerp, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { followBody, type HitPose, hitTest } from '../characters/pose/hitBox.ts';
import { fromHullSpace, type HullPlacement, toHullSpace } from '../vehicles/base/hullModel.ts';

/** A vehicle or a boat. */
export interface Hull {
  readonly group: HullPlacement;
}

export interface PastPose {
  readonly position: V;
  /** Takes over the target's present pose. */
  record(): void;
  /** Takes the pose that a client draws between two snapshots. */
  blend(from: this, to: this, share: number): void;
}

/**
 * Has the shape that the hit test reads, so a past pose can stand in for the live character.
 */
export class PastBody implements PastPose, HitPose {
  readonly hitBase = new V();
  /**
   * Minus infinity marks a body without a usable pose; `blend` doesn't interpolate toward or away
   * from it.
   */
  hitTop = Number.NEGATIVE_INFINITY;
  hitSlope = 0;
  state: HitPose['state'] = 'ground';
  moving = false;
  lean = 0;
  prone = 0;
  stanceDrop = 0;
  readonly #character: CharacterState;
  #yaw = 0;

  constructor(character: CharacterState) {
    this.#character = character;
  }

  /**
   * The vector itself, not a copy.
   */
  get position(): V {
    return this.hitBase;
  }

  worldYaw(): number {
    return this.#yaw;
  }

  /**
   * Copies into the existing vector, since the character goes on changing its own.
   */
  record(): void {
    const character = this.#character;
    this.hitBase.copy(character.hitBase);
    this.hitTop = character.hitTop;
    this.hitSlope = character.hitSlope;
    this.state = character.state;
    this.moving = character.moving;
    this.lean = character.lean;
    this.prone = character.prone;
    this.stanceDrop = character.stanceDrop;
    this.#yaw = character.worldYaw();
  }

  blend(from: PastBody, to: PastBody, share: number): void {
    // Changes of state show at the later snapshot. Before one into or out of a vehicle, nothing moves.
    const next = Math.min(from.hitTop, to.hitTop) > -Infinity ? to : from;
    this.hitBase.lerpVectors(from.hitBase, next.hitBase, share);
    // Interpolating between two infinite values would give NaN, so the earlier top is taken as it
    // is.
    this.hitTop = next === from ? from.hitTop : lerp(from.hitTop, next.hitTop, share);
    this.hitSlope = lerp(from.hitSlope, next.hitSlope, share);
    this.state = from.state;
    this.moving = from.moving;
    this.lean = lerp(from.lean, next.lean, share);
    this.prone = lerp(from.prone, next.prone, share);
    this.stanceDrop = lerp(from.stanceDrop, next.stanceDrop, share);
    // Turns the short way round: halfway from 3.1 to -3.1 is about 3.14, not 0.
    this.#yaw = from.#yaw + wrapAngle(next.#yaw - from.#yaw) * share;
  }

  hitTest(point: V): boolean {
    return hitTest(this.#character, point, this);
  }

  toPresent(point: V, out: V): V {
    return followBody(this.#character, this, point, out);
  }
}

export class PastHull implements PastPose, HullPlacement {
  readonly position = new V();
  readonly quaternion = new Quaternion();
  /**
   * A live reference, so the conversions below use the placement at the time of the call.
   */
  readonly #present: HullPlacement;

  constructor(target: Hull | HullPlacement) {
    // Vehicles and boats carry their placement in `group`; a bare placement is used directly.
    this.#present = 'group' in target ? target.group : target;
  }

  record(): void {
    const { position, quaternion } = this.#present;
    this.position.copy(position);
    this.quaternion.copy(quaternion);
  }

  blend(from: PastHull, to: PastHull, share: number): void {
    this.position.lerpVectors(from.position, to.position, share);
    // Spherical interpolation keeps the rotation valid and its speed even.
    this.quaternion.slerpQuaternions(from.quaternion, to.quaternion, share);
  }

  /**
   * Goes through hull space, where a point on the hull keeps its coordinates while the hull moves.
   * If an unrotated hull was at x 10 and is now at x 14, a point at x 11 becomes 15. `out` also
   * holds the intermediate result.
   */
  toPresent(point: V, out: V): V {
    return fromHullSpace(this.#present, toHullSpace(this, point, out), out);
  }

  /**
   * The reverse of toPresent: in the same example, 15 becomes 11.
   */
  toPast(point: V, out: V): V {
    return fromHullSpace(this, toHullSpace(this.#present, point, out), out);
  }
}
