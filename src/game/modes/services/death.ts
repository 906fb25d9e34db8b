import type { DeathSettings } from '#content/stock/death.ts';
import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Participant } from '../../world/participant.ts';
import type { Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

/** A participant's latest death, until they continue. Times are simulated seconds. */
export interface DeathState {
  readonly id: string;
  /** Undefined if no corpse was left. */
  readonly corpseId?: string | undefined;
  readonly at: number;
  /** When they may continue, and the seconds until then. */
  readonly readyAt: number;
  readonly remaining: number;
  readonly ready: boolean;
  readonly continued: boolean;
  readonly position: readonly [x: number, y: number, z: number];
}

export interface Continued {
  readonly ok: boolean;
  /** Why it was refused. */
  readonly reason?: string;
  readonly state?: DeathState;
}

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
  state(person: Participant): DeathState | undefined;
  /** Continues from the death with that id. */
  continue(person: Participant, id: string): Continued;
  canRespawn(person: Participant): boolean;
  corpse(target: Somebody): CorpseSummary | undefined;
}

interface Corpse extends Omit<CorpseSummary, 'position'> {
  readonly position: V;
}

/** A world's corpse system. */
interface Corpses {
  configure(settings: Partial<DeathSettings>): DeathSettings;
  inspect(participant: Participant): DeathState | undefined;
  continue(participant: Participant, id: string): Continued;
  canRespawn(participant: Participant): boolean;
  forActor(character: Character): Corpse | undefined;
}

export function deathService({ world, active, participant, actor }: ServiceContext): DeathServices {
  const dead = world as { readonly corpses?: Corpses };
  return Object.freeze<DeathServices>({
    configure(settings) {
      active();
      if (!dead.corpses) throw new Error('Nothing is left of the dead in this world');
      return dead.corpses.configure(settings);
    },
    state(person) {
      const checked = participant(person);
      return dead.corpses?.inspect(checked);
    },
    continue(person, id) {
      const checked = participant(person);
      return dead.corpses?.continue(checked, id) ?? { ok: false, reason: 'Death is no longer current' };
    },
    canRespawn(person) {
      const checked = participant(person);
      return dead.corpses?.canRespawn(checked) ?? true;
    },
    corpse(target) {
      const character = actor(target);
      const corpse = dead.corpses?.forActor(character);
      if (!corpse) return undefined;
      const { id, position, phase, lootable, bodyExpiresAt, lootExpiresAt } = corpse;
      const place = [position.x, position.y, position.z] as const;
      return { id, position: place, phase, lootable, bodyExpiresAt, lootExpiresAt };
    },
  });
}
