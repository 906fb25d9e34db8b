/*
 * Kills a victim in a different way in each row and compares the sentence that the dead would
 * read. Distances run from the killer to the victim, not from what exploded: the tank that blows
 * up 2 m from the victim still gives 20 m.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '../characterEntity/character.ts';
import { FiringRange } from './testing/firingRange.ts';

/** The victim stands 20 m in front of Sana, with one point of health. */
function setUp(weapon = 'rifle') {
  const world = new FiringRange();
  const killer = world.armed(weapon);
  const victim = world.character(0, -20, 0, { team: 'blue' });
  killer.name = 'Sana';
  victim.health = 1;
  // Places a vehicle on the line between the two, on its driver's team or else on blue, and seats
  // the driver if there is one.
  const vehicle = (type: string, z: number, driver?: Character) => {
    const team = driver?.team ?? 'blue';
    world.addVehicle(type, team, 0, new V(0, 0, z), 0);
    // The vehicle just added is taken from the end of the list.
    const craft = world.vehicles.at(-1);
    if (!craft) throw new Error('No vehicle');
    if (driver) craft.enter(driver);
    return craft;
  };
  return { world, killer, victim, vehicle };
}

type Scene = ReturnType<typeof setUp>;
/**
 * Keeps the eye's x and z and lowers the aim to 1.2 m.
 */
const chest = (character: Character) => character.eyeWorld(new V()).setY(1.2);
const shoot = ({ killer, victim }: Scene) => void killer.attackAt(chest(victim));

// Columns: the name of the case, the killer's weapon, the expected sentence and the deed. Rows in
// which nobody shoots still arm the killer, with a rifle.
test.each<[string, string, string | undefined, (scene: Scene) => void]>([
  ['a bullet', 'rifle', 'Sana killed you: Rifle, 20 m', shoot],
  ['a gun with a proper name', 'glock', 'Sana killed you: Glock, 20 m', shoot],
  [
    'a player whose name has a small letter first',
    'smg',
    'eve killed you: SMG, 20 m',
    (scene) => {
      // A player's name stays as typed; without `isPlayer` the sentence would begin with "Eve".
      Object.assign(scene.killer, { name: 'eve', isPlayer: true });
      shoot(scene);
    },
  ],
  [
    'a rocket, after its launcher was put away',
    'rpg',
    'Sana killed you: RPG, 20 m',
    (scene) => {
      shoot(scene);
      // By the time the rocket hits, the killer holds rocks, so a name read from the hands at that
      // moment would be the wrong one.
      scene.killer.select('rocks');
      scene.world.pass(1);
    },
  ],
  [
    'a grenade of somebody who is gone',
    'grenade',
    'Sana killed you: Grenade, 20 m',
    (scene) => {
      shoot(scene);
      scene.world.pass(1);
      // The sentence still needs the name and position of a killer who has left the world.
      scene.world.removeCharacter(scene.killer);
      scene.world.pass(3);
    },
  ],
  [
    'a thrown rock',
    'rock',
    'Sana killed you: Rocks, 20 m',
    (scene) => {
      shoot(scene);
      scene.world.pass(2);
    },
  ],
  [
    'a vehicle',
    'rifle',
    'Sana ran you over: Tank',
    ({ killer, victim, vehicle }) => {
      // Sitting in the tank makes it the killer's weapon, although a rifle is still carried.
      vehicle('tank', -16, killer);
      victim.damage(9, undefined, killer, undefined, undefined, { kind: 'crush' });
    },
  ],
  [
    'the loss of the own vehicle',
    'rifle',
    'Sana destroyed your Tank: Rifle, 20 m',
    ({ killer, victim, vehicle }) => vehicle('tank', -20, victim).damage(1e5, 'bullet', killer),
  ],
  [
    'a rocket into the own vehicle, after its launcher was put away',
    'rpg',
    'Sana destroyed your Tank: RPG, 20 m',
    (scene) => {
      // One point of health lets a single rocket destroy the tank.
      scene.vehicle('tank', -20, scene.victim).health = 1;
      shoot(scene);
      scene.killer.select('rocks');
      scene.world.pass(1);
    },
  ],
  [
    'a crash',
    'rifle',
    'Your Attack heli was destroyed',
    ({ victim, vehicle }) => vehicle('heli', -20, victim).damage(1e5, 'crash'),
  ],
  [
    'a vehicle that explodes beside the victim',
    'rifle',
    'Sana killed you: Tank explosion, 20 m',
    ({ killer, vehicle }) => vehicle('tank', -18).damage(1e5, 'bullet', killer),
  ],
  [
    'the own grenade',
    'rifle',
    'You killed yourself: Grenade',
    ({ world, victim }) =>
      world.explode(victim.pos, { damage: 90, radius: 5, owner: victim, weapon: 'Grenade' }),
  ],
  [
    'an explosion that nobody caused',
    'rifle',
    'You were killed: Barrel explosion',
    ({ world, victim }) => world.explode(victim.pos, { damage: 90, radius: 5, weapon: 'Barrel explosion' }),
  ],
  [
    'deep water',
    'rifle',
    'You drowned',
    ({ world, victim }) => {
      // Raises the water to 9 m everywhere; with no stamina left either, a tenth of a second is
      // enough to drown.
      world.waveHeight = () => 9;
      victim.enterWater();
      victim.stamina = 0;
      world.pass(0.1);
    },
  ],
  ['nothing about a decision of the mode', 'rifle', undefined, ({ victim }) => victim.die()],
])('%s is named to the dead', (_name, weapon, sentence, kill) => {
  // Each row gets its own scene, since a deed changes the world, the killer and the victim.
  const scene = setUp(weapon);
  kill(scene);
  // Checks the death along with the text: where no sentence is expected, a victim who survived
  // would otherwise pass too.
  expect([scene.victim.alive, scene.victim.causeOfDeath?.text]).toEqual([false, sentence]);
});
