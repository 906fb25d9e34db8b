// The living city: its people, doors and things, and what happens to them.
import { BUILTIN_OBJECTS, type BuiltinObjectId } from '#content/definitions/objectDefinitions.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';
import { LiveCity } from '../liveCity.ts';
import type { View } from '../view.ts';

interface Scene {
  /** Where the player stands on the ground, and what they look at. */
  readonly from: readonly [x: number, z: number];
  /**
   * Serves as the middle of the crowd too when around is left out.
   */
  readonly to: V;
  readonly hour: number;
  /** So many people stand around a place. */
  readonly people?: number;
  readonly around?: V;
  /**
   * Runs after the city has had its first pass(2) and just before the picture, so it must itself
   * pass the time its events need to show.
   */
  happen?(city: LiveCity, people: readonly Character[], player: Character): void;
}

/**
 * Shared by all views here: the city of the latest draw. It stays open after its picture and is
 * disposed when the next draw begins, so two are not open together.
 */
let last: LiveCity | undefined;

const view = (name: string, { from, to, hour, people = 0, around = to, happen }: Scene): View => ({
  name: `presentation-${name}`,
  size: [1280, 720],
  async draw(canvas) {
    last?.dispose();
    const city = await LiveCity.open(canvas);
    last = city;
    city.world.daylight.start(hour);
    const player = city.stand(...from, to);
    player.equipSlot(1);
    const crowd = city.gather(people, around);
    city.pass(2);
    happen?.(city, crowd, player);
    city.draw();
  },
});

export default [
  view('square', {
    from: [-16, 88],
    to: new V(-9, 3.4, 70),
    hour: 14.5,
    people: 30,
    around: new V(-12, 0, 79),
  }),
  view('street', {
    from: [-150, 33.5],
    to: new V(-120, 2.4, 33),
    hour: 18.4,
    people: 8,
    around: new V(-141, 0, 33),
    // The order sets the age of each effect in the picture: the explosion is 0.217 old when drawn,
    // the shot only 0.017. A longer last pass would let a brief effect fade.
    happen(city) {
      const { effects } = city.world;
      effects.explosion(city.ground(-136, 37.5, 0.4), 4.5);
      city.pass(0.2);
      effects.shot(city.ground(-146.5, 30.5, 1.4), city.ground(-128, 38, 1.5), 'stone');
      city.pass(0.017);
    },
  }),
  view('huts', {
    from: [9, 87],
    to: new V(12, 3, 95),
    hour: 18.8,
    people: 3,
    around: new V(14, 0, 90),
    happen(city) {
      const { doors, objects } = city.world;
      // Opens every second door of the list, beginning with the first, so open and shut ones can
      // be compared. The pass(1.5) below gives them time to swing.
      for (const [n, door] of doors.list.entries()) if (n % 2 === 0) doors.setOpen(door.id, true);
      const put = (id: BuiltinObjectId, x: number, z: number, up: number) => {
        // The copy is shallow, so its components are still those of the shared built-in. They are
        // therefore replaced, not written to, or the lamp would be on for every other user of that
        // definition. A copy with a light keeps only the light.
        const definition = { ...BUILTIN_OBJECTS[id] };
        if (definition.components?.light) {
          definition.components = { light: { ...definition.components.light, on: true } };
        }
        objects.create(definition, { position: city.ground(x, z, up).toArray() });
      };
      put('engine.crate', 10.2, 90.5, 0.5);
      // Same spot as the crate before it and 0.7 higher, so the lamp comes to stand on top.
      put('engine.lamp', 10.2, 90.5, 1.2);
      put('engine.crate', 11.4, 91, 0.5);
      city.pass(1.5);
    },
  }),
  view('swimmers', {
    from: [-204, 178],
    to: new V(-190, 0.5, 172),
    hour: 10,
    happen(city) {
      // Each swimmer starts at height 2 in the air, 0.45 after the one before. At the picture the
      // first has had 1.95 and the last 0.6, so one frame shows four moments of the same fall.
      for (let n = 0; n < 4; n++) {
        const swimmer = city.add(-196 + n * 2.4, 174 - (n % 2) * 3, n, n + 40);
        swimmer.pos.y = 2;
        swimmer.setState('air');
        city.pass(0.45);
      }
      city.pass(0.15);
    },
  }),
] satisfies View[];
