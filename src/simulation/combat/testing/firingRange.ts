// A whole world for combat tests, on level ground with a wall.
import { expect, onTestFinished } from 'vitest';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { WorldEvents } from '#game/world/worldEvents.ts';
import type { Character } from '../../characterEntity/character.ts';
import { Physics } from '../../physics/physics.ts';
import { kitMap } from '../../testing/kitMap.ts';

/** The wall's near face lies on this z. It is 20 m wide, 4 m high and 1 m thick. */
export const WALL_Z = -30;
export const WALL_TOP = 4;

/** Create it inside a test. Failures left in `problems` fail the test. */
export class FiringRange extends SmallWorld {
  constructor(map: Parameters<typeof kitMap>[1] = {}, seed = 1) {
    super(
      kitMap((kit) => kit.solid(0, WALL_Z - 0.5, 20, 1, 0, 0, WALL_TOP), { size: 64, ...map }),
      { seed },
    );
    this.state = 'play';
    onTestFinished(() => {
      this.dispose();
      expect(this.problems).toEqual([]);
    });
  }

  async withPhysics(): Promise<this> {
    this.physics = await Physics.create(this);
    return this;
  }

  /** A character with a backpack who faces −Z, ready to use the item. */
  armed(id: string, { x = 0, z = 0, rounds = undefined as number | undefined, spare = 0 } = {}): Character {
    const character = this.character(x, z, 0, { team: 'red' });
    character.carry('daypack', 1);
    if (id !== 'rock') character.give(id, rounds, spare);
    for (let key = 1; key <= 8 && character.item.id !== id; key++) character.equipSlot(key);
    expect(character.item.id).toBe(id);
    character.cooldown = 0;
    return character;
  }

  /** An enemy who survives every hit. */
  dummy(x: number, z: number): Character {
    return Object.assign(this.character(x, z, 0, { team: 'blue' }), { health: 1e6 });
  }

  /** Collects an event's payloads from now on. */
  record<Name extends keyof WorldEvents>(name: Name): WorldEvents[Name][] {
    const events: WorldEvents[Name][] = [];
    this.events.on(name, (event) => events.push(event));
    return events;
  }
}
