/*
 * Walks one character through an open building in each of its four quarter turns. All five legs
 * share a world and a player, and each walkTo has to return undefined.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { walkTo } from '#testing/routeWalker.ts';
import { kitMap } from '../../../testing/kitMap.ts';
import { openBuilding } from './openBuilding.ts';

test.each([0, 1, 2, 3])(
  'people walk into it, up to its terrace and out again (%i quarter turns)',
  (turns) => {
    const yaw = (turns * Math.PI) / 2;
    const map = kitMap((kit) => openBuilding(kit, { x: 1, z: -2, yaw, wall: 0, accent: 0 }));
    const world = new SmallWorld(map);
    const walk = { world, player: world.character(-12, 9) };
    // Half a metre from the house's middle on both axes, so it is indoors at every quarter turn.
    const inside = new V(1.5, 0, -1.5);
    const [terrace = new V()] = map.places('lookout');
    const walked = [inside, terrace, new V(9, 0, -13), terrace, inside].map((goal) => walkTo(walk, goal));
    expect(walked).toEqual(walked.map(() => undefined));
    expect(terrace.y).toBe(3);
    expect(world.problems).toEqual([]);
  },
);
