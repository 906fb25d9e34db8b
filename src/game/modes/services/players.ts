import type { Character } from '#simulation/characters/character.ts';
import type { Participant } from '../../world/participant.ts';
import type { Spot } from '../modeDefinition.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Who takes part in the round. */
export interface PlayerServices {
  /** In the order in which they joined. */
  list(): Participant[];
  /**
   * Brings somebody back who is dead: near the place, or wherever the mode has people join. Answers whether they
   * live now.
   */
  respawn(participant: Participant, place?: Spot): boolean;
}

/** Missing in worlds that keep no dead. */
interface MayKeepDead {
  readonly corpses?: { canRespawn(participant: Participant): boolean };
}

interface SpawningMode {
  spawnParticipant?(participant: Participant, spot: Spot): Character;
}

export const playerFamily = ({ world, mode, active, participant, point }: ServiceContext): PlayerServices =>
  Object.freeze<PlayerServices>({
    list() {
      active();
      return [...world.participants];
    },
    respawn(who, place) {
      const player = participant(who);
      if (player.alive || (world as MayKeepDead).corpses?.canRespawn(player) === false) return false;
      if (place) (mode as SpawningMode).spawnParticipant?.(player, point(place));
      else mode.join?.(player);
      return player.alive;
    },
  });
