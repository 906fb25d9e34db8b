// What the spawn tool's preview costs a frame among 480 building pieces, while the player looks around.
import { report, time } from '#testing/bench/measure.ts';
import { startRound } from '#testing/bench/warRound.ts';
import { HOUSE } from '#testing/pieceHouse.ts';
import { spawnRegistry } from '../catalog/spawnRegistry.ts';
import { entrySpot, placementProblem } from './placement.ts';

const PIECES = 480;
const HOUSES_PER_ROW = 3;
const HOUSE_SPACING = 16;
// Metres, in the second row of houses.
const START = { x: 17, y: 0, z: 11 };
/** A world can't hold as many lamps. */
const KIT = HOUSE.filter(([name]) => !name.startsWith('lamp'));

const { world, problems } = await startRound(1, { map: 'flat', mode: 'sandbox' });
for (let house = 0; house * KIT.length < PIECES; house++) {
  const left = HOUSE_SPACING * (house % HOUSES_PER_ROW);
  const back = HOUSE_SPACING * Math.floor(house / HOUSES_PER_ROW);
  for (const [name, [x, y, z], turns = 0] of KIT.slice(0, PIECES - house * KIT.length)) {
    const definition = spawnRegistry.get(`object:fixtures.${name}`)?.previewObject;
    const height = definition?.size[1] ?? 0;
    world.objects.create(definition, {
      position: [left + x, y + height / 2, back + z],
      rotation: [0, (turns * Math.PI) / 2, 0],
    });
  }
}

const player = world.join().character;
if (!player) throw new Error('The player has no character');
player.placeOnGround(START);
let frame = 0;
const times = spawnRegistry.list().map((entry) => {
  const preview = () => {
    frame++;
    player.yaw = Math.sin(frame / 20);
    player.pitch = 0.3 * Math.sin(frame / 13) - 0.1;
    const { base, yaw } = entrySpot(world, player, entry);
    placementProblem(world, entry, base, yaw);
  };
  return { label: entry.label, median: time(preview, { warmUp: 30, runs: 250 }).median };
});
const [slowest] = times.sort((a, b) => b.median - a.median);
report(`the slowest preview, "${slowest?.label}"`, slowest?.median ?? Number.NaN, 'ms', 0.4);
if (problems.length > 0) throw new Error(problems.join('\n'));
world.dispose();
