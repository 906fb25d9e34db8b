import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { makeItem } from '../inventory/item.ts';
import { kitMap } from '../testing/kitMap.ts';
import { testDoor } from '../testing/testDoor.ts';
import { findInteraction } from './findInteraction.ts';

const offered = (world: SmallWorld, character = world.characters[0]!) => findInteraction(character, world);

test('one key opens doors, picks things up and takes what the mode offers first', () => {
  const world = new SmallWorld();
  const character = world.character(0, 2);
  expect(offered(world)).toBeUndefined();

  world.pickups.spawnItems([makeItem('rifle'), makeItem('rock')], new V(0, 0, 2.5));
  const pile = offered(world);
  expect(pile?.label).toBe('Pick up Rifle (+1)');
  world.doors.create(testDoor());
  expect(offered(world)?.label).toBe('Open door');
  offered(world)?.run();
  expect(offered(world)?.label).toBe('Close door');

  world.mode = { interaction: () => ({ label: 'Trade', run: () => {} }) };
  expect(offered(world)?.label).toBe('Trade');
  world.mode = {
    interaction: () => {
      throw new Error('closed');
    },
  };
  expect(offered(world)?.label).toBe('Close door');
  expect(world.problems).toEqual(['The mode hook interaction failed: closed']);

  pile?.run();
  expect(character.inv.weapons.primary1?.id).toBe('rifle');
  expect(character.item.id).toBe('rifle');
  character.setState('dead');
  expect(offered(world)).toBeUndefined();
});

test('boats are boarded, steered and left by the same key', () => {
  const world = new SmallWorld();
  const character = world.character(2, 0);
  world.rowboat(20, 0);
  const boat = world.rowboat(0, 0);
  const labels: (string | undefined)[] = [];
  const use = () => {
    const interaction = offered(world);
    labels.push(interaction?.label);
    interaction?.run();
  };
  use();
  character.faceToward(boat.toWorld(new V(0, 0.8, -2.25), new V()));
  use();
  use();
  expect(labels).toEqual(['Board boat', 'Sit and steer', 'Stand up']);
  expect(character.state).toBe('deck');
});

test('of things that lie close together, the one looked at is offered', () => {
  const world = new SmallWorld();
  const player = world.character(2, 0, 0, { isPlayer: true });
  const boat = world.rowboat(0, 0);
  const [dead, nearer] = [world.character(2, 2), world.character(1, 0, 0, { name: 'Ann' })];
  for (const body of [dead, nearer]) {
    body.inv.addNew('glock');
    body.die();
  }
  const labelsFacing = (...points: V[]) =>
    points.map((point) => {
      player.faceToward(point);
      return offered(world, player)?.label;
    });
  const { local: beside } = world.pickups.spawnItems([makeItem('cap')], new V(2, 0, 1));
  expect(labelsFacing(dead.pos, nearer.pos, beside)).toEqual(['Search body', 'Search Ann', 'Pick up Cap']);
  player.setState('swim');
  expect(labelsFacing(dead.pos, boat.group.position)).toEqual(['Search body', 'Climb aboard']);
  player.board(boat, new V(0, 0.2, -1.6));
  const helm = boat.toWorld(new V(0, 0.8, -2.25), new V());
  const aboard = boat.toWorld(new V(0, 0.3, -1), new V());
  world.pickups.spawnItems([makeItem('rifle')], aboard);
  expect(labelsFacing(helm, aboard)).toEqual(['Sit and steer', 'Pick up Rifle']);
});

test('something without room in the pockets does not keep what lies beside it from being picked up', () => {
  const world = new SmallWorld();
  const player = world.character(0, 0);
  for (const id of ['rifle', 'lmg', 'jeans']) player.inv.addNew(id);
  const [refused, wanted] = [
    ['rpg', new V(0, 0, 1)],
    ['heavyArmor', new V(0.4, 0, 1.1)],
  ].map(([id, at]) => world.pickups.spawnItems([makeItem(id as string)], at as V));
  player.faceToward(refused!.local);
  offered(world, player)?.run();
  player.faceToward(wanted!.local);
  offered(world, player)?.run();
  expect([refused?.taken, wanted?.taken, player.inv.slots.vest?.id]).toEqual([false, true, 'heavyArmor']);
});

test('a body or thing behind a wall is not offered, but the next one is', () => {
  const world = new SmallWorld(kitMap((kit) => kit.solid(0, 1, 4, 0.2, 0, 0, 3)));
  const player = world.character(0, 0, 0, { isPlayer: true });
  for (const [name, z] of [
    ['Ann', 1.5],
    ['Bob', -2],
  ] as const) {
    const dead = world.character(0, z, 0, { name });
    dead.inv.addNew('glock');
    dead.die();
  }
  expect(offered(world, player)?.label).toBe('Search Bob');

  const behind = new V(0, 0, 1.5);
  player.faceToward(behind);
  world.pickups.spawnItems([makeItem('rifle')], behind);
  world.pickups.spawnItems([makeItem('cap')], new V(1, 0, 0));
  expect(offered(world, player)?.label).toBe('Pick up Cap');
});
