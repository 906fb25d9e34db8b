// A world on a small map, without physics unless a test starts it.
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import type { Character, CharacterOptions } from '#simulation/characterEntity/character.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { NavGrid } from '#simulation/navigation/navGrid.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { Tank } from '#simulation/vehicles/kinds/tank.ts';
import { PackageManager } from '../../packages/packageManager.ts';
import { World, type WorldOptions } from '../world.ts';

export class SmallWorld extends World {
  override packages: PackageManager = new PackageManager(this);
  /** The errors caught by the guard. */
  readonly problems: string[];

  constructor(map: BuiltMap = kitMap(() => {}), options: WorldOptions = {}) {
    const problems: string[] = [];
    const guard = new Guard((message) => problems.push(message));
    super(map, new NavGrid(map), new NavGrid(map, { cell: 2 }), { guard, ...options });
    this.problems = problems;
  }

  /** Adds a character standing at the position. */
  character(x = 0, z = 0, y = 0, options: Partial<CharacterOptions> = {}): Character {
    const character = this.addCharacter({ team: 'neutral', shirt: 0xffffff, ...options });
    character.placeOnGround(new V(x, y, z));
    character.updateHitbox();
    return character;
  }

  /** Adds a stock tank on the ground, by default of the team that `character` gives. */
  tank(x = 0, z = 0, team = 'neutral'): Tank {
    return this.addVehicle('tank', team, 0xffffff, new V(x, this.groundHeight(x, z), z)) as Tank;
  }

  rowboat(x = 0, z = 0, heading = 0): Boat {
    return this.addBoat('rowboat', { wood: 0xffffff, trim: 0xffffff }, x, z, heading);
  }

  pass(seconds: number, dt = 1 / 60): void {
    for (let n = Math.round(seconds / dt); n > 0; n--) this.simulate(dt);
  }
}
