// The oars of the stock rowboat: laid along its sides, or in the hands of whoever is at the helm.
import { approach, clamp, lerp, smoothstep } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';

/** Metres. An oar's blade is at its +Z end. */
export const OAR_LENGTH = 3.2;
/** Where an oar lies on the gunwale, and its length from there to the end of its handle, in metres. */
const ROWLOCK = { x: 1.2, y: 1.04, z: -1.85, inboard: 0.78 };
/** Where a hand holds it, in its own space. */
export const GRIP: Vector3Tuple = [0, 0, 0.08 - OAR_LENGTH / 2];
/** Seconds from the sides of the boat into the hands, and from rest to full strokes. */
const REACH_SECONDS = 0.5;
const START_SECONDS = 0.4;
const STROKE_SECONDS = 1.4;
/** Radians: the swing to either side, and the slope with the blade above and in the water. */
const SWING = 0.3;
const SLOPE = { raised: 0.2, dipped: 0.31 };
/** m/s astern from which the strokes are reversed. */
const ASTERN = -0.1;

export interface RowedBoat {
  readonly group: Object3D;
  /** m/s; negative astern. */
  readonly speed: number;
  readonly driver?: Pick<CharacterState, 'moving'> | undefined;
}

const byBoat = new WeakMap<Object3D, Oars>();
const axes = { x: new V(), y: new V(), z: new V() };
const basis = new Matrix4();
const position = new V();
const rotation = new Quaternion();

/** The oars of a boat whose model has some that can be rowed. */
export const oarsOf = (boat: { readonly group: Object3D } | undefined): Oars | undefined =>
  boat && byBoat.get(boat.group);

/** Lets a boat be rowed with two of its meshes, which lie in their places. The left one is on the +X side. */
export const rigOars = (boat: Object3D, left: Object3D, right: Object3D): void =>
  void byBoat.set(boat, new Oars(left, right));

export class Oars {
  /** Their positions are in the boat's space. */
  readonly left: Object3D;
  readonly right: Object3D;
  readonly #laid: readonly { readonly mesh: Object3D; readonly at: V; readonly turn: Quaternion }[];
  /** 0 to 1: out of their place in the boat, and rowing. */
  #held = 0;
  #effort = 0;
  #phase = 0;

  constructor(left: Object3D, right: Object3D) {
    this.left = left;
    this.right = right;
    this.#laid = [left, right].map((mesh) => ({
      mesh,
      at: mesh.position.clone(),
      turn: mesh.quaternion.clone(),
    }));
  }

  /** How far the hands are pushed towards the bow, −1 to 1. */
  get reach(): number {
    return Math.sin(this.#phase) * this.#effort;
  }

  update({ driver, speed }: RowedBoat, dt: number): void {
    this.#held = approach(this.#held, driver ? 1 : 0, dt / REACH_SECONDS);
    this.#effort = approach(this.#effort, driver?.moving ? 1 : 0, dt / START_SECONDS);
    this.#phase += ((speed < ASTERN ? -1 : 1) * 2 * Math.PI * dt) / STROKE_SECONDS;
    for (const { mesh, at, turn } of this.#laid) {
      this.#row(Math.sign(at.x));
      const held = smoothstep(0, 1, this.#held);
      mesh.position.lerpVectors(at, position, held);
      mesh.quaternion.slerpQuaternions(turn, rotation, held);
    }
  }

  /** Writes where a hand holds its oar, in world space. */
  grip(side: 'left' | 'right', out: V): V {
    return this[side].localToWorld(out.set(...GRIP));
  }

  /** Writes the pose of an oar in the water or above it. The rower faces the bow, and pushes. */
  #row(side: number): void {
    const { x, y, z } = axes;
    const dip = clamp(0.5 + 1.5 * Math.cos(this.#phase), 0, 1) * this.#effort;
    const slope = lerp(SLOPE.raised, SLOPE.dipped, dip);
    const swing = SWING * this.reach;
    z.set(side * Math.cos(slope) * Math.cos(swing), -Math.sin(slope), -Math.cos(slope) * Math.sin(swing));
    // The blade stands upright.
    x.set(0, 1, 0).addScaledVector(z, -z.y).normalize();
    rotation.setFromRotationMatrix(basis.makeBasis(x, y.crossVectors(z, x), z));
    position.set(side * ROWLOCK.x, ROWLOCK.y, ROWLOCK.z);
    position.addScaledVector(z, OAR_LENGTH / 2 - ROWLOCK.inboard);
  }
}
