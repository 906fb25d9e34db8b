import { clamp, lerp, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { eyeWorld } from '#simulation/characters/pose/eyes.ts';

/** After a longer gap between frames the sway resets. */
const MAX_FRAME_SECONDS = 0.1;
const DECAY_PER_SECOND = 11;
/** Lag in metres per rad/s of turning and per m/s of falling, with its limit. */
const TURNING = { factor: 0.005, max: 0.02 };
const FALLING = { factor: 0.006, max: 0.022 };
const TILT_RADIANS_PER_METRE = 1.4;
/** How far below its rest position a newly equipped item starts, in metres. */
const EQUIP_DROP = 0.16;
/** In metres: the sideways sway per stride, and the vertical bob that the item's own pose applies. */
const STRIDE = 0.006;
const BOB = 0.012;

const eye = new V();

/**
 * Weapon sway: the hands lag behind turns, jumps and item changes. It is purely visual, a few centimetres, and almost
 * off while aiming, so that the sights stay on target.
 */
export class WeaponSway {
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

  onEquip(): void {
    this.#below = EQUIP_DROP;
  }

  move(hands: Object3D, character: CharacterState, t: number): void {
    const { yaw, pitch, aimT, walkPhase, moving, state } = character;
    const { y } = eyeWorld(character, eye);
    const dt = t - this.#last;
    const walks = moving && state === 'ground';
    const bob = walks ? Math.sin(walkPhase) * BOB : 0;
    if (dt > 0 && dt <= MAX_FRAME_SECONDS) {
      const pull = (change: number, { factor, max }: typeof TURNING): number =>
        clamp((change / dt) * factor, -max, max);
      this.#wanted.set(
        pull(wrapAngle(yaw - this.#yaw), TURNING),
        -pull(pitch - this.#pitch, TURNING) - pull(y - this.#height, FALLING),
        0,
      );
      const factor = 1 - Math.exp(-DECAY_PER_SECOND * dt);
      this.#lag.lerp(this.#wanted, factor);
      this.#below = lerp(this.#below, 0, factor);
      this.#stride = lerp(this.#stride, walks ? STRIDE : 0, factor);
      // Ease out the bob when walking starts or stops.
      if (walks !== this.#walked) this.#settling += this.#bob - bob;
      this.#settling = lerp(this.#settling, 0, factor);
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
    hands.rotation.set(
      up * TILT_RADIANS_PER_METRE * free,
      -x * TILT_RADIANS_PER_METRE * free,
      x * TILT_RADIANS_PER_METRE * free,
    );
  }
}
