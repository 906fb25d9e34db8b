import { input } from '#client/input/deviceInput.ts';
import { authoringMotion } from '#game/sandbox/workflow/authoringMotion.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { releaseInput } from '#simulation/playerInput/characterActions.ts';

export const isShiftHeld = (): boolean => input.isDown('ShiftLeft', 'ShiftRight');

/** Walks the editing character. The mouse buttons and all other keys belong to the workshop. */
export class AuthoringController {
  readonly c: Character;

  constructor(character: Character) {
    this.c = character;
  }

  update(): void {
    const { c } = this;
    const { looking, forward, side } = authoringMotion(input, 'walk');
    releaseInput(c.input);
    Object.assign(c.input, { moveX: side, moveY: forward, sprint: looking && isShiftHeld() });
    if (looking && input.wasPressed('Space')) c.jump();
  }
}
