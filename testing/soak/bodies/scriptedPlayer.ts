import type { PlayerView } from '#client/camera/playerView.ts';
import { RADIANS_PER_PIXEL } from '#client/controls/readOnFoot.ts';
import type { Controller } from '#game/world/step/controller.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { releaseInput } from '#simulation/playerInput/characterActions.ts';
import type { Segment } from './script.ts';

/** Presses the keys of a script, in the order in which the local player's controller does. */
export class ScriptedPlayer implements Controller {
  readonly c: Character;
  segment: Segment | undefined;
  readonly #view: PlayerView;

  constructor(character: Character, view: PlayerView) {
    this.c = character;
    this.#view = view;
  }

  update(dt: number): void {
    const { c, segment } = this;
    releaseInput(c.input);
    if (!c.alive || !segment) return;
    const [dx, dy] = segment.mouse;
    this.#view.look(c, dx * dt, dy * dt, RADIANS_PER_PIXEL);
    Object.assign(c.input, segment.keys);
    if (segment.jumps) c.jump();
  }
}
