import { GameMode } from '../../js/sdk/modes.js';

/** No rules and no end. Players spawn exactly at the map's start, facing -Z. */
export default class Empty extends GameMode {
  static multiplayer = true;

  join(participant) {
    if (participant.character) return;
    this.spawnParticipant(participant, this.game.map.start()).yaw = 0;
  }
}
