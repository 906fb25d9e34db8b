import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, it } from 'vitest';
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import { createOnMap } from '#game/createWorld.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { Participant } from '../participant.ts';

const BOX = { label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'dynamic', mass: 1 } };

/** Creates some of everything, and cleans up nothing. */
class Messy extends GameMode {
  heard = 0;
  override setup(): void {
    const { world } = this;
    this.listen('simulationStep', () => this.heard++);
    for (let n = 0; n < 5; n++) {
      const person = world.addCharacter({ team: `team-${n % 2}`, shirt: 0 });
      person.placeOnGround(new V(n * 2 - 4, 0, 4));
      person.inv.addNew('glock');
      person.input.moveY = 1;
      world.paths.request(0, 0, n, 8, () => this.heard++, { actor: person });
    }
    const group = this.game.resources.create('mess');
    group.track(world.objects.create(BOX, { position: [3, 2, -3] }));
    group.values.define('best', { type: 'reference', default: world.characters[0] });
    group.every('beat', 0.1, () => this.heard++);
    group.listen('simulationStep', () => this.game.defer(() => this.heard++));
    world.pickups.spawnItems([makeItem('rifle')], new V(-3, 0, -3));
    world.factions.define('outlaws', { default: 'hostile' });
    world.lighting.configure({ sun: 2 });
  }
  override join(participant: Participant): void {
    super.join(participant);
    participant.data.body = participant.character;
    this.world.inventoryService?.inspect(participant);
  }
}

const timers = (): number => process.getActiveResourcesInfo().filter((kind) => kind === 'Timeout').length;

it('plays a hundred rounds without leaks', async () => {
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as () => void;
  const problems: string[] = [];
  const map = kitMap((kit) => {
    kit.solid(5, 0, 2, 2, 0, 0, 3);
    kit.spot({ x: 0, z: 0 });
  });
  map.def.props = { count: 5, mix: { crate: 1 } };
  const world = await createOnMap(map, { guard: new Guard((text) => problems.push(text)) });
  world.modes = { messy: Messy };
  world.state = 'play';
  const friend = world.join({ name: 'Ann', local: true });

  const before = timers();
  const gone: WeakRef<object>[] = [];
  const counts = new Set<string>();
  const memory: number[] = [];
  const play = (): void => {
    world.reset();
    const guest = world.join({ name: 'Guest' });
    for (let step = 0; step < 10; step++) world.simulate(0.05);
    world.characters[0]?.die();
    world.leave(guest);
    world.simulate(0.05);
    gone.push(...[world.mode!, guest, friend.character!, ...world.characters].map((one) => new WeakRef(one)));
    counts.add(`${world.characters.length} ${world.scene.children.length} ${world.physics?.props.length}`);
    world.endMatch('win', 'team-0');
    world.clearRound();
    world.simulate(0.05);
    // The membership cache only drops removed characters when it is queried.
    expect(world.hasCharacter(undefined)).toBe(false);
    counts.add(`${world.scene.children.length} ${world.controllers.length} ${world.pickups.list.length}`);
  };
  for (let round = 0; round < 100; round++) {
    play();
    if (round % 50 !== 49) continue;
    await new Promise((resolve) => setTimeout(resolve, 0));
    // Buffers only count as freed once the next garbage collection starts.
    collect();
    collect();
    memory.push(process.memoryUsage().arrayBuffers + process.memoryUsage().heapUsed);
  }
  expect(problems).toEqual([]);
  expect([...counts]).toEqual(['6 8 5', '0 0 0']);
  expect(gone.filter((one) => one.deref()).length).toBe(0);
  // One of the test runner's own may have ended meanwhile.
  expect(timers()).toBeLessThanOrEqual(before);
  expect(memory[1]! - memory[0]!).toBeLessThan(1_000_000);
  world.dispose();
});
