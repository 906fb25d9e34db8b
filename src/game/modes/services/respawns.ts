import { isWithin } from '#core/checks.ts';
import { throwFailures } from '#core/disposal.ts';
import type { Participant } from '../../world/participant.ts';
import type { ServiceContext } from './serviceContext.ts';

/**
 * Brings the dead back after a while, for modes that do. How long somebody still has to wait stands in the mode's data
 * of them, as `respawn`: seconds, or −1 for whoever doesn't wait. Modes may write it as well.
 */
export interface RespawnServices {
  /** Has a dead participant wait so many seconds from now. */
  schedule(participant: Participant, delay: number): void;
  cancel(participant: Participant): void;
  /** The seconds that are left; nothing for whoever doesn't wait. */
  remaining(participant: Participant): number | undefined;
  /** Lets `dt` seconds pass for everybody who waits, and spawns whose time has come. */
  update(dt: number, rules: RespawnRules): void;
}

export interface RespawnRules {
  /** Gives somebody a body. Who gets none by failure is tried again the next time. */
  spawn(participant: Participant): void;
  /** Whoever may not goes on waiting, without any time left. */
  canRespawn?(participant: Participant): boolean;
}

/** A world in which the dead decide themselves when they go on. */
interface Afterlife {
  readonly participants: readonly Participant[];
  readonly corpses?: { canRespawn(participant: Participant): boolean };
}

const NOT_WAITING = -1;

export function respawnFamily({ world, active }: ServiceContext): RespawnServices {
  const afterlife: Afterlife = world;
  let isUpdating = false;

  const isHere = (participant: Participant): boolean => world.participants.includes(participant);
  const check = (participant: Participant): void => {
    active();
    if (!isHere(participant)) throw new Error('Respawn requires a participant in this round');
  };
  const isDecided = (): boolean => {
    active();
    return world.result !== null;
  };

  const bringBack = (participant: Participant, dt: number, { spawn, canRespawn }: RespawnRules): void => {
    const waits = waitOf(participant);
    if (!isHere(participant) || waits === undefined) return;
    if (participant.alive) {
      participant.data.respawn = NOT_WAITING;
      return;
    }
    participant.data.respawn = Math.max(0, waits - dt);
    if (waits > dt || afterlife.corpses?.canRespawn(participant) === false) return;
    if (canRespawn && canRespawn(participant) !== true) return;
    // The answer may have come with consequences.
    if (isDecided() || !isHere(participant) || participant.alive || participant.data.respawn !== 0) return;
    participant.data.respawn = NOT_WAITING;
    try {
      spawn(participant);
    } catch (failure) {
      const isStillDead = isHere(participant) && !participant.alive;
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
      return waitOf(participant);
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
            bringBack(participant, dt, rules);
          } catch (failure) {
            // Whoever can't be brought back, now or ever, keeps nobody else dead.
            failures.push(failure);
          }
        }
      } finally {
        isUpdating = false;
      }
      throwFailures(failures, 'Not everybody could respawn');
    },
  });
}

function requireSeconds(value: unknown): void {
  if (!isWithin(value, 0, Number.MAX_VALUE)) throw new Error('Respawn time must be finite and nonnegative');
}

function waitOf({ data: { respawn } }: Participant): number | undefined {
  return isWithin(respawn, 0, Number.MAX_VALUE) ? respawn : undefined;
}
