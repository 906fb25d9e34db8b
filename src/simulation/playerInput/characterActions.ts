// The actions of a player-controlled character, shared by local and remote players.
import { activeToolKind } from '#content/documents/creatorTool.ts';
import { callMode } from '../callMode.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { CharacterInput } from '../controls/characterInput.ts';
import { findInteraction } from '../interaction/findInteraction.ts';
import type { InteractionHooks, InteractionWorld } from '../interaction/interactionWorld.ts';
import { hasAction, profileFor } from './inputProfiles.ts';
import type { BodyAction, FootKeyAction, HeldControl, VehicleKeyAction } from './intent.ts';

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

/** What the press of a key does. Of keys pressed together, the earlier one acts first. */
const FOOT_KEY_ACTIONS: Readonly<Record<FootKeyAction, Act>> = {
  jump: (character) => character.jump(),
  reload: (character) => character.reload(),
  interact: (character, world) => findInteraction(character, world)?.run(),
  nextItem: (character) => changeItem(character, 1),
  previousItem: (character) => changeItem(character, -1),
};
const VEHICLE_KEY_ACTIONS: Readonly<Record<VehicleKeyAction, Act>> = {
  switchSeat: (character) => character.vehicle?.switchSeat(character),
  interact: (character) => character.vehicle?.exit(character),
};

const keyActions = ({ inVehicle }: CharacterState): Readonly<Partial<Record<BodyAction, Act>>> =>
  inVehicle ? VEHICLE_KEY_ACTIONS : FOOT_KEY_ACTIONS;

export const isBodyAction = (value: unknown): value is BodyAction =>
  typeof value === 'string' &&
  (value === 'attack' || Object.hasOwn(FOOT_KEY_ACTIONS, value) || Object.hasOwn(VEHICLE_KEY_ACTIONS, value));

export const act = (character: ControlledCharacter, world: DrivenWorld, action: BodyAction): unknown =>
  action === 'attack' ? character.attack() : keyActions(character)[action]?.(character, world);

/** Whether the character's input profile allows a one-shot action. */
export function actionAllowed(character: CharacterState, id: string): boolean {
  const profile = profileFor(character);
  if (character.inVehicle) return Object.hasOwn(VEHICLE_KEY_ACTIONS, id) && hasAction(profile, id);
  if (id === 'attack') return profile.weapons && hasAction(profile, 'fire');
  if (id === 'nextItem' || id === 'previousItem') return profile.weapons;
  return hasAction(profile, id);
}

/** The allowed actions whose keys were pressed. */
export const pressedActions = (
  character: CharacterState,
  edges: Readonly<Record<string, boolean>>,
): BodyAction[] =>
  (Object.keys(keyActions(character)) as BodyAction[]).filter(
    (id) => edges[id] === true && actionAllowed(character, id),
  );

/** The gravity tool uses the item-cycling keys to move and rotate what it holds. */
export const holdsGravityTool = (character: ControlledCharacter): boolean =>
  activeToolKind(character, character) === 'gravity';

function changeItem(character: ControlledCharacter, direction: 1 | -1): void {
  if (!holdsGravityTool(character)) character.cycleItem(direction);
}

const isAutomatic = ({ item: { def } }: CharacterState): boolean => def.kind === 'gun' && def.auto === true;

/** A click this many seconds before the held item is ready still counts. */
const EARLY_CLICK_SECONDS = 0.2;

/**
 * Uses the held item: once for each pull of the trigger, or for as long as it is held with an automatic gun. Returns
 * whether the pull came a little early, and has to be repeated in the next step.
 */
export function pullTrigger(character: ControlledCharacter, isPulled: boolean, isHeld: boolean): boolean {
  if (!isPulled && !(isHeld && isAutomatic(character))) return false;
  const isEarly = character.cooldown > 0 && character.cooldown <= EARLY_CLICK_SECONDS;
  return character.attack() === false && isPulled && isEarly;
}

export const isInputLocked = (world: DrivenWorld, { participant }: CharacterState): boolean =>
  participant !== undefined && callMode(world, 'inputLocked', participant) === true;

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
} as const satisfies Required<Pick<CharacterInput, Exclude<HeldControl, 'prone'>>>;

/** Releases all input except `prone`. */
export function releaseInput(input: CharacterInput): void {
  Object.assign(input, RELEASED_INPUT);
  input.toolWheel = 0;
  input.toolRotate = undefined;
  input.controlActions = {};
}
