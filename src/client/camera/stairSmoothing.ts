import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState, MovementState } from '#simulation/characters/characterState.ts';
import { eyeWorld } from '#simulation/characters/pose/eyes.ts';
import type { HasRays } from '#simulation/world.ts';

/** Limits of the rendered eye's offset from the real one, in metres. */
const MAX_OFFSET = 0.7;
const MIN_OFFSET = 0.0001;
const DECAY_PER_SECOND = 14;
/** Smoothing resets after a longer frame, or a larger horizontal move (metres) within one frame. */
const MAX_FRAME_SECONDS = 0.15;
const TELEPORT_DISTANCE = 2;
/** In metres: the step height of a body that specifies none, and a tolerance for slopes. */
const DEFAULT_STEP_UP = 0.65;
const SLACK = 0.05;

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);

/**
 * Smooths the camera height over steps, which the feet climb instantly. Purely visual: shots and other queries use the
 * real eye position.
 */
export class StairSmoothing {
  actor: CharacterState | undefined;
  /** Added to the eye height, in metres. */
  offset = 0;
  readonly last = new V();
  state: MovementState | undefined;
  placement: number | undefined;

  reset(): void {
    this.actor = undefined;
    this.offset = 0;
  }

  update(person: CharacterState, dt: number): void {
    const { pos, state, viewPlacement } = person;
    this.offset = this.#hasWalked(person, dt)
      ? clamp(
          (this.offset - (pos.y - this.last.y)) * Math.exp(-DECAY_PER_SECOND * dt),
          -MAX_OFFSET,
          MAX_OFFSET,
        )
      : 0;
    if (Math.abs(this.offset) < MIN_OFFSET) this.offset = 0;
    this.actor = person;
    this.state = state;
    this.placement = viewPlacement;
    this.last.copy(pos);
  }

  #hasWalked(person: CharacterState, dt: number): boolean {
    const { pos, state, viewPlacement, body } = person;
    const { last } = this;
    return (
      this.actor === person &&
      this.state === 'ground' &&
      state === 'ground' &&
      this.placement === viewPlacement &&
      dt > 0 &&
      dt <= MAX_FRAME_SECONDS &&
      Math.hypot(pos.x - last.x, pos.z - last.z) < TELEPORT_DISTANCE &&
      Math.abs(pos.y - last.y) <= (body?.stepUp ?? DEFAULT_STEP_UP) + SLACK
    );
  }

  /** Writes the rendered eye position to `out` and returns it. It never passes through a floor or ceiling. */
  eye(person: CharacterState, out: V, world: HasRays): V {
    eyeWorld(person, out);
    const { offset } = this;
    if (this.actor !== person || person.state !== 'ground' || offset === 0) return out;
    const wanted = Math.abs(offset);
    const hit = world.rayStatic(out, offset > 0 ? UP : DOWN, wanted + SLACK);
    out.y += Math.sign(offset) * (hit ? Math.min(wanted, Math.max(0, hit.t - SLACK)) : wanted);
    return out;
  }
}
