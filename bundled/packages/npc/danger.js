import { flatDistance, V } from '../../js/sdk/index.js';
import { between } from './common.js';

export const DANGER_SETTINGS = {
  /** Metres within which a gunshot frightens, before the weapon's noise factor. */
  hearShot: 55,
  /**
   * The fraction of their `hearing` within which soldiers who see no enemy turn to the gunshot of one, before the weapon's
   * noise factor. At the full range, players who only walk about would die twice as often.
   */
  alertShot: 0.4,
  /** Metres within which an explosion or a rocket launch frightens. */
  hearExplosion: 110,
  /** Metres around a victim. */
  hurtRadius: 15,
  /** The range of seconds of panic. */
  panic: [10, 18],
};

/** Frightens NPCs near gunfire, explosions and violence. Each brain decides what a scare means to it. */
export class DangerSystem {
  constructor(context) {
    this.context = context;
    this.world = context.api.world;
    this.settings = context.settings;
  }

  start() {
    const { context, settings } = this;
    context.on('shot', ({ character, item }) => {
      const { projectile, noise = 1 } = item;
      this.scatter(character.pos, projectile ? settings.hearExplosion : settings.hearShot * noise, character);
      this.alert(character, noise);
    });
    context.on('vehicleShot', ({ character }) => {
      this.scatter(character.pos, settings.hearShot, character);
      this.alert(character, 1);
    });
    context.on('explosion', ({ pos }) => this.scatter(pos, settings.hearExplosion));
    context.on('hurt', ({ character, attacker }) => {
      if (!attacker || attacker === character) return;
      // Even a victim that never saw its attacker knows where to take cover from.
      if (character.brain) character.threatPoint = attacker.eyeWorld(new V());
      character.brain?.scare?.(attacker.pos, this.panic());
      this.scatter(character.pos, settings.hurtRadius, attacker);
    });
  }

  /** Soldiers who see no enemy turn to the gunshot of one, as if they had just lost sight of it there. */
  alert(shooter, noise) {
    const { world, settings } = this;
    for (const other of world.characters) {
      const { pos, brain } = other;
      if (brain?.role?.calm !== false || brain.target) continue;
      const range = settings.alertShot * brain.profile.hearing * noise;
      if (flatDistance(pos, shooter.pos) > range || !world.areEnemies(other, shooter)) continue;
      brain.memory = { point: shooter.eyeWorld(new V()), at: world.time };
    }
  }

  /** Returns a random panic duration in seconds. */
  panic() {
    return between(this.world, this.settings.panic);
  }

  scatter(point, radius, except) {
    for (const character of this.world.near(point, radius)) {
      if (character !== except && !character.isPlayer) character.brain?.scare?.(point, this.panic());
    }
  }
}
