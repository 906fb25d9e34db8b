// The facts and actions of an NPC agent, without the checks that `createNpcAgent` puts around them.
import { assert } from '#core/checks.ts';
import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { walkingHeight } from '#simulation/npc/actions/movementActions.ts';
import type { AIController } from '#simulation/npc/ai/aiController.ts';
import { BASE_PROFILE } from '#simulation/roles/profile.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { AgentActions, AgentFacts } from './npcAgent.ts';

const ACTIVITIES: ReadonlySet<unknown> = new Set(['cower', 'chat', 'look', 'phone', 'sit', 'smoke', 'idle']);

/** The controller's target, if that is alive and in line of sight. */
export function visibleTarget(ai: AIController): Character | undefined {
  const { target } = ai;
  return target?.alive && !target.removed && ai.sees(target) ? target : undefined;
}

/** Only role brains and policy controllers have `fear` and `open`. */
export function moodOf(controller: object | undefined): { readonly afraid: boolean; readonly open: boolean } {
  const { fear = 0, open }: { readonly fear?: number; readonly open?: boolean } = controller ?? {};
  return Object.freeze({ afraid: fear > 0, open: Boolean(open) });
}

export const AGENT_FACTS: { readonly [Name in keyof AgentFacts]: (ai: AIController) => AgentFacts[Name] } = {
  actor: (ai) => ai.c,
  dt: (ai) => ai.dt,
  elapsed: (ai) => ai.timer,
  time: (ai) => ai.world.time,
  receivingTreatment: ({ c, world }) => c.treatmentBy?.alive === true && c.treatmentUntil > world.time,
  afraid: (ai) => moodOf(ai).afraid,
  target: visibleTarget,
  targetPosition: (ai) => visibleTarget(ai)?.pos.clone(),
  underFire: ({ c, world, profile }) =>
    (c.suppressedUntil ?? 0) > world.time ||
    (c.threatPoint !== undefined && c.sinceHurt < (profile?.medicCalm ?? BASE_PROFILE.medicCalm)),
  weaponRange: (ai) => ai.maxRange,
  navigation: ({ navi: { waiting, failed } }) => Object.freeze({ waiting, failed }),
  position: (ai) => ai.c.pos.clone(),
  healthFraction: ({ c }) => c.health / c.maxHealth,
};

export function agentActions(ai: AIController, { point, duration }: ServiceContext): AgentActions {
  const { c, navi, world } = ai;
  const destination = (place: unknown): V => {
    const goal = point(place);
    return c.inVehicle ? goal : goal.setY(walkingHeight(world, goal));
  };
  return {
    stop() {
      navi.stop();
      ai.vehicleGoal = undefined;
    },
    swim: () => ai.swim(),
    activity(id) {
      assert(id === undefined || id === null || ACTIVITIES.has(id), 'Unknown activity');
      c.activity = id ?? undefined;
    },
    face(yaw) {
      assert(Number.isFinite(yaw), 'Invalid heading');
      c.yaw = yaw;
    },
    turn(angle) {
      assert(Number.isFinite(angle), 'Invalid angle');
      c.yaw += angle;
    },
    readyWeapon: () => ai.manageWeapons(ai.target?.pos.distanceTo(c.pos)),
    engage: () => ai.fireAtVisibleTarget(ai.dt),
    advanceToward(place, { step = 8, sprint = false } = {}) {
      assert(duration(step) >= 1 && step <= 20, 'Advance step must be 1–20 meters');
      return ai.advanceToward(destination(place), { step, sprint });
    },
    moveTo(place, options) {
      const { x, y, z } = destination(place);
      return ai.moveToward(x, z, { ...options, y });
    },
    idleLook(rate = 0.3) {
      assert(Number.isFinite(rate), 'Invalid look rate');
      navi.stop();
      c.yaw += ai.dt * rate;
    },
  };
}
