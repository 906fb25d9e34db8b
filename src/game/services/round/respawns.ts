import { isWithin } from '#core/checks.ts';
import { throwFailures } from '#core/disposal.ts';
import type { Participant } from '#game/world/participant.ts';
import type { ServiceContext } from '../serviceContext.ts';

/**
 * Respawn timers, for modes that use them. The remaining time is stored in `participant.data.respawn`: seconds, or −1
 * when not waiting. Modes may also write it directly.
 */
export interface RespawnServices {
  /** Schedules a dead participant to respawn in `delay` seconds. */
  schedule(participant: Participant, delay: number): void;
  cancel(participant: Participant): void;
  /** The remaining seconds; undefined when not waiting. */
  remaining(participant: Participant): number | undefined;
  /** Advances all timers by `dt` seconds, and spawns the participants whose timer has expired. */
  update(dt: number, rules: RespawnRules): void;
}

interface RespawnRules {
  /** Spawns the participant. If it throws, it is retried on the next update. */
  spawn(participant: Participant): void;
  /** Return false to keep the participant waiting with the timer at 0. */
  canRespawn?(participant: Participant): boolean;
}

const NOT_WAITING = -1;

export function createRespawnServices({ world, active }: ServiceContext): RespawnServices {
  let isUpdating = false;

  const isJoined = (participant: Participant): boolean => world.participants.includes(participant);
  const check = (participant: Participant): void => {
    active();
    if (!isJoined(participant)) throw new Error('Respawn requires a participant in this round');
  };
  const isDecided = (): boolean => {
    active();
    return world.result !== null;
  };

  const countDown = (participant: Participant, dt: number, { spawn, canRespawn }: RespawnRules): void => {
    const seconds = remainingSeconds(participant);
    if (!isJoined(participant) || seconds === undefined) return;
    if (participant.alive) {
      participant.data.respawn = NOT_WAITING;
      return;
    }
    participant.data.respawn = Math.max(0, seconds - dt);
    if (seconds > dt || !world.corpses.canRespawn(participant)) return;
    if (canRespawn && canRespawn(participant) !== true) return;
    // The callback may have changed the round or the participant.
    if (isDecided() || !isJoined(participant) || participant.alive || participant.data.respawn !== 0) return;
    participant.data.respawn = NOT_WAITING;
    try {
      spawn(participant);
    } catch (failure) {
      const isStillDead = isJoined(participant) && !participant.alive;
      if (isStillDead && participant.data.respawn === NOT_WAITING) participant.data.respawn = 0;
      throw failure;
    }
  };

  return Object.freeze<RespawnServices>({
    schedule(participant, delay) {
      check(participant);
      requireSeconds(delay);
      if (participant.alive) throw new Error('Cannot schedule a respawn for a living participant');
      participant.data.respawn = delay;
    },
    cancel(participant) {
      check(participant);
      participant.data.respawn = NOT_WAITING;
    },
    remaining(participant) {
      check(participant);
      return remainingSeconds(participant);
    },
    update(dt, rules) {
      active();
      requireSeconds(dt);
      const { spawn, canRespawn } = rules ?? {};
      if (typeof spawn !== 'function' || (canRespawn !== undefined && typeof canRespawn !== 'function')) {
        throw new Error('Respawn update needs spawn and optional canRespawn functions');
      }
      if (isUpdating) throw new Error('Respawn update cannot run recursively');
      isUpdating = true;
      const failures: unknown[] = [];
      try {
        for (const participant of world.participants) {
          if (isDecided()) break;
          try {
            countDown(participant, dt, rules);
          } catch (failure) {
            // One failed spawn must not block the others.
            failures.push(failure);
          }
        }
      } finally {
        isUpdating = false;
      }
      throwFailures(failures, 'Some participants could not respawn');
    },
  });
}

function requireSeconds(value: unknown): void {
  if (!isWithin(value, 0, Number.MAX_VALUE)) throw new Error('Respawn time must be finite and nonnegative');
}

function remainingSeconds({ data: { respawn } }: Participant): number | undefined {
  return isWithin(respawn, 0, Number.MAX_VALUE) ? respawn : undefined;
}
