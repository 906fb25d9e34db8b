import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import { createOnMap } from '#game/createWorld.ts';
import type { World } from '#game/world/world.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { activity, type Script, ScriptController } from './script.ts';

const STEP_SECONDS = 1 / 60;
const STEPS_PER_SAMPLE = 6;

/** One sample of a walk. */
export interface Sample {
  readonly t: number;
  /** Index of the script line. */
  readonly line: number;
  readonly activity: string;
  readonly pos: V;
  /** In metres. */
  readonly bodyHeight: number;
  readonly stamina: number;
  /** Height of the supporting surface; below, of the terrain under it. */
  readonly ground: number;
  readonly terrain: number;
  readonly water: number;
}

export interface Walk {
  readonly samples: readonly Sample[];
  readonly problems: readonly string[];
}

/** Runs a script on a character in a full world and records the samples. */
export async function walk(map: BuiltMap, { x, z, yaw, lines }: Script): Promise<Walk> {
  const problems: string[] = [];
  const world = await createOnMap(map, { guard: new Guard((message) => problems.push(message)) });
  const character = world.addCharacter({ team: 'neutral', shirt: 0xffffff });
  character.placeOnGround(new V(x, Infinity, z).setY(100));
  character.yaw = yaw;
  const controller = new ScriptController(character, lines);
  world.controllers = [controller];
  const samples: Sample[] = [];
  for (let step = 0; !controller.isDone; step++) {
    world.simulate(STEP_SECONDS);
    if (step % STEPS_PER_SAMPLE === 0) samples.push(takeSample(world, controller));
  }
  world.dispose();
  return { samples, problems };
}

function takeSample(world: World, { c, line }: ScriptController): Sample {
  const { x, y, z } = c.pos;
  return {
    t: world.time,
    line,
    activity: activity(c),
    pos: c.pos.clone(),
    bodyHeight: c.bodyHeight,
    stamina: c.stamina,
    ground: world.groundHeight(x, z, y),
    terrain: world.map.heightAt(x, z),
    water: world.waveHeight(x, z),
  };
}
