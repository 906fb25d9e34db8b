// A dead participant waits briefly and then asks to continue; only after that may it respawn.
import { emitGuarded } from '../emitGuarded.ts';
import type { DeadCharacter, DeathParticipant } from './corpseRecord.ts';
import type { CorpseStore, DeathState } from './corpseStore.ts';
import type { DeathInspection } from './corpseWorld.ts';

export interface ContinueResult {
  readonly ok: boolean;
  /** Why it was refused. */
  readonly reason?: string;
  /** Undefined if the mode has already respawned the participant. */
  readonly state?: DeathInspection | undefined;
}

const HOOK_FAILED = Symbol('failed');
/** Absorbs floating-point error in sums of steps: a script may wait just as long before it respawns the dead. */
const EPSILON_SECONDS = 1e-6;

/** Whether whoever may continue at `readyAt` may do so now. */
export const mayContinue = (readyAt: number, time: number): boolean => time > readyAt - EPSILON_SECONDS;

export function currentDeath({ deaths }: CorpseStore, participant: DeathParticipant): DeathState | undefined {
  const death = deaths.get(participant);
  return death && death.actor === participant.character && !death.actor.alive ? death : undefined;
}

function describe(store: CorpseStore, death: DeathState): DeathInspection {
  const { id, corpseId, at, readyAt, continued, cause } = death;
  const { time } = store.world;
  const ready = mayContinue(readyAt, time);
  return {
    id,
    corpseId,
    at,
    readyAt,
    continued,
    cause,
    remaining: ready ? 0 : readyAt - time,
    ready,
    position: store.get(id)?.position.toArray() ?? [...death.position],
  };
}

export function inspectDeath(store: CorpseStore, participant: DeathParticipant): DeathInspection | undefined {
  const death = currentDeath(store, participant);
  return death && describe(store, death);
}

export function continueDeath(store: CorpseStore, participant: DeathParticipant, id: string): ContinueResult {
  const { world } = store;
  const death = currentDeath(store, participant);
  if (!death || death.id !== id) return { ok: false, reason: 'Death is no longer current' };
  if (death.continued) return { ok: true, state: describe(store, death) };
  if (!mayContinue(death.readyAt, world.time))
    return { ok: false, reason: 'Please wait', state: describe(store, death) };
  death.continued = true;
  const callHook = (): unknown => world.mode?.onDeathContinue?.(participant, describe(store, death));
  if (world.guard.run('onDeathContinue', callHook, HOOK_FAILED) === HOOK_FAILED) {
    death.continued = false;
    return { ok: false, reason: 'Could not continue' };
  }
  emitGuarded(world, 'deathContinued', { participant });
  return { ok: true, state: inspectDeath(store, participant) };
}

export function removeDeathsOf({ deaths }: CorpseStore, actor: DeadCharacter): void {
  for (const [participant, death] of deaths) if (death.actor === actor) deaths.delete(participant);
}

/** Drops the deaths of participants that have left or respawned. */
export function pruneDeaths(store: CorpseStore): void {
  const { deaths, world } = store;
  if (deaths.size === 0) return;
  for (const participant of deaths.keys()) {
    if (!currentDeath(store, participant) || !world.participants.includes(participant))
      deaths.delete(participant);
  }
}
