// The actions of a player-controlled character, shared by local and remote players.
import { activeToolKind } from '#content/documents/creatorTool.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { CharacterInput } from '../controls/characterInput.ts';
import { findInteraction } from '../interaction/findInteraction.ts';
import type { InteractionHooks, InteractionWorld } from '../interaction/interactionWorld.ts';

/** A character with its one-shot actions. */
export interface ControlledCharacter extends CharacterState {
  jump(): unknown;
  reload(): unknown;
  /** Uses the held item. */
  attack(): unknown;
  equipSlot(number: number): unknown;
  cycleItem(direction: 1 | -1): unknown;
}

export interface DrivingHooks extends InteractionHooks {
  /** Whether a screen opened by the mode has captured the participant's input. */
  inputLocked(participant: object): boolean;
}

export interface DrivenWorld extends InteractionWorld {
  readonly playing: boolean;
  readonly mode?: Partial<DrivingHooks>;
}

type Act = (character: ControlledCharacter, world: DrivenWorld) => unknown;

const BODY_ACTIONS = {
  jump: (character) => character.jump(),
  attack: (character) => character.attack(),
  reload: (character) => character.reload(),
  interact: (character, world) =>
    character.inVehicle ? character.vehicle?.exit(character) : findInteraction(character, world)?.run(),
  switchSeat: (character) => character.vehicle?.switchSeat(character),
  nextItem: (character) => changeItem(character, 1),
  previousItem: (character) => changeItem(character, -1),
} as const satisfies Record<string, Act>;

/** A one-shot action, as opposed to a held button. */
export type BodyAction = keyof typeof BODY_ACTIONS;

export const isBodyAction = (value: unknown): value is BodyAction =>
  typeof value === 'string' && Object.hasOwn(BODY_ACTIONS, value);

export const act = (character: ControlledCharacter, world: DrivenWorld, action: BodyAction): unknown =>
  BODY_ACTIONS[action](character, world);

/** The gravity tool uses the item-cycling keys to move and rotate what it holds. */
export const holdsGravityTool = (character: ControlledCharacter): boolean =>
  activeToolKind(character, character) === 'gravity';

function changeItem(character: ControlledCharacter, direction: 1 | -1): void {
  if (!character.inVehicle && !holdsGravityTool(character)) character.cycleItem(direction);
}

export const isAutomatic = ({ item: { def } }: CharacterState): boolean =>
  def.kind === 'gun' && def.auto === true;

export const isInputLocked = ({ guard, mode }: DrivenWorld, { participant }: CharacterState): boolean =>
  participant !== undefined &&
  guard.run('The mode hook inputLocked', () => mode?.inputLocked?.(participant) === true, false);

/** All held controls except `prone`, released. */
export const RELEASED_INPUT = {
  moveX: 0,
  moveY: 0,
  lean: 0,
  sprint: false,
  aim: false,
  crouch: false,
  useTool: false,
  fire: false,
  fire2: false,
  up: false,
  down: false,
} as const satisfies CharacterInput;

/** Releases all input except `prone`. */
export function releaseInput(input: CharacterInput): void {
  Object.assign(input, RELEASED_INPUT);
  input.toolWheel = 0;
  input.toolRotate = undefined;
  input.controlActions = {};
}
