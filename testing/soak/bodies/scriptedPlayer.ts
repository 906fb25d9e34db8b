/*
 * Turns the current segment into one step of a character's input at each `update`. `begin` must
 * come first: until then, and once the character is dead, an update only releases the input.
 */
import { RADIANS_PER_PIXEL } from '#client/controls/readOnFoot.ts';
import type { Controller } from '#game/world/step/controller.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { act, releaseInput } from '#simulation/playerInput/characterActions.ts';
import type { SearchedWorld } from './arena.ts';
import type { Segment } from './script.ts';

/** Presses the keys of a script, in the order in which the local player's controller does. */
export class ScriptedPlayer implements Controller {
  readonly c: Character;
  #segment: Segment | undefined;
  #interacts = false;
  readonly #world: SearchedWorld;

  constructor(character: Character, world: SearchedWorld) {
    this.c = character;
    this.#world = world;
  }

  begin(segment: Segment): void {
    this.#segment = segment;
    this.#interacts = segment.interacts === true;
    if (segment.dies) this.c.die();
  }

  update(dt: number): void {
    const c = this.c;
    const world = this.#world;
    const segment = this.#segment;
    // Comes before the early return, so that a dead character's input is released too.
    releaseInput(c.input);
    if (!c.alive || !segment) return;
    const [dx, dy] = segment.mouse;
    // The segment's mouse speed is per second: 600 pixels at 60 Hz turn the view by 10 in a step.
    world.view.look(c, dx * dt, dy * dt, RADIANS_PER_PIXEL);
    Object.assign(c.input, segment.keys);
    if (this.#interacts) act(c, world, 'interact');
    this.#interacts = false;
    if (segment.jumps && !c.inVehicle) c.jump();
  }
}
