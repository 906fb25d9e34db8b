import { expect, it, test } from 'vitest';
import { sessionFields } from '#content/definitions/session/sessionSettings.ts';
import { V } from '#core/vector.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import { GameMode } from './gameMode.ts';

/** A world running the mode on a map with spawn points in a row, 5 m from its centre. */
function play(Mode: typeof GameMode, spots = 11, options = {}): SmallWorld {
  const world = new SmallWorld(
    kitMap((kit) => {
      for (let n = 0; n < spots; n++) kit.spot({ x: n - 5, z: 5 });
    }),
  );
  world.modes = { mode: Mode };
  world.reset(options);
  return world;
}

it('starts the day at the hour that its setup chooses, and keeps it constant otherwise', () => {
  class Night extends GameMode {
    override setup(): void {
      this.dayNight = true;
      this.startHour = 22;
    }
  }
  const { daylight } = play(Night);
  expect([daylight.running, daylight.hour]).toEqual([true, 22]);
  expect(play(GameMode).daylight.running).toBe(false);
});

it('hears the events that it emits itself', () => {
  const heard: unknown[] = [];
  class Race extends GameMode {
    override setup(): void {
      this.listen('lapDone' as 'race.lapDone', (lap) => heard.push(lap));
      this.world.events.emit('lapDone' as never, 3 as never);
    }
  }
  play(Race);
  expect(heard).toEqual([3]);
});

it("spawns players far apart, facing the map's centre", () => {
  const world = play(GameMode);
  const others = ['Ann', 'Bob'].map((name) => world.join({ name }));
  const [you, ann, bob] = world.characters;
  expect([you, ann, bob].map((body) => Math.round(body!.pos.x))).toEqual([-5, 5, 4]);
  const look = ann!.lookDir(new V());
  expect(look.x / look.z).toBeCloseTo(ann!.pos.x / ann!.pos.z);
  expect([ann?.team, ann?.name, ann?.participant]).toEqual(['player-2', 'Ann', others[0]]);
  world.mode?.join?.(others[0]!);
  expect(world.characters.length).toBe(3);
});

it('spawns players beside a vehicle that stands at their spawn point', () => {
  const world = new SmallWorld(
    kitMap((kit) => {
      kit.spot({ x: 5, z: 5 });
      // The side to which the tank would push them.
      kit.box(6.8, 1, 5, 0.4, 2, 8, { solid: true });
    }),
  );
  world.modes = { mode: GameMode };
  world.reset({});
  const tank = world.tank(4.8, 5);
  world.join();
  const { x, z } = world.characters.at(-1)!.pos;
  expect(Math.hypot(x - 5, z - 5)).toBeLessThan(4);
  expect(tank.hitTest(new V(x, 1, z))).toBe(false);
});

it('finds open ground at the centre of a map without spawn points', () => {
  const world = new SmallWorld(
    kitMap((kit) => {
      kit.solid(0, 0, 20, 20, 0, 0, 3);
    }),
  );
  world.modes = { mode: GameMode };
  world.reset();
  const { x, y, z } = world.player!.pos;
  expect([world.problems, world.nav.walkable(x, z, y)]).toEqual([[], true]);
  expect(Math.max(Math.abs(x), Math.abs(z))).toBeGreaterThan(10);
});

test.each([
  [{}, { modelId: 'suit' }, 'suit', true],
  [{}, { modelId: 'constructor' }, undefined, false],
  [{ playerModel: 'shirt' }, {}, 'shirt', true],
  [{ settings: { customModels: false } }, { modelId: 'suit' }, undefined, false],
])(
  'with the options %j and the preferences %j, characters look like %s',
  (options, prefs, modelId, isCustom) => {
    const world = play(GameMode, 1, options);
    world.leave(world.participants[0]!);
    const { character } = world.join({ local: true, prefs });
    expect(character?.customModel).toBe(isCustom);
    if (modelId) expect(character?.modelId).toBe(modelId);
  },
);

it("has its own copy of the host's settings", () => {
  class Lives extends GameMode {
    static override readonly settings = { rules: { lives: 3, kept: true } };
    static override readonly sessionFields = [
      { id: 'lives', label: 'Lives', type: 'number', path: 'rules.lives', min: 1, max: 9 },
      { id: 'customModels', label: 'Models', type: 'boolean', path: 'models', default: false },
    ];
  }
  const { mode } = play(Lives, 1, { settings: { lives: 50, constructor: 1 } });
  expect((mode as Lives).settings).toEqual({ rules: { lives: 9, kept: true }, models: false });
  expect([Lives.settings.rules.lives, sessionFields(Lives).length]).toEqual([3, 2]);
  class Tired extends GameMode {
    static override readonly stamina = { run: {} };
  }
  expect(() => play(Tired)).toThrow('Unknown stamina section: run');
});

it('provides its services until its round ends', () => {
  const world = play(GameMode);
  const mode = world.mode as GameMode;
  const [you] = world.participants;
  expect([mode.game, mode.game.time, mode.game.playing]).toEqual([mode.game, 0, false]);
  expect([
    mode.resultFor(you!),
    mode.endScreen('draw', null, you),
    mode.endScreen('win', null, you).title,
  ]).toEqual([null, { title: 'Round over', text: 'Click or press R for the menu.' }, 'You win']);
  const heard: string[] = [];
  mode.listen('simulationStep', () => heard.push('always'));
  mode.listen('simulationStep', () => heard.push('once'))();
  mode.listen('simulationStep', () => {
    throw new Error('deaf');
  });
  world.simulate(0.01);
  expect([heard, mode.unsubscribe.length]).toEqual([['always'], 2]);
  world.reset();
  world.simulate(0.01);
  expect(heard).toEqual(['always']);
  expect(() => mode.game.time).toThrow('Mode API belongs to an inactive round');
  expect([mode.game.version, world.problems]).toEqual([1, ['A listener of "simulationStep" failed: deaf']]);
});

it('disposes everything, whatever fails on the way', () => {
  const world = play(GameMode);
  const mode = world.mode as GameMode;
  const { game } = mode;
  const heard: unknown[] = [];
  mode._runtime.dispose = () => {
    throw new Error('a script went on');
  };
  mode.listen('simulationStep', (step) => heard.push(step));
  expect(() => mode.dispose()).toThrow('a script went on');
  world.simulate(0.01);
  expect(heard).toEqual([]);
  expect(() => game.time).toThrow('Mode API belongs to an inactive round');
});
