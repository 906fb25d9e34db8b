import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { eyeWorld } from '#simulation/characters/eyes.ts';
import type { MovementState, Person } from '#simulation/characters/person.ts';
import type { HasRays } from '#simulation/world.ts';

/** Metres that the drawn eye can be away from the real one. */
const MOST = 0.7;
const LEAST = 0.0001;
/** A second: how fast it catches up. */
const RATE = 14;
/** What else is no walk: seconds between two frames, and metres to the side within one. */
const LONGEST_FRAME = 0.15;
const LEAP = 2;
/** Metres of a step, of a body that doesn't say it, and what is left over for slopes. */
const STEP_UP = 0.65;
const SLACK = 0.05;

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);

/**
 * Feet climb a step at once; the picture follows in time. Only the picture: shots and whoever else looks for the eyes
 * find them where they are.
 */
export class StairSmoothing {
  actor: Person | undefined;
  /** Metres, added to the height of the eyes. */
  offset = 0;
  readonly last = new V();
  state: MovementState | undefined;
  placement: number | undefined;

  reset(): void {
    this.actor = undefined;
    this.offset = 0;
  }

  update(person: Person, dt: number): void {
    const { pos, state, viewPlacement } = person;
    this.offset = this.#hasWalked(person, dt)
      ? clamp((this.offset - (pos.y - this.last.y)) * Math.exp(-RATE * dt), -MOST, MOST)
      : 0;
    if (Math.abs(this.offset) < LEAST) this.offset = 0;
    this.actor = person;
    this.state = state;
    this.placement = viewPlacement;
    this.last.copy(pos);
  }

  #hasWalked(person: Person, dt: number): boolean {
    const { pos, state, viewPlacement, body } = person;
    const { last } = this;
    return (
      this.actor === person &&
      this.state === 'ground' &&
      state === 'ground' &&
      this.placement === viewPlacement &&
      dt > 0 &&
      dt <= LONGEST_FRAME &&
      Math.hypot(pos.x - last.x, pos.z - last.z) < LEAP &&
      Math.abs(pos.y - last.y) <= (body?.stepUp ?? STEP_UP) + SLACK
    );
  }

  /** Writes where the eyes are drawn, and answers it. They never pass a floor or a ceiling. */
  eye(person: Person, out: V, world: HasRays): V {
    eyeWorld(person, out);
    const { offset } = this;
    if (this.actor !== person || person.state !== 'ground' || offset === 0) return out;
    const wanted = Math.abs(offset);
    const hit = world.rayStatic(out, offset > 0 ? UP : DOWN, wanted + SLACK);
    out.y += Math.sign(offset) * (hit ? Math.min(wanted, Math.max(0, hit.t - SLACK)) : wanted);
    return out;
  }
}
