import type { DeathSettings } from '#content/stock/death.ts';
import type { Participant } from '#game/world/participant.ts';
import type { DeathInspection } from '#simulation/corpses/corpseWorld.ts';
import type { ContinueResult } from '#simulation/corpses/deathStates.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Somebody } from './actorHandles.ts';

/** A character's remains: first a body, later a loot bag. */
export interface CorpseSummary {
  readonly id: string;
  readonly position: readonly [x: number, y: number, z: number];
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
  state(person: Participant): DeathInspection | undefined;
  /** Continues from the death with that id. */
  continue(person: Participant, id: string): ContinueResult;
  canRespawn(person: Participant): boolean;
  corpse(target: Somebody): CorpseSummary | undefined;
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
    state: (person) => corpses.inspect(participant(person)),
    continue: (person, id) => corpses.continue(participant(person), id),
    canRespawn: (person) => corpses.canRespawn(participant(person)),
    corpse(target) {
      const corpse = corpses.forActor(actor(target));
      if (!corpse) return undefined;
      const { id, position, phase, lootable, bodyExpiresAt, lootExpiresAt } = corpse;
      return { id, position: position.toArray(), phase, lootable, bodyExpiresAt, lootExpiresAt };
    },
  });
