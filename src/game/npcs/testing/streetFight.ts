import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { GameMode } from '../../modes/gameMode.ts';
import type { NpcServices } from '../../services/npcs/npcServices.ts';
import type { World } from '../../world/world.ts';

/** Metres: how far from the centre each team enters, and the side of the square that it enters in. */
const ENTRY = { distance: 45, scatter: 50 };

export const npcServices = (world: World): NpcServices => (world.mode as GameMode).game.npc;

/** Two teams of soldiers that advance on the middle of the map, and civilians all over it. */
export class StreetFight {
  soldiers: Character[];
  civilians: Character[];
  deaths = 0;
  readonly #world: World;
  readonly #centre: V;

  constructor(world: World, soldiers: number, civilians: number) {
    const { x, z } = world.map.center;
    world.factions.begin({ red: { relations: { blue: 'hostile' } }, blue: {} });
    this.#world = world;
    this.#centre = new V().copy(world.openSpot(x, z));
    this.soldiers = Array.from({ length: soldiers }, (_, n) => this.#addSoldier(n));
    this.civilians = Array.from({ length: civilians }, () => this.#addCivilian());
  }

  /** Replaces the dead. */
  reinforce(): void {
    this.deaths += this.soldiers.filter(({ alive }) => !alive).length;
    this.soldiers = this.soldiers.map((soldier, n) => (soldier.alive ? soldier : this.#addSoldier(n)));
    this.civilians = this.civilians.map((civilian) => (civilian.alive ? civilian : this.#addCivilian()));
  }

  #addSoldier(index: number): Character {
    const world = this.#world;
    const centre = this.#centre;
    const npc = npcServices(world);
    const isRed = index % 2 === 0;
    const scatter = (): number => (world.random() - 0.5) * ENTRY.scatter;
    const x = centre.x + (isRed ? ENTRY.distance : -ENTRY.distance) + scatter();
    const at = world.nav.nearestOpen(x, centre.z + scatter(), ENTRY.scatter) ?? centre;
    const soldier = npc.spawn({ role: 'soldier', team: isRed ? 'red' : 'blue', at });
    soldier.carry('grenade', 1);
    npc.attach(soldier, 'soldier', {
      behaviors: [{ id: 'fight.advance', score: () => 10, run: (agent) => void agent.advanceToward(centre) }],
    });
    return soldier;
  }

  #addCivilian(): Character {
    const { map, random } = this.#world;
    const at = map.interest[Math.floor(random() * map.interest.length)];
    return npcServices(this.#world).spawn({ role: 'civilian', at });
  }
}
