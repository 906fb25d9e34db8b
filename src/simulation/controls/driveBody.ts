// What whoever drives a body does with it, a player at this machine or at another one.
import { activeToolKind } from '#content/documents/creatorTool.ts';
import type { CharacterInput } from '../characters/characterInput.ts';
import type { Person } from '../characters/person.ts';
import { findInteraction } from '../interaction/findInteraction.ts';
import type { InteractionHooks, InteractionWorld } from '../interaction/interactionWorld.ts';

/** A body, and what it does at once. What it can't do yet is missing. */
export interface DrivenPerson extends Person {
  /** The mode that its creator tool is in. */
  readonly creatorMode?: string;
  jump(): unknown;
  reload?(): unknown;
  /** Uses the item in hand. */
  attack?(): unknown;
  equipSlot(number: number): unknown;
  cycleItem(direction: 1 | -1): unknown;
}

export interface DrivingHooks extends InteractionHooks {
  /** A screen that the mode opened for the participant holds the controls. */
  inputLocked(participant: object): boolean;
}

export interface DrivenWorld extends InteractionWorld {
  readonly playing: boolean;
  readonly mode?: Partial<DrivingHooks>;
}

type Act = (person: DrivenPerson, world: DrivenWorld) => unknown;

const BODY_ACTIONS = {
  jump: (person) => person.jump(),
  attack: (person) => person.attack?.(),
  reload: (person) => person.reload?.(),
  interact: (person, world) =>
    person.inVehicle ? person.vehicle?.exit?.(person) : findInteraction(person, world)?.run(),
  switchSeat: (person) => person.vehicle?.switchSeat?.(person),
  nextItem: (person) => changeItem(person, 1),
  previousItem: (person) => changeItem(person, -1),
} as const satisfies Record<string, Act>;

/** What is done once, and not held. */
export type BodyAction = keyof typeof BODY_ACTIONS;

export const isBodyAction = (value: unknown): value is BodyAction =>
  typeof value === 'string' && Object.hasOwn(BODY_ACTIONS, value);

export const act = (person: DrivenPerson, world: DrivenWorld, action: BodyAction): unknown =>
  BODY_ACTIONS[action](person, world);

/** Holds things in the air, and turns and moves them by the keys that change items. */
export const holdsGravityTool = (person: DrivenPerson): boolean =>
  activeToolKind(person, person) === 'gravity';

function changeItem(person: DrivenPerson, direction: 1 | -1): void {
  if (!person.inVehicle && !holdsGravityTool(person)) person.cycleItem(direction);
}

export const isAutomatic = ({ item: { def } }: Person): boolean => def.kind === 'gun' && def.auto === true;

export const isInputLocked = ({ guard, mode }: DrivenWorld, { participant }: Person): boolean =>
  participant !== undefined &&
  guard.run('The mode hook inputLocked', () => mode?.inputLocked?.(participant) === true, false);

const AT_REST = {
  ...{ moveX: 0, moveY: 0, lean: 0, toolWheel: 0, toolRotate: undefined },
  ...{ sprint: false, aim: false, crouch: false, useTool: false },
  ...{ fire: false, fire2: false, up: false, down: false },
} as const satisfies CharacterInput;

/** Lets go of everything; who lies goes on lying. */
export function restInput(input: CharacterInput): void {
  Object.assign(input, AT_REST);
  input.controlActions = {};
}
