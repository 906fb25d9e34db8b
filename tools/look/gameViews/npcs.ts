// NPCs left to themselves, as picture series: a firefight, civilians who flee from it, and a bear on the hunt.
import { Course } from '#testing/obstacleCourse.ts';
import { gameView } from '../gameView.ts';

const SHEET = { columns: 3, size: [640, 360], preferences: { graphicsPreset: 'low' } } as const;

const { objects } = new Course()
  .add('block', [21, 0, -24], [1, 2.4, 4])
  .add('block', [39, 0, -17], [1, 2.4, 4])
  .add('block', [30, 0, -28], [4, 2.4, 1]);

export default [
  gameView('npc-firefight', { ...SHEET, mapData: { objects } }, async (game, capture) => {
    await game.evaluate(({ services: { npc, factions } }) => {
      for (const team of ['red', 'blue']) factions.define(team);
      factions.setRelationship('red', 'blue', 'hostile');
      for (const z of [-14, -17, -20]) {
        const role = 'soldier';
        npc.spawn({ role, team: 'red', shirt: 0xc0392b, at: { x: 19, y: 0, z }, heading: -Math.PI / 2 });
        npc.spawn({
          role,
          team: 'blue',
          shirt: 0x3d6fb3,
          at: { x: 41, y: 0, z: z - 6 },
          heading: Math.PI / 2,
        });
      }
    });
    for (let second = 1; second <= 9; second++) {
      await game.step(1);
      await capture(`${second} s`, { from: [13, 4, -11], to: [30, 0, -22], fov: 45 });
    }
  }),

  gameView('npc-panic', SHEET, async (game, capture) => {
    const camera = { from: [30, 4, -6], to: [30, 0.5, -20], fov: 50 } as const;
    await game.evaluate(({ services: { npc }, player, equip }) => {
      player.placeOnGround({ x: 30, y: 0, z: -13 });
      equip(player, 'rifle');
      for (let n = 0; n < 7; n++) {
        const at = { x: 24 + 2 * n, y: 0, z: -18 - (n % 3) };
        npc.spawn({
          role: n === 3 ? 'hostage' : 'civilian',
          at,
          brain: { profile: { fleeDistance: [9, 14] } },
        });
      }
    });
    await game.step(1);
    await capture('calm', camera);
    await game.evaluate(({ player, V }) => void player.attackAt(new V(30, 40, -30)));
    for (const seconds of [0.3, 0.7, 1, 2, 16]) {
      await game.step(seconds);
      await capture(`+${seconds} s`, camera);
    }
  }),

  gameView('npc-bear', SHEET, async (game, capture) => {
    await game.evaluate(({ services: { npc }, player }) => {
      player.placeOnGround({ x: -40, y: 0, z: 40 });
      npc.spawn({ role: 'bear', at: { x: 22, y: 0, z: -20 } });
      npc.release(npc.spawn({ role: 'civilian', at: { x: 32, y: 0, z: -20 }, heading: Math.PI / 2 }));
    });
    for (const seconds of [0.7, 0.7, 0.7, 0.7, 1.5, 3]) {
      await game.step(seconds);
      await capture(`+${seconds} s`, { from: [31, 2.5, -10], to: [31, 0.8, -20], fov: 55 });
    }
  }),

  gameView('npc-war', { ...SHEET, map: 'city', mode: 'war' }, async (game, capture) => {
    // Simulates until a soldier on foot has fired after the first 40 seconds, and watches that one.
    const id = await game.evaluate(({ world }) => {
      let shooter: number | undefined;
      world.events.on('shot', ({ character }) => {
        if (world.time > 40) shooter = character.id;
      });
      while (shooter === undefined) world.simulate(1 / 30);
      return shooter;
    });
    const { x, y, z, yaw } = await game.evaluate(({ world }, id) => {
      const soldier = world.characters.find((character) => character.id === id);
      if (!soldier) throw new Error('The soldier is gone');
      return { ...soldier.pos, yaw: soldier.yaw };
    }, id);
    const along = (metres: number, up: number) =>
      [x + metres * Math.sin(yaw), y + up, z + metres * Math.cos(yaw)] as const;
    for (let second = 1; second <= 6; second++) {
      await game.step(1);
      await capture(`+${second} s`, { from: along(7, 4), to: along(-12, 0), fov: 55 });
    }
  }),
];
