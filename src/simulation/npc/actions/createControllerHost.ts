/*
 * Connects one AI controller to the task host. The executor tells the host whether the NPC lives
 * or is paused, and turns each started action into a state and the context that its tick receives.
 * A map leads from the context back to the state, so that stopping an action can clean up what it
 * held.
 */
import { cloneData } from '#core/plainData.ts';
import { ActionRegistry } from '../tasks/actionRegistry.ts';
import { ControllerHost } from '../tasks/controllerHost.ts';
import type { Executor } from '../tasks/executor.ts';
import { reservationsFor } from '../tasks/reservations.ts';
import { type TargetScope, targetsFor } from '../tasks/targetScope.ts';
import type { Proposal } from '../tasks/task.ts';
import { cleanUpAction, createActionContext, LEGACY, type NpcActionContext } from './actionContext.ts';
import type { ActionController } from './actionController.ts';
import type { ActionState } from './actionState.ts';
import { BUILTIN_ACTIONS, targetObjection } from './builtinActions.ts';
import { resetNpcInput } from './npcInput.ts';

const LEGACY_PRIORITY = -1_000_000;

export interface TaskSystem {
  readonly host: ControllerHost<NpcActionContext>;
  readonly registry: ActionRegistry<NpcActionContext>;
  readonly targets: TargetScope;
  /** Proposes the built-in task, which runs `runLegacy` unless another task holds one of its resources. */
  proposeLegacyTask(): void;
}

/** Creates the task host of an AI controller, with the built-in actions. Only `ai.world` must exist at this point. */
export function createControllerHost(ai: ActionController): TaskSystem {
  const { world } = ai;
  const targets = targetsFor(world);
  const leases = reservationsFor(world);
  const registry = new ActionRegistry<NpcActionContext>();
  for (const [type, definition] of Object.entries(BUILTIN_ACTIONS)) registry.define(type, definition);

  const states = new Map<NpcActionContext, ActionState>();
  const executor: Executor<NpcActionContext> = {
    // `ai.c` is read only when the host asks, so the character may be set after this function has
    // returned.
    alive: () => ai.c.alive && !ai.released,
    // Only an explicit `false` pauses: a controller without these callbacks, or one whose callback
    // returns undefined, goes on.
    paused: () => !world.playing || ai.enabled?.() === false || ai.policy?.enabled?.() === false,
    reset: () => resetNpcInput(ai.c),
    validate: ({ target }, { type }) => targetObjection(targets, type, target),
    context({ target }, { type, args }, { resources }, granted) {
      const state = { ai, targets, leases, type, args: cloneData(args), resources, target, lease: undefined };
      // `host` is assigned further down, which works because this callback runs later. Outside the
      // execute phase the context's operations throw, even if an action kept its context.
      const context = createActionContext(state, granted, () => host.phase === 'execute');
      states.set(context, state);
      return context;
    },
    stop(context) {
      const state = states.get(context);
      // Removed before the cleanup, which may throw; a second stop of the same context then does
      // nothing.
      states.delete(context);
      if (state) cleanUpAction(state);
    },
    report: (source, failure) => world.guard.report(source, failure),
  };
  const host: ControllerHost<NpcActionContext> = new ControllerHost({ registry, executor, targets });

  let legacy: { readonly seat: number | null; readonly proposal: Proposal } | undefined;
  const proposeLegacyTask = (): void => {
    // The seat is part of the signature, so that changing seats restarts the task.
    const seat = ai.c.inVehicle ? (ai.c.vseat ?? null) : null;
    // On the first call `legacy?.seat` is undefined, which differs even from the null of somebody
    // on foot, so a proposal is always built. After that it is reused until the seat changes, say
    // from null to 0.
    if (legacy?.seat !== seat) {
      const actions = [{ type: LEGACY, args: { seat } }];
      legacy = {
        seat,
        proposal: host.check({ id: LEGACY, priority: LEGACY_PRIORITY, persistent: false, actions }),
      };
    }
    host.submit(legacy.proposal);
  };
  return { host, registry, targets, proposeLegacyTask };
}
