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
  const vehicle = (type: string, z: number, driver?: Character) => {
    const team = driver?.team ?? 'blue';
    world.addVehicle(type, team, 0, new V(0, 0, z), 0);
    const craft = world.vehicles.at(-1);
    if (!craft) throw new Error('No vehicle');
    if (driver) craft.enter(driver);
    return craft;
  };
  return { world, killer, victim, vehicle };
}

type Scene = ReturnType<typeof setUp>;
const chest = (character: Character) => character.eyeWorld(new V()).setY(1.2);
const shoot = ({ killer, victim }: Scene) => void killer.attackAt(chest(victim));

test.each<[string, string, string | undefined, (scene: Scene) => void]>([
  ['a bullet', 'rifle', 'Sana killed you: rifle, 20 m', shoot],
  ['a gun with an abbreviation', 'smg', 'Sana killed you: SMG, 20 m', shoot],
  [
    'a rocket, after its launcher was put away',
    'rpg',
    'Sana killed you: RPG, 20 m',
    (scene) => {
      shoot(scene);
      scene.killer.select('rocks');
      scene.world.pass(1);
    },
  ],
  [
    'a grenade of somebody who is gone',
    'grenade',
    'Sana killed you: grenade, 20 m',
    (scene) => {
      shoot(scene);
      scene.world.pass(1);
      scene.world.removeCharacter(scene.killer);
      scene.world.pass(3);
    },
  ],
  [
    'a thrown rock',
    'rock',
    'Sana killed you: rocks, 20 m',
    (scene) => {
      shoot(scene);
      scene.world.pass(2);
    },
  ],
  [
    'a vehicle',
    'rifle',
    'Sana ran you over: tank',
    ({ killer, victim, vehicle }) => {
      vehicle('tank', -16, killer);
      victim.damage(9, undefined, killer, undefined, undefined, { kind: 'crush' });
    },
  ],
  [
    'the loss of the own vehicle',
    'rifle',
    'Sana destroyed your tank: rifle, 20 m',
    ({ killer, victim, vehicle }) => vehicle('tank', -20, victim).damage(1e5, 'bullet', killer),
  ],
  [
    'a rocket into the own vehicle, after its launcher was put away',
    'rpg',
    'Sana destroyed your tank: RPG, 20 m',
    (scene) => {
      scene.vehicle('tank', -20, scene.victim).health = 1;
      shoot(scene);
      scene.killer.select('rocks');
      scene.world.pass(1);
    },
  ],
  [
    'a crash',
    'rifle',
    'Your attack heli was destroyed',
    ({ victim, vehicle }) => vehicle('heli', -20, victim).damage(1e5, 'crash'),
  ],
  [
    'a vehicle that explodes beside the victim',
    'rifle',
    'Sana killed you: exploding tank, 20 m',
    ({ killer, vehicle }) => vehicle('tank', -18).damage(1e5, 'bullet', killer),
  ],
  [
    'the own grenade',
    'rifle',
    'You killed yourself: grenade',
    ({ world, victim }) =>
      world.explode(victim.pos, { damage: 90, radius: 5, owner: victim, weapon: 'Grenade' }),
  ],
  [
    'an explosion that nobody caused',
    'rifle',
    'You were killed: exploding barrel',
    ({ world, victim }) => world.explode(victim.pos, { damage: 90, radius: 5, weapon: 'exploding Barrel' }),
  ],
  [
    'deep water',
    'rifle',
    'You drowned',
    ({ world, victim }) => {
      world.waveHeight = () => 9;
      victim.enterWater();
      victim.stamina = 0;
      world.pass(0.1);
    },
  ],
  ['nothing about a decision of the mode', 'rifle', undefined, ({ victim }) => victim.die()],
])('%s is named to the dead', (_name, weapon, sentence, kill) => {
  const scene = setUp(weapon);
  kill(scene);
  expect([scene.victim.alive, scene.victim.causeOfDeath?.text]).toEqual([false, sentence]);
});
