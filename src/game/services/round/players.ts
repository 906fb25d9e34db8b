import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';

/** The round's participants. */
export interface PlayerServices {
  /** In join order. */
  list(): Participant[];
  /**
   * Respawns a dead participant who has continued, near the position. Without one the mode's `join` decides, which by
   * default spawns only those who have no body. Returns whether it succeeded.
   */
  respawn(participant: Participant, place?: Spot): boolean;
  /** Where the mode spawns a joining participant, if it has such a place. */
  spot(participant: Participant): Spot | undefined;
}

interface SpawningMode {
  participantSpot?(participant: Participant): Spot;
  spawnParticipant?(participant: Participant, spot: Spot): Character;
}

export const createPlayerServices = ({
  world,
  mode,
  active,
  participant,
  point,
}: ServiceContext): PlayerServices =>
  Object.freeze<PlayerServices>({
    list() {
      active();
      return [...world.participants];
    },
    respawn(who, place) {
      const player = participant(who);
      if (player.alive || !world.corpses.canRespawn(player)) return false;
      if (place) (mode as SpawningMode).spawnParticipant?.(player, point(place));
      else mode.join?.(player);
      return player.alive;
    },
    spot: (who) => (mode as SpawningMode).participantSpot?.(participant(who)),
  });
