// The steps that client-side prediction takes ahead of the server.
import { INPUT_SECONDS } from '#session/protocol/protocol.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { moveCharacter } from '#simulation/characterEntity/characterStep.ts';
import { isOnFoot } from '#simulation/characters/movement/movementHost.ts';
import type { CompleteInput } from '#simulation/controls/characterInput.ts';
import type { Intent } from '#simulation/playerInput/intent.ts';

/** An input that the server hasn't acknowledged. */
export interface PendingInput {
  readonly seq: number;
  readonly input: CompleteInput;
  readonly yaw: number;
  readonly pitch: number;
  readonly jump: boolean;
}

/** The input that the server will give the character. */
export const inputOf = ({
  moveX = 0,
  moveY = 0,
  lean = 0,
  sprint = false,
  aim,
  crouch = false,
  prone = false,
  useTool = false,
  fire = false,
  fire2 = false,
  up = false,
  down = false,
  toolWheel = 0,
  toolRotate: [dx, dy] = [0, 0],
  controlActions,
}: Intent): CompleteInput => ({
  moveX,
  moveY,
  lean,
  sprint,
  aim: aim === true,
  crouch,
  prone,
  useTool,
  fire,
  fire2,
  up,
  down,
  toolWheel: Math.sign(toolWheel),
  toolRotate: dx || dy ? [dx, dy] : undefined,
  controlActions: { ...controlActions },
});

/** Returns whether the shadow is still on foot, or has got into the water, where the server's character soon follows. */
export function simulate(shadow: Character, { input, yaw, pitch, jump }: PendingInput): boolean {
  Object.assign(shadow.input, input);
  // Only the server drowns anybody.
  if (shadow.state === 'swim') shadow.stamina = Math.max(shadow.stamina, 1);
  shadow.yaw = yaw;
  shadow.pitch = pitch;
  if (jump) shadow.jump();
  moveCharacter(shadow, INPUT_SECONDS);
  return isOnFoot(shadow.state) || shadow.state === 'swim';
}
