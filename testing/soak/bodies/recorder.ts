/*
 * Runs one character through segments of scripted input and remembers the worst fault of each
 * kind. `play` sets the held keys once, then steps the world until the segment's time is used up.
 * Each step appends a frame, and the checks measure the whole list so far, so frames must stay in
 * order and are never dropped here.
 */
import { PlayerController } from '#client/controls/playerController.ts';
import { InputState } from '#client/input/inputState.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { SearchedWorld } from './arena.ts';
import { BODY_CHECKS } from './bodyChecks.ts';
import { CAMERA_CHECKS, newCamera } from './cameraChecks.ts';
import type { Check } from './check.ts';
import { type Frame, frameOf, isAboard } from './frame.ts';
import { moveMouse, pressKeys } from './pressKeys.ts';
import { RIDE_CHECKS } from './rideChecks.ts';
import type { Segment } from './script.ts';
import { SHAKING_CHECKS } from './shaking.ts';

const CHECKS: readonly Check[] = [...BODY_CHECKS, ...SHAKING_CHECKS, ...CAMERA_CHECKS, ...RIDE_CHECKS];

export interface Finding extends Pick<Check, 'kind' | 'unit'> {
  /** How bad it is, in the unit. */
  readonly size: number;
  /** The index of the frame. */
  readonly frame: number;
  /** The feet one step earlier. */
  readonly at: readonly number[];
  readonly state: string;
}

/** Plays segments of a script, and checks each frame. */
export class Recorder {
  readonly frames: Frame[] = [];
  /**
   * Keyed by kind. The "aboard, " prefix gives a fault its own entry when the player rides.
   */
  readonly #worst = new Map<string, Finding>();
  readonly #world: SearchedWorld;
  readonly #character: Character;
  readonly #input = new InputState();
  readonly #camera = newCamera();
  /** The length of a step in seconds. */
  readonly #dt: number;

  constructor(world: SearchedWorld, character: Character, dt: number) {
    this.#world = world;
    this.#character = character;
    this.#dt = dt;
    // The controller reads the same input object that `pressKeys` and `moveMouse` write.
    world.setPlayer(character, new PlayerController(character, world, this.#input));
  }

  /** The worst of each kind. */
  get findings(): Finding[] {
    return [...this.#worst.values()];
  }

  play(segment: Segment): void {
    pressKeys(this.#input, segment);
    if (segment.dies) this.#character.die();
    // Part of a step counts as a whole one: 0.45 s at 30 Hz gives 14 steps, not 13.5.
    for (let t = 0; t < segment.seconds; t += this.#dt) this.#step(segment);
  }

  /** Notes something wrong with the latest frame. */
  report(kind: string, unit: Check['unit'], size: number): void {
    // A tie keeps the earlier finding, and a size of 0 is never noted.
    if (size <= (this.#worst.get(kind)?.size ?? 0)) return;
    // Position and state come from the frame before the latest, while `frame` is the index of the
    // latest. With fewer than two frames the character's current values stand in.
    const { pos, state } = this.frames.at(-2) ?? this.#character;
    this.#worst.set(kind, { kind, unit, size, frame: this.frames.length - 1, at: pos.toArray(), state });
  }

  #step(segment: Segment): void {
    const { frames } = this;
    const [world, character, camera, dt] = [this.#world, this.#character, this.#camera, this.#dt];
    moveMouse(this.#input, segment, dt);
    world.simulate(dt);
    this.#input.endFrame();
    const { id } = world.view.apply(character, camera, dt);
    const frame = frameOf(character, camera, id, segment, dt);
    // Pushed before the checks, as `report` takes the last frame for the faulty one.
    frames.push(frame);
    for (const { kind, unit, measure } of CHECKS) {
      const size = measure(frames, world);
      if (size > 0) this.report(isAboard(frame) ? `aboard, ${kind}` : kind, unit, size);
    }
  }
}
