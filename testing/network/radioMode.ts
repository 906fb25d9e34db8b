import { type ContentOptions, modePackage } from '../testContent.ts';

/**
 * Players spawn 5 m apart along +X, facing −Z, with a radio in hand. The channels are Alpha and Bravo. The command `die`
 * kills and respawns.
 */
export const RADIO_MODE: ContentOptions = {
  mode: 'radio',
  files: modePackage(
    'radio',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static commands = { die: { run: 'die' } };
      setup() {
        this.game.voice.configure({ channels: [{ id: 'a', label: 'Alpha' }, { id: 'b', label: 'Bravo' }] });
      }
      join(participant) {
        if (participant.alive) return;
        const x = 5 * this.participants.indexOf(participant);
        const character = this.spawnParticipant(participant, { x, y: 0, z: 0 });
        character.pos.set(x, 0, 0);
        character.yaw = 0;
        this.game.equipment.give(character, 'radio');
        this.game.equipment.select(character, 'radio');
      }
      die(participant) {
        participant.character.die();
        this.join(participant);
      }
    }`,
  ),
};
