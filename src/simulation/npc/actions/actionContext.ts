import { assert } from '#core/checks.ts';
import type { PlainValue } from '#core/plainData.ts';
import type { Vector3Like } from '#core/vector.ts';
import { sanitizeControlActions } from '../../playerInput/inputProfiles.ts';
import { INITIAL_RESOURCES } from '../tasks/actionRegistry.ts';
import { position, type TargetInspection } from '../tasks/targetScope.ts';
import type { NpcActionResult } from '../tasks/task.ts';
import { type ActionState, RUNNING } from './actionState.ts';
import { aim, attack, equip, fire, interact, reload } from './equipmentActions.ts';
import { hold, type MoveOptions, move, navigateVehicle } from './movementActions.ts';
import { stopTreating, treatPatient } from './treatPatient.ts';

/** An action's only access to its NPC. Each operation throws unless the action holds the resources named for it. */
export interface NpcActionContext {
  readonly type: string;
  readonly args: PlainValue;
  /** Throws if the target is no longer valid. */
  readonly target: TargetInspection | undefined;
  /** The position of the NPC's feet. */
  readonly position: Vector3Like;
  /** Simulated seconds. */
  readonly time: number;
  owns(resource: string): boolean;
  /** Sets the actions of the character's input profile. Needs movement, aim and equipment. */
  controls(values: Readonly<Record<string, unknown>>): NpcActionResult;
  /** Walks or drives to the target. Needs movement. */
  move(options?: MoveOptions): NpcActionResult;
  /** Stands still. Needs movement. */
  hold(): NpcActionResult;
  /** Drives or flies to the target. Needs movement and aim. */
  navigateVehicle(): NpcActionResult;
  /** Faces the target. Needs aim. */
  aim(): NpcActionResult;
  /** Fights the target while it is perceived. Needs aim and equipment. */
  attack(): NpcActionResult;
  /** Needs equipment. */
  reload(): NpcActionResult;
  /** Holds the item of a weapon slot; returns false if it is empty. Needs equipment. */
  equip(slot: string): boolean;
  /** Uses the held tool on a target within `reach` metres, 3 by default. Needs aim and equipment. */
  interact(reach?: number): boolean;
  /** Uses the held item on the target position. Needs aim and equipment. */
  fire(): NpcActionResult;
  /** Heals the target. Needs movement, aim and equipment. */
  tool(): NpcActionResult;
  /** Runs the controller's built-in logic. Needs movement, aim and equipment. */
  legacy(): NpcActionResult;
}

export const MOVEMENT = ['movement'];
export const AIM = ['aim'];
export const EQUIPMENT = ['equipment'];
export const STEERING = [...MOVEMENT, ...AIM];
export const FIGHTING = [...AIM, ...EQUIPMENT];

/** The type of the built-in task's action, and the id of that task. */
export const LEGACY = 'engine.legacy';

export function createActionContext(
  action: ActionState,
  granted: (resource: string) => boolean,
  isExecuting: () => boolean,
): NpcActionContext {
  const { ai, type, args, resources, targets, target } = action;
  const owns = (resource: string): boolean => resources.includes(resource) && granted(resource);
  const holding = (needed: readonly string[]): ActionState => {
    assert(isExecuting() && needed.every(owns), 'Action does not own requested resource');
    return action;
  };
  return Object.freeze<NpcActionContext>({
    type,
    args,
    get target() {
      return targets.inspect(target);
    },
    get position() {
      return position(ai.c.pos);
    },
    get time() {
      return ai.world.time;
    },
    owns,
    controls(values) {
      holding(INITIAL_RESOURCES);
      ai.c.input.controlActions = sanitizeControlActions(ai.c, values ?? {});
      return RUNNING;
    },
    move: (options) => move(holding(MOVEMENT), options),
    hold: () => hold(holding(MOVEMENT)),
    navigateVehicle: () => navigateVehicle(holding(STEERING)),
    aim: () => aim(holding(AIM)),
    attack: () => attack(holding(FIGHTING)),
    reload: () => reload(holding(EQUIPMENT)),
    equip: (slot) => equip(holding(EQUIPMENT), slot),
    interact: (reach) => interact(holding(FIGHTING), reach),
    fire: () => fire(holding(FIGHTING)),
    tool: () => treatPatient(holding(INITIAL_RESOURCES)),
    legacy() {
      holding(INITIAL_RESOURCES);
      ai.runLegacy(ai.dt);
      return RUNNING;
    },
  });
}

/** Undoes what an action may have left running on the resources that it held. */
export function cleanUpAction(action: ActionState): void {
  try {
    if (action.type === LEGACY) action.ai.leaveBehavior?.('preempted');
  } finally {
    releaseResources(action);
  }
}

function releaseResources({ ai, type, resources, leases, lease }: ActionState): void {
  const { c } = ai;
  if (type === LEGACY) {
    ai.vehicleBrain?.dispose();
    ai.vehicleBrain = undefined;
  }
  leases.release(lease);
  if (resources.includes('movement')) {
    ai.navi.stop();
    ai.vehicleBrain?.navi?.stop();
    ai.vehicleGoal = undefined;
  }
  if (resources.includes('equipment')) {
    c.input.fire = false;
    c.input.fire2 = false;
    c.input.useTool = false;
    stopTreating(c);
  }
}
