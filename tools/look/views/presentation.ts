// The living city: its people, doors and things, and what happens to them.

import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { LiveCity } from '../liveCity.ts';
import type { View } from '../view.ts';

interface Scene {
  readonly from: V;
  readonly to: V;
  readonly hour: number;
  /** People around a point between the two. */
  readonly people?: number;
  happen?(city: LiveCity, people: readonly Character[]): void;
}

let last: LiveCity | undefined;

const view = (name: string, { from, to, hour, people = 0, happen }: Scene): View => ({
  name: `presentation-${name}`,
  size: [1280, 720],
  async draw(canvas) {
    last?.world.dispose();
    last?.stage.dispose();
    const city = await LiveCity.open(canvas);
    last = city;
    const { world } = city;
    world.daylight.start(hour);
    city.look(new V(from.x, world.groundHeight(from.x, from.z) + from.y, from.z), to);
    const random = mulberry32(7);
    const middle = from.clone().lerp(to, 9 / from.distanceTo(to));
    const crowd = Array.from({ length: people }, (_, i) => {
      const angle = random() * 6.3;
      const away = 1 + random() * 6;
      const person = city.add(
        middle.x + Math.sin(angle) * away,
        middle.z + Math.cos(angle) * away,
        random() * 6.3,
        i,
      );
      person.activity = (['chat', 'phone', 'look', undefined] as const)[i % 4];
      return person;
    });
    world.physics?.spawnProps(world.map.def);
    city.pass(2);
    happen?.(city, crowd);
    city.draw();
  },
});

const at = (city: LiveCity, x: number, z: number, up = 0) => new V(x, city.world.groundHeight(x, z) + up, z);

export default [
  view('square', { from: new V(-16, 1.75, 88), to: new V(6, 6, 40), hour: 12, people: 30 }),
  view('street', {
    from: new V(-150, 1.75, 33.5),
    to: new V(-20, 4, 31),
    hour: 18.4,
    people: 12,
    happen(city, [shooter]) {
      if (!shooter) return;
      shooter.inv.add(makeItem('rifle'));
      city.pass(0.5);
      const { effects } = city.world;
      effects.explosion(at(city, -126, 33, 0.3), 4.5);
      city.pass(0.16);
      effects.shot(shooter.eyeWorld(new V()), at(city, -110, 30, 1), 'stone');
      city.pass(0.017);
    },
  }),
  view('harbour', {
    from: new V(-204, 2, 186),
    to: new V(-190, 0, 150),
    hour: 10,
    happen(city) {
      for (let i = 0; i < 5; i++) {
        const swimmer = city.add(-200 + i * 2, 172 - i * 2.5, i, i + 40);
        swimmer.pos.y = 3;
        swimmer.setState('air');
        if (i < 3) city.pass(0.5);
      }
      city.pass(0.4);
    },
  }),
] satisfies View[];
