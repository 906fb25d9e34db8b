// The steps that client-side prediction takes ahead of the server.
import { INPUT_SECONDS } from '#session/protocol/protocol.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { moveCharacter } from '#simulation/characterEntity/characterStep.ts';
import type { MovementState } from '#simulation/characters/characterState.ts';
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

/** On foot, or where the server's character soon follows: in the water, or on a boat. */
const PREDICTED_STATES: ReadonlySet<MovementState> = new Set(['ground', 'air', 'swim', 'deck']);

/** Returns whether the prediction can go on. */
export function simulate(shadow: Character, { input, yaw, pitch, jump }: PendingInput): boolean {
  shadow.yaw = yaw;
  shadow.pitch = pitch;
  // It has no boat to walk on.
  if (shadow.state === 'deck') return true;
  Object.assign(shadow.input, input);
  // Only the server drowns anybody.
  if (shadow.state === 'swim') shadow.stamina = Math.max(shadow.stamina, 1);
  if (jump) shadow.jump();
  moveCharacter(shadow, INPUT_SECONDS);
  return PREDICTED_STATES.has(shadow.state);
}
