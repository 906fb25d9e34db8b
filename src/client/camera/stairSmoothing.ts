import { clamp, flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState, MovementState } from '#simulation/characters/characterState.ts';
import { eyeWorld } from '#simulation/characters/pose/eyes.ts';
import { MAX_EYE_OFFSET } from '#simulation/controls/viewLimits.ts';
import type { HasRays } from '#simulation/world.ts';

/** Metres. A smaller offset snaps to zero. */
const MIN_OFFSET = 0.0001;
const DECAY_PER_SECOND = 14;
/** Smoothing resets after a longer frame, or a larger horizontal move (metres) within one frame. */
export const MAX_FRAME_SECONDS = 0.15;
export const TELEPORT_DISTANCE = 2;
/** In metres: a tolerance for slopes, and the gap kept from floors and ceilings. */
const SLACK = 0.05;

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);

const eyes = new V();

/**
 * Smooths the camera height over steps, which the feet climb instantly, and which tilt a prone body that turns beside them.
 * Purely visual: shots and other queries use the real eye position.
 */
export class StairSmoothing {
  actor: CharacterState | undefined;
  /** Added to the eye height, in metres. */
  offset = 0;
  readonly last = new V();
  /** The height of the ground under the eyes. */
  #ground = 0;
  state: MovementState | undefined;
  placement: number | undefined;

  reset(): void {
    this.actor = undefined;
    this.offset = 0;
  }

  update(character: CharacterState, dt: number): void {
    const { pos, state, viewPlacement } = character;
    const ground = eyeWorld(character, eyes).y - character.eyeHeight;
    this.offset = this.#hasWalked(character, dt)
      ? clamp(
          (this.offset - (ground - this.#ground)) * Math.exp(-DECAY_PER_SECOND * dt),
          -MAX_EYE_OFFSET,
          MAX_EYE_OFFSET,
        )
      : 0;
    if (Math.abs(this.offset) < MIN_OFFSET) this.offset = 0;
    this.actor = character;
    this.state = state;
    this.placement = viewPlacement;
    this.last.copy(pos);
    this.#ground = ground;
  }

  #hasWalked(character: CharacterState, dt: number): boolean {
    const { pos, state, viewPlacement, body } = character;
    const { last } = this;
    return (
      this.actor === character &&
      this.state === 'ground' &&
      state === 'ground' &&
      this.placement === viewPlacement &&
      dt > 0 &&
      dt <= MAX_FRAME_SECONDS &&
      flatDistance(pos, last) < TELEPORT_DISTANCE &&
      Math.abs(pos.y - last.y) <= body.stepUp + SLACK
    );
  }

  /** Writes the rendered eye position to `out` and returns it. It never passes through a floor or ceiling. */
  eye(character: CharacterState, out: V, world: HasRays): V {
    eyeWorld(character, out);
    const { offset } = this;
    if (this.actor !== character || character.state !== 'ground' || offset === 0) return out;
    const wanted = Math.abs(offset);
    const hit = world.rayStatic(out, offset > 0 ? UP : DOWN, wanted + SLACK);
    out.y += Math.sign(offset) * (hit ? Math.min(wanted, Math.max(0, hit.t - SLACK)) : wanted);
    return out;
  }
}
