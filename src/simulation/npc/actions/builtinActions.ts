/*
 * Maps each built-in action type to the resources it holds, an optional check of its arguments and
 * a tick that forwards to one method of the action context. That method throws unless the action
 * holds what it needs, so an entry's resources must cover the needs of the method it calls.
 * Targets are judged apart from the arguments, by `targetObjection`.
 */
import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import { INITIAL_RESOURCES } from '../tasks/actionRegistry.ts';
import type { NpcTarget, TargetScope } from '../tasks/targetScope.ts';
import type { NpcActionDefinition } from '../tasks/task.ts';
import {
  AIM,
  EQUIPMENT,
  FIGHTING,
  LEGACY,
  MOVEMENT,
  type NpcActionContext,
  STEERING,
} from './actionContext.ts';
import type { MoveOptions } from './movementActions.ts';

const MAX_DISTANCE_METRES = 1000;
const FOLLOW_DISTANCE_METRES = 3;

const isDistance = (value: unknown): boolean =>
  value === undefined || isWithin(value, 0, MAX_DISTANCE_METRES);

/**
 * Keys it doesn't know pass, which `areToolOptions` relies on for `completeAt`. Missing arguments
 * fail, as they are no record; an empty record passes.
 */
const areMoveOptions = (args: unknown): args is Record<string, unknown> =>
  isRecord(args) &&
  isDistance(args.distance) &&
  isDistance(args.repath) &&
  (args.speed === undefined || Number.isFinite(args.speed)) &&
  (args.sprint === undefined || typeof args.sprint === 'boolean');

const areToolOptions = (args: unknown): boolean =>
  areMoveOptions(args) &&
  (args.completeAt === undefined || (isWithin(args.completeAt, 0, 1) && args.completeAt > 0));

export const BUILTIN_ACTIONS: Readonly<Record<string, NpcActionDefinition<NpcActionContext>>> = {
  [LEGACY]: { resources: INITIAL_RESOURCES, internal: true, tick: (action) => action.legacy() },
  move: {
    resources: MOVEMENT,
    validate: areMoveOptions,
    tick: (action) => action.move(action.args as MoveOptions),
  },
  follow: {
    resources: MOVEMENT,
    validate: areMoveOptions,
    // The task's own arguments are spread last and win: `{ distance: 8 }` stops at 8 metres, `{}`
    // at 3. Unlike `move`, this type keeps running after it arrives.
    tick: (action) => action.move({ distance: FOLLOW_DISTANCE_METRES, ...(action.args as MoveOptions) }),
  },
  hold: { resources: MOVEMENT, tick: (action) => action.hold() },
  navigateVehicle: { resources: STEERING, tick: (action) => action.navigateVehicle() },
  aim: { resources: AIM, tick: (action) => action.aim() },
  attack: { resources: FIGHTING, tick: (action) => action.attack() },
  fire: { resources: FIGHTING, tick: (action) => action.fire() },
  reload: { resources: EQUIPMENT, tick: (action) => action.reload() },
  tool: { resources: INITIAL_RESOURCES, validate: areToolOptions, tick: (action) => action.tool() },
};

/**
 * A type that isn't listed, such as `hold` or `reload`, is accepted with or without a target.
 */
const TARGET_NEEDS = new Map<string, 'any' | 'entity' | 'position'>([
  ['move', 'any'],
  ['follow', 'any'],
  ['navigateVehicle', 'any'],
  ['aim', 'any'],
  ['attack', 'entity'],
  ['tool', 'entity'],
  ['fire', 'position'],
]);

/** Returns why a target doesn't suit a built-in action type, if it doesn't. */
export function targetObjection(
  targets: TargetScope,
  type: string,
  target: NpcTarget | undefined,
): string | undefined {
  const needed = TARGET_NEEDS.get(type);
  if (!needed) return undefined;
  if (!target) return 'target-required';
  const given = targets.isReference(target) ? 'entity' : 'position';
  // For `attack` with a bare position, `needed` is 'entity' and `given` is 'position', which gives
  // 'entity-target-required'.
  return needed === 'any' || needed === given ? undefined : `${needed}-target-required`;
}
