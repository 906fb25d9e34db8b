import { GameMode } from '#game/modes/gameMode.ts';
import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

/** The id of the authoring mode in the mode catalogue. It is never offered for a playtest. */
export const AUTHORING_MODE = 'studioAuthoring';
/** The item id of the tool gun. */
export const TOOL_GUN = 'creatorTool';

/** Without the usual delay, during which the hand would be empty after every tool change and rebuild. */
export function equipToolGun({ game }: GameMode, character: Character): void {
  game.equipment.tool(character, TOOL_GUN);
  character.cooldown = 0;
}

/** The mode of a world that is being edited: one invulnerable, tireless character with the tool gun. */
export class AuthoringMode extends GameMode {
  static override readonly id = AUTHORING_MODE;
  static override readonly label = 'Authoring';
  static override readonly views = ['first'];
  static override readonly stamina = false;
  static override readonly allowItems = [TOOL_GUN];

  override join(participant: Participant): void {
    super.join(participant);
    if (participant.character) equipToolGun(this, participant.character);
  }

  override canDamage(): boolean {
    return false;
  }
}
