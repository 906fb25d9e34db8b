import { clamp, lerp, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import { eyeWorld } from '#simulation/characters/eyes.ts';
import type { Person } from '#simulation/characters/person.ts';

/** Seconds: who looks away for longer starts at rest. */
const LONGEST = 0.1;
/** A second: how fast hands catch up. */
const RATE = 11;
/** Metres for each radian a second of turning, and for each metre a second of falling; and at most. */
const TURNING = { share: 0.005, most: 0.02 };
const FALLING = { share: 0.006, most: 0.022 };
/** Radians for each metre that hands lag behind. */
const TILT = 1.4;
/** Metres that a new item comes up from. */
const BELOW = 0.16;
/** Metres that hands move with every stride: to either side, and up and down by their own pose. */
const STRIDE = 0.006;
const BOB = 0.012;

const eye = new V();

/**
 * Lets hands lag a little behind turns, jumps and new items. It moves the picture alone, by centimetres, and what is aimed
 * hardly at all: sights stay where shots go.
 */
export class HandWeight {
  #last = Number.NEGATIVE_INFINITY;
  #yaw = 0;
  #pitch = 0;
  #height = 0;
  #stride = 0;
  #below = 0;
  #bob = 0;
  #walked = false;
  #settling = 0;
  readonly #lag = new V();
  readonly #wanted = new V();

  takeUp(): void {
    this.#below = BELOW;
  }

  move(hands: Object3D, person: Person, t: number): void {
    const { yaw, pitch, aimT, walkPhase, moving, state } = person;
    const { y } = eyeWorld(person, eye);
    const dt = t - this.#last;
    const walks = moving && state === 'ground';
    const bob = walks ? Math.sin(walkPhase) * BOB : 0;
    if (dt > 0 && dt <= LONGEST) {
      const pull = (change: number, { share, most }: typeof TURNING): number =>
        clamp((change / dt) * share, -most, most);
      this.#wanted.set(
        pull(wrapAngle(yaw - this.#yaw), TURNING),
        -pull(pitch - this.#pitch, TURNING) - pull(y - this.#height, FALLING),
        0,
      );
      const share = 1 - Math.exp(-RATE * dt);
      this.#lag.lerp(this.#wanted, share);
      this.#below = lerp(this.#below, 0, share);
      this.#stride = lerp(this.#stride, walks ? STRIDE : 0, share);
      // Who stops walking doesn't drop their hands at once.
      if (walks !== this.#walked) this.#settling += this.#bob - bob;
      this.#settling = lerp(this.#settling, 0, share);
    } else if (dt !== 0) {
      this.#lag.set(0, 0, 0);
      this.#stride = 0;
      this.#below = 0;
      this.#settling = 0;
    }
    this.#walked = walks;
    this.#bob = bob;
    this.#last = t;
    this.#yaw = yaw;
    this.#pitch = pitch;
    this.#height = y;

    const free = 1 - 0.9 * aimT;
    const { x, y: up } = this.#lag;
    hands.position.set(
      (x + Math.sin(walkPhase / 2) * this.#stride) * free,
      (up + this.#settling) * free - this.#below,
      0,
    );
    hands.rotation.set(up * TILT * free, -x * TILT * free, x * TILT * free);
  }
}
