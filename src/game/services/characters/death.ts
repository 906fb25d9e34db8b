import type { DeathSettings } from '#content/stock/death.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { DeathInspection } from '#simulation/corpses/corpseWorld.ts';
import type { ContinueResult } from '#simulation/corpses/deathStates.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { ActorRef } from './actorHandles.ts';

/** A character's remains: first a body, later a loot bag. */
interface CorpseSummary {
  readonly id: string;
  readonly position: Vector3Tuple;
  readonly phase: 'body' | 'bag';
  readonly lootable: boolean;
  /** Simulated seconds. */
  readonly bodyExpiresAt: number;
  readonly lootExpiresAt: number;
}

export interface DeathServices {
  /** Changes the death settings; returns the full settings. */
  configure(settings: Partial<DeathSettings>): DeathSettings;
  /** Undefined for a living participant. */
  state(participant: Participant): DeathInspection | undefined;
  /** Continues from the death with that id. */
  continue(participant: Participant, id: string): ContinueResult;
  canRespawn(participant: Participant): boolean;
  corpse(target: ActorRef): CorpseSummary | undefined;
}

export const deathService = ({
  world: { corpses },
  active,
  participant,
  actor,
}: ServiceContext): DeathServices =>
  Object.freeze<DeathServices>({
    configure(settings) {
      active();
      return corpses.configure(settings);
    },
    state: (who) => corpses.inspect(participant(who)),
    continue: (who, id) => corpses.continue(participant(who), id),
    canRespawn: (who) => corpses.canRespawn(participant(who)),
    corpse(target) {
      const corpse = corpses.forActor(actor(target));
      if (!corpse) return undefined;
      const { id, position, phase, lootable, bodyExpiresAt, lootExpiresAt } = corpse;
      return { id, position: position.toArray(), phase, lootable, bodyExpiresAt, lootExpiresAt };
    },
  });
