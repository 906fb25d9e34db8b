// Oars in the hands of whoever is at the helm. Those of the stock rowboat are laid along its sides when nobody is there.
import { approach, clamp, lerp, smoothstep } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Matrix4, Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { partOars } from './partOars.ts';

/** Metres. An oar's blade is at its +Z end. */
export const OAR_LENGTH = 3.2;
/** Where an oar lies on the gunwale, and its length from there to the end of its handle, in metres. */
const ROWLOCK = { x: 1.2, y: 1.04, z: -1.85, inboard: 0.78 };
/** From an oar's middle to the hand. */
const GRIP = 0.08 - OAR_LENGTH / 2;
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

export interface Oars {
  /** The nodes that the hands hold. Their +Z axes point to the blades, and +X up. The left hand's is on the +X side. */
  readonly handles: Readonly<Record<'left' | 'right', Object3D>>;
  /** How far the hands are pushed towards the bow, −1 to 1. */
  readonly reach: number;
  update(boat: RowedBoat, dt: number): void;
}

/** Null for a boat without oars. */
const byBoat = new WeakMap<Object3D, Oars | null>();
const axes = { x: new V(), y: new V(), z: new V() };
const basis = new Matrix4();
const position = new V();
const rotation = new Quaternion();

/** The oars of a boat whose model has some that can be held. */
export function oarsOf(boat: { readonly group: Object3D } | undefined): Oars | undefined {
  if (!boat) return undefined;
  let oars = byBoat.get(boat.group);
  if (oars === undefined) {
    oars = partOars(boat.group) ?? null;
    byBoat.set(boat.group, oars);
  }
  return oars ?? undefined;
}

/** Whether a character at the helm moves the boat by hand. */
export const isRowing = ({ driving, moving, boat }: CharacterState): boolean =>
  driving && moving && (boat?.type.physics?.propulsionMode === 'row' || oarsOf(boat) !== undefined);

/** Lets a boat be rowed with two of its meshes, which lie in their places. The left one is on the +X side. */
export const rigOars = (boat: Object3D, left: Object3D, right: Object3D): void =>
  void byBoat.set(boat, new RowboatOars(left, right));

function handleOf(oar: Object3D): Object3D {
  const handle = new Object3D();
  handle.position.z = GRIP;
  oar.add(handle);
  return handle;
}

class RowboatOars implements Oars {
  readonly handles: Oars['handles'];
  readonly #laid: readonly { readonly mesh: Object3D; readonly at: V; readonly turn: Quaternion }[];
  /** 0 to 1: out of their place in the boat, and rowing. */
  #held = 0;
  #effort = 0;
  #phase = 0;

  constructor(left: Object3D, right: Object3D) {
    this.handles = { left: handleOf(left), right: handleOf(right) };
    this.#laid = [left, right].map((mesh) => ({
      mesh,
      at: mesh.position.clone(),
      turn: mesh.quaternion.clone(),
    }));
  }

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
