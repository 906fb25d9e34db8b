import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import { createOnMap } from '#game/createWorld.ts';
import type { World } from '#game/world/world.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { doing, Follower, type Script } from './script.ts';

const STEP = 1 / 60;
/** Steps between two entries. */
const EVERY = 6;

/** One moment of a walk. */
export interface Moment {
  readonly t: number;
  /** The line of the script. */
  readonly line: number;
  readonly doing: string;
  readonly pos: V;
  /** Metres. */
  readonly bodyHeight: number;
  readonly stamina: number;
  /** What they stand on, and the ground below it. */
  readonly ground: number;
  readonly terrain: number;
  readonly water: number;
}

export interface Walk {
  readonly moments: readonly Moment[];
  readonly problems: readonly string[];
}

/** Lets somebody follow a script in a whole world, and writes down how it went. */
export async function walk(map: BuiltMap, { x, z, yaw, lines }: Script): Promise<Walk> {
  const problems: string[] = [];
  const world = await createOnMap(map, { guard: new Guard((message) => problems.push(message)) });
  const person = world.addCharacter({ team: 'neutral', shirt: 0xffffff });
  person.placeOnGround(new V(x, Infinity, z).setY(100));
  person.yaw = yaw;
  const follower = new Follower(person, lines);
  world.controllers = [follower];
  const moments: Moment[] = [];
  for (let step = 0; !follower.isDone; step++) {
    world.simulate(STEP);
    if (step % EVERY === 0) moments.push(momentOf(world, follower));
  }
  world.dispose();
  return { moments, problems };
}

function momentOf(world: World, { c, line }: Follower): Moment {
  const { x, y, z } = c.pos;
  return {
    t: world.time,
    line,
    doing: doing(c),
    pos: c.pos.clone(),
    bodyHeight: c.bodyHeight,
    stamina: c.stamina,
    ground: world.groundHeight(x, z, y),
    terrain: world.map.heightAt(x, z),
    water: world.waveHeight(x, z),
  };
}
