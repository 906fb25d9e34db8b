// NPCs in houses made of the building kit, turned in four directions, on the cells of the navigation grid and off them.
import { expect, test } from 'vitest';
import { QUARTER_TURN, wrapAngle } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { Course } from '#testing/obstacleCourse.ts';
import { housesWithDoors, mapPieces, onPlot, type PlacedPiece, type Plot } from '#testing/pieceHouse.ts';
import { findRoute, walkTo } from '#testing/routeWalker.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';
import { addNpc } from './testing/basicNpcs.ts';
import { npcServices } from './testing/streetFight.ts';

const PLOTS: readonly Plot[] = [0, 1, 2, 3].flatMap((turns) =>
  [0, 0.37].map((offset, row) => ({
    x: turns * 30 - 45 + offset,
    z: row * 40 - 20 + offset,
    yaw: (turns * Math.PI) / 2 + offset,
  })),
);
/** Here the cells of the grid lead closely round the edge of the open door. */
const NARROW_PLOT: Plot = { x: 0.188, z: 50.58, yaw: (17 * Math.PI) / 12 };
const OUTSIDE: Vector3Tuple = [3, 0, 9];
const GROUND_FLOOR: Vector3Tuple = [1.5, 0.2, 2];
const UPSTAIRS: Vector3Tuple = [3, 3.2, 2.5];

const enter = (plots = PLOTS): Promise<TestGame> =>
  createTestWorld({ mapData: { objects: housesWithDoors(plots), spawn: [0, 0, 0] } });

function openDoors({ world, step }: TestGame): void {
  for (const { id } of world.doors.list) world.doors.setOpen(id, true);
  step(2);
}

/** Steps until the condition holds for every item. Returns those for which it never did. */
function waitFor<Item>(
  { step }: TestGame,
  items: readonly Item[],
  seconds: number,
  isDone: (item: Item) => boolean,
): Item[] {
  let left = [...items];
  for (let time = 0; time < seconds && left.length > 0; time += 0.25) {
    step(0.25);
    left = left.filter((item) => !isDone(item));
  }
  return left;
}

/** An NPC on its way from one place in a house to another. */
function addWalker({ world }: TestGame, plot: Plot, from: Vector3Tuple, to: Vector3Tuple) {
  const goal = onPlot(plot, to);
  const ai = addNpc(world, [0, 0], { idle: (ai) => ai.moveToward(goal.x, goal.z, { y: goal.y }) });
  ai.c.placeOnGround(onPlot(plot, from));
  return { c: ai.c, navi: ai.navi, goal };
}

test.each(['closed', 'open'])('NPCs of any role visit both floors behind a door that is %s', async (door) => {
  const plots = [...PLOTS, NARROW_PLOT];
  const game = await enter(plots);
  if (door === 'open') openDoors(game);
  const roles = ['civilian', 'soldier', 'vendor', 'hostile', 'follower'];
  const visitors = plots.map((plot, n) => {
    const goals = [GROUND_FLOOR, UPSTAIRS, OUTSIDE, GROUND_FLOOR].map((goal) => onPlot(plot, goal));
    const character = npcServices(game.world).spawn({
      role: roles[n % roles.length],
      team: 'neutral',
      at: onPlot(plot, OUTSIDE),
      brain: {
        add: [
          {
            id: 'test.visit',
            score: () => 1000,
            run(ai) {
              const [goal] = goals;
              if (goal) ai.moveToward(goal.x, goal.z, { y: goal.y });
            },
          },
        ],
      },
    });
    return { plot, character, goals };
  });
  const stuck = waitFor(game, visitors, 90, ({ character, goals }) => {
    if (goals[0] && character.pos.distanceTo(goals[0]) < 1) goals.shift();
    return goals.length === 0;
  });
  expect(stuck.map(({ plot, character, goals }) => [plot, character.role, goals[0]])).toEqual([]);
});

test('routes start and end halfway up the stairs', async () => {
  const { world, player } = await enter();
  for (const plot of PLOTS) {
    const [stairs, outside] = [onPlot(plot, [-0.75, 1.8, 0.75]), onPlot(plot, OUTSIDE)];
    for (const [from, to] of [
      [stairs, outside],
      [outside, stairs],
    ] as const) {
      player.pos.copy(from);
      const end = findRoute({ world, player }, to)?.at(-1);
      expect(end && to.distanceTo(end)).toBeLessThan(2);
    }
  }
});

test('NPCs who fell from upstairs go on from there, without turning to and fro under their route', async () => {
  const game = await enter();
  openDoors(game);
  const walkers = PLOTS.map((plot) => addWalker(game, plot, UPSTAIRS, OUTSIDE));
  game.step(0.5);
  for (const { c, navi } of walkers) {
    const { x, z } = navi.route[0] ?? c.pos;
    c.placeOnGround(new V(x, 0.2, z));
  }
  let turns = 0;
  for (let n = 0; n < 60; n++) {
    const yaws = walkers.map(({ c }) => c.yaw);
    game.step();
    turns += walkers.filter(({ c }, i) => Math.abs(wrapAngle(c.yaw - (yaws[i] ?? 0))) > 2).length;
  }
  expect(turns).toBeLessThan(2 * PLOTS.length);
});

/** Puts a player into each house, and an enemy with a bat. */
function attackPlayers({ world }: TestGame, player: Vector3Tuple, attacker: Vector3Tuple) {
  return PLOTS.map((plot) => {
    const victim = world.addCharacter({ team: 'blue', shirt: 0 });
    victim.placeOnGround(onPlot(plot, player));
    const enemy = npcServices(world).spawn({
      role: 'hostile',
      team: 'red',
      at: onPlot(plot, attacker),
      brain: { targeting: () => victim, profile: { huntRadius: 16 } },
    });
    enemy.pos.copy(onPlot(plot, attacker));
    return { plot, victim, enemy };
  });
}

test.each<[string, Vector3Tuple, Vector3Tuple, height?: number]>([
  ['at a window', [0, 0.2, 2.5], [0, 0, 6]],
  ['behind a window that it is too small to reach through', [0, 0.2, 4], [0, 0, 6], 1.1],
  ['around the corner of the house', [5.2, 0, 4], [2, 0, 7]],
  ['in the corner of a room', [3.7, 0.2, 3.7], OUTSIDE],
  ['in the doorway', [3, 0.2, 4.5], [0, 0, 5.6]],
  ['on a table', [3.2, 0.95, 0.4], OUTSIDE],
  ['on the stairs', [-0.75, 1.8, 0.75], [3, 0.2, 2.5]],
])('an enemy with a bat reaches a player %s', async (_, player, attacker, height) => {
  const game = await enter();
  openDoors(game);
  const fights = attackPlayers(game, player, attacker);
  if (height) {
    (game.world.packages as PackageManager).bodies.define('small', { height, eyeHeight: 0.8 * height });
    for (const { enemy } of fights) enemy.setBody('small');
  }
  const hit = new Set<Character>();
  game.world.events.on('meleeHit', ({ target }) => hit.add(target as Character));
  const missed = waitFor(game, fights, 30, ({ victim }) => hit.has(victim));
  expect(missed.map(({ plot, enemy }) => [plot, enemy.pos])).toEqual([]);
});

test('most NPCs who meet on narrow stairs get past each other', async () => {
  const game = await enter();
  openDoors(game);
  const walkers = PLOTS.flatMap((plot) =>
    [GROUND_FLOOR, GROUND_FLOOR, UPSTAIRS, UPSTAIRS].map((from, n) => {
      const walker = addWalker(game, plot, from, from === UPSTAIRS ? GROUND_FLOOR : UPSTAIRS);
      walker.c.placeOnGround(onPlot(plot, from).add(new V(n % 2, 0, 0)));
      return walker;
    }),
  );
  const hasArrived = ({ c, goal }: (typeof walkers)[number]): boolean => {
    if (c.pos.distanceTo(goal) > 1) return false;
    game.world.removeCharacter(c);
    return true;
  };
  const stuck = waitFor(game, walkers, 30, hasArrived);
  expect(stuck.length).toBeLessThan(walkers.length / 2);
});

test('two NPCs who push against each other at the head of the stairs go down one after the other', async () => {
  const game = await enter();
  openDoors(game);
  const walkers = PLOTS.flatMap((plot) =>
    [-0.16, -0.92].map((z) => addWalker(game, plot, [0.5, 3.2, z], OUTSIDE)),
  );
  const stuck = waitFor(game, walkers, 15, ({ c }) => c.pos.y < 1);
  expect(stuck.map(({ c }) => c.pos)).toEqual([]);
});

test('an NPC lets another one pass who stands beside it on the next step of the stairs', async () => {
  const game = await enter();
  openDoors(game);
  const walkers = PLOTS.flatMap((plot) => [
    addWalker(game, plot, [-0.5, 2.2, 0.28], UPSTAIRS),
    addWalker(game, plot, [-0.95, 2.4, -0.28], GROUND_FLOOR),
  ]);
  const stuck = waitFor(game, walkers, 20, ({ c, goal }) => c.pos.distanceTo(goal) < 1);
  expect(stuck.map(({ c }) => c.pos)).toEqual([]);
});

test.each<[string, number, readonly PlacedPiece[]]>([
  ['on a block', 2.5, []],
  ['on a block at the foot of a ramp', 2, [['ramp', [31, 0, -3.5]]]],
])('an enemy with a bat throws rocks at a player %s', async (_, height, pieces) => {
  const { objects } = new Course().add('block', [30, 0, 0], [1.5, height, 1.5]);
  const game = await createTestWorld({ mapData: { objects: [...objects, ...mapPieces(pieces)] } });
  const { world } = game;
  const victim = world.addCharacter({ team: 'blue', shirt: 0 });
  victim.placeOnGround(new V(30, height, 0));
  const at = new V(26, 0, 8);
  npcServices(world).spawn({ role: 'hostile', team: 'red', at, brain: { targeting: () => victim } });
  expect(waitFor(game, [victim], 30, ({ health, maxHealth }) => health < maxHealth)).toEqual([]);
});

test('an enemy finds a player who jumps outside the house', async () => {
  const game = await enter();
  const fights = attackPlayers(game, [5.2, 0, 4], [2, 0, 7]);
  const isHit = ({ victim }: (typeof fights)[number]): boolean => {
    victim.jump();
    return victim.health < victim.maxHealth;
  };
  expect(waitFor(game, fights, 15, isHit)).toEqual([]);
});

test('an enemy comes in as soon as nobody holds the door shut', async () => {
  const game = await enter();
  const fights = attackPlayers(game, [3.7, 0.2, 3.7], OUTSIDE);
  const hasGivenUp = ({ enemy }: (typeof fights)[number]): boolean =>
    npcServices(game.world).inspect(enemy)?.active === 'npc.patrol';
  expect(waitFor(game, fights, 10, hasGivenUp)).toEqual([]);
  for (const { plot, victim } of fights) victim.placeOnGround(onPlot(plot, [1.5, 0.2, -0.5]));
  const isInside = ({ plot, enemy }: (typeof fights)[number]): boolean =>
    enemy.pos.distanceTo(onPlot(plot, GROUND_FLOOR)) < 3;
  expect(waitFor(game, fights, 6, isInside)).toEqual([]);
});

test.each(['doorway', 'door'])(
  'an NPC comes in through a %s that was built during the round, and through the next one in its place',
  async (entrance) => {
    const { world, step } = await createTestWorld();
    for (const middle of [30, 30.6, 30.2]) {
      const pieces = [
        ['wall', 0, -1.5],
        ['wall', 1.5, 0],
        ['wall', -1.5, 0],
        ['wall-door', 0, 1.5],
        ...(entrance === 'door' ? [['door', 0, 1.5] as const] : []),
      ] as const;
      const room = pieces.map(([piece, x, z]) => {
        const definition = world.objectDefinitions.get(`fixtures.${piece}`);
        const position: Vector3Tuple = [middle + x, definition.size[1] / 2, z];
        return world.objects.create(definition, { position, rotation: [0, x === 0 ? 0 : Math.PI / 2, 0] });
      });
      const { c } = addNpc(world, [35, 0], { idle: (ai) => ai.moveToward(middle, 0) });
      step(10);
      expect(c.pos.distanceTo(new V(middle, 0, 0))).toBeLessThan(1);
      world.removeCharacter(c);
      for (const piece of room) world.objects.remove(piece);
    }
  },
);

test.each([0, 0.25, 0.5])(
  'an NPC gets past the stairs of a narrow house that was built during the round, %f m off the grid',
  async (offset) => {
    const { world, step } = await createTestWorld();
    const build = (piece: string, x: number, z: number, turns = 0) => {
      const definition = world.objectDefinitions.get(`fixtures.${piece}`);
      const position: Vector3Tuple = [30 + offset + x, definition.size[1] / 2, z];
      world.objects.create(definition, { position, rotation: [0, turns * QUARTER_TURN, 0] });
    };
    build('wall-door', 0, 4.5);
    for (const z of [0, 3]) for (const x of [-1.5, 1.5]) build('wall', x, z, 1);
    build('wall', 0, -1.5);
    build('stairs', -0.75, 0.75, 2);
    const { c } = addNpc(world, [30, 8], { idle: (ai) => ai.moveToward(30.7 + offset, -0.8) });
    step(8);
    expect(c.pos.distanceTo(new V(30.7 + offset, 0, -0.8))).toBeLessThan(1);
  },
);

test.each(['human', 'dog'])('a %s comes upstairs after its leader, and down again', async (body) => {
  const game = await enter();
  // A dog can’t open doors.
  if (body === 'dog') openDoors(game);
  const dog = { height: 1, eyeHeight: 0.8, radius: 0.4, stepUp: 0.6 };
  (game.world.packages as PackageManager).bodies.define('dog', dog);
  const plots = PLOTS.filter(({ yaw }) => body === 'human' || yaw % (Math.PI / 2) === 0);
  const pairs = plots.map((plot) => {
    const leader = game.world.addCharacter({ team: 'blue', shirt: 0 });
    leader.placeOnGround(onPlot(plot, UPSTAIRS));
    const at = onPlot(plot, OUTSIDE);
    const follower = npcServices(game.world).spawn({ role: 'follower', team: 'blue', at });
    follower.setBody(body);
    return { plot, leader, follower };
  });
  // The grid for dogs takes a moment.
  game.step(3);
  for (const { leader, follower } of pairs) npcServices(game.world).follow(follower, leader);
  const isOnSameFloor = ({ leader, follower }: (typeof pairs)[number]): boolean =>
    Math.abs(leader.pos.y - follower.pos.y) < 0.5;
  expect(waitFor(game, pairs, 30, isOnSameFloor)).toEqual([]);
  for (const { plot, leader } of pairs) leader.placeOnGround(onPlot(plot, GROUND_FLOOR));
  expect(waitFor(game, pairs, 30, isOnSameFloor)).toEqual([]);
});

test('a leader gets out of a house past the followers', async () => {
  const game = await enter();
  const { world, player } = game;
  const exits = PLOTS.flatMap((plot) =>
    [GROUND_FLOOR, UPSTAIRS].map((room) => {
      player.input.moveY = 0;
      player.placeOnGround(onPlot(plot, room));
      const followers = [0, 1].map(() => {
        const at = onPlot(plot, OUTSIDE);
        const follower = npcServices(world).spawn({ role: 'follower', team: player.team, at });
        npcServices(world).follow(follower, player);
        return follower;
      });
      game.step(15);
      const problem = walkTo(game, onPlot(plot, OUTSIDE));
      for (const follower of followers) world.removeCharacter(follower);
      return problem;
    }),
  );
  expect(exits.filter(Boolean)).toEqual([]);
});

test.each([0.7, 1])(
  'a follower goes straight ahead of its leader on a plank %f m wide, and stops at the end',
  async (width) => {
    const { objects } = new Course().add('block', [0, 1.8, 0], [width, 0.2, 14]);
    const { world, player, step } = await createTestWorld({ mapData: { objects } });
    player.placeOnGround(new V(0, 2, 5));
    const follower = npcServices(world).spawn({ role: 'follower', team: player.team, at: new V(0, 2, 2) });
    follower.placeOnGround(new V(0.1, 2, 2.5));
    npcServices(world).follow(follower, player);
    let turns = 0;
    for (let n = 0; n < 240; n++) {
      const { yaw } = follower;
      player.input.moveY = player.pos.z > -6 ? 1 : 0;
      step();
      if (Math.abs(follower.yaw - yaw) > 1) turns++;
    }
    expect([player, follower].map(({ pos }) => pos.y)).toEqual([2, 2]);
    expect(player.pos.z).toBeLessThan(-6);
    expect(turns).toBeLessThan(5);
  },
);

test('a follower stands still beside a leader who jumps', async () => {
  const { world, step } = await createTestWorld();
  const leader = world.addCharacter({ team: 'blue', shirt: 0 });
  leader.placeOnGround(new V(0, 0, 0));
  const follower = npcServices(world).spawn({ role: 'follower', team: 'blue', at: new V(3, 0, 0) });
  npcServices(world).follow(follower, leader);
  step(1);
  const before = follower.pos.clone();
  let highest = 0;
  for (let n = 0; n < 120; n++) {
    leader.jump();
    step();
    highest = Math.max(highest, leader.pos.y);
  }
  expect(highest).toBeGreaterThan(0.5);
  expect(follower.pos.distanceTo(before)).toBeLessThan(0.1);
});

test('a follower walks steadily behind a slow leader', async () => {
  const { world, step, player } = await createTestWorld();
  player.placeOnGround(new V(0, 0, 40));
  const follower = npcServices(world).spawn({ role: 'follower', team: player.team, at: new V(0, 0, 45) });
  npcServices(world).follow(follower, player);
  player.input.moveY = 0.4;
  let starts = 0;
  for (let n = 0; n < 600; n++) {
    const { moveY } = follower.input;
    step();
    if (moveY === 0 && follower.input.moveY > 0) starts++;
  }
  expect(player.pos.z).toBeLessThan(35);
  expect(starts).toBeLessThan(12);
});

test('civilians upstairs run away from a shot, or cower', async () => {
  const game = await enter();
  const civilians = PLOTS.map((plot) => {
    const at = onPlot(plot, UPSTAIRS);
    return npcServices(game.world).spawn({ role: 'civilian', at });
  });
  game.step(1);
  for (const [n, plot] of PLOTS.entries()) {
    const { brain } = civilians[n] as Character;
    brain?.scare?.(onPlot(plot, OUTSIDE), 15);
  }
  const idle = waitFor(game, civilians, 5, ({ activity, pos }) => activity === 'cower' || pos.y < 1);
  expect(idle).toEqual([]);
});
