import { type ContentOptions, modePackage } from '../testContent.ts';

/** Players spawn 10 m apart along +X with rifles, and respawn when they continue. Commands: `car`, `finish`, `refuse`. */
export const ARENA: ContentOptions = {
  mode: 'arena',
  files: modePackage(
    'arena',
    `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static label = 'Arena';
      static multiplayer = true;
      // Throws without the player's character or the server's status.
      static Hud = class extends ModeHud {
        team = this.world.player.team;
        update({ kills }) { this.core.setLine('Kills ' + kills.toFixed()); }
      };
      static commands = { car: { run: 'car' }, finish: { run: 'finish' }, refuse: { run: 'refuse' } };
      // Counting them must not keep anyone from joining.
      static rounds = 0;
      kills = 0;
      setup() { this.constructor.rounds++; }
      join(participant) {
        if (participant.alive) return;
        const x = 10 * this.participants.indexOf(participant);
        const character = this.spawnParticipant(participant, { x, y: 0, z: 0 }, { team: 'team' + participant.id });
        character.pos.set(x, 0, 0);
        character.yaw = 0;
        this.game.equipment.give(character, 'rifle');
      }
      onDeath() { this.kills++; }
      onDeathContinue(participant) { this.game.players.respawn(participant); }
      car({ character }) {
        const type = this.game.vehicles.list().find((id) => this.game.vehicles.definition(id).kind === 'car');
        this.game.vehicles.create(type, { team: character.team, at: { x: character.pos.x, y: 0, z: character.pos.z - 3 }, heading: Math.PI });
      }
      finish() { this.game.match.finish('draw'); }
      refuse() { throw new Error('Not now'); }
      status(viewer) { return { kills: this.kills, ...(viewer?.alive && { alive: true }) }; }
    }`,
  ),
};
