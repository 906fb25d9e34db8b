// Unattended rounds of the bundled war: who wins, whether points change hands, and what is logged.
// `node --import tsx testing/bench/warRounds.bench.ts 3` plays only seed 3, and draws it into look/war-plan.svg.
import { mkdirSync, writeFileSync } from 'node:fs';
import { cssColor } from '#core/cssColor.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { report } from './measure.ts';
import { startWar } from './warRound.ts';

const STEP_SECONDS = 1 / 30;
const seeds = process.argv[2] ? process.argv[2].split(',').map(Number) : [1, 2, 3, 4, 5, 6, 7, 8, 9, 10];

for (const seed of seeds) {
  const { world, problems } = await startWar(seed, { points: 200 });
  const trails = new Map<Character, string[]>();
  const tally = { deaths: 0, changes: 0, firstShot: Infinity };
  world.events.on('died', () => tally.deaths++);
  world.events.on('shot', () => {
    tally.firstShot = Math.min(tally.firstShot, world.time);
  });
  const owners = new Map<string, string>();
  while (world.result === null) {
    world.simulate(STEP_SECONDS);
    if (world.tick % 15 !== 0) continue;
    for (const { id, owner } of world.status(undefined).places as { id: string; owner?: string }[]) {
      if (owner && (owners.get(id) ?? owner) !== owner) tally.changes++;
      if (owner) owners.set(id, owner);
    }
    for (const character of world.characters.filter(({ alive }) => alive)) {
      const trail = trails.get(character) ?? [];
      trail.push(`${character.pos.x.toFixed(1)},${character.pos.z.toFixed(1)}`);
      trails.set(character, trail);
    }
  }
  const score = (world.status(undefined).sides as { label: string; points: number }[]).map(
    ({ label, points }) => `${label} ${points}`,
  );
  console.log(
    `  seed ${seed}: ${score.join(' : ')} after ${world.time.toFixed(0)} s; first shot at ${tally.firstShot.toFixed(0)} s, ` +
      `${tally.deaths} deaths, ${tally.changes} points changed hands`,
  );
  report('  problems', problems.length, '', 0);
  for (const problem of problems.slice(0, 5)) console.log(`    ${problem}`);
  if (seeds.length === 1) drawPlan(world, trails);
  world.dispose();
}

/** The city's solids, every character's path, and a cross where it died. */
function drawPlan({ map }: World, trails: ReadonlyMap<Character, readonly string[]>): void {
  const { minX, minZ, maxX, maxZ } = map.bounds;
  const solids = map.solidIndex
    .within(minX, minZ, maxX, maxZ)
    .map(
      ({ rect: { cx, cz, ux, uz, halfLen, halfWid } }) =>
        `<path d="M${cx - ux * halfLen},${cz - uz * halfLen}L${cx + ux * halfLen},${cz + uz * halfLen}" stroke="#ccc" stroke-width="${2 * halfWid}"/>`,
    );
  const paths = [...trails].map(([{ alive, shirt, team }, points]) => {
    const color = team === 'neutral' ? '#5b8a3c' : cssColor(shirt);
    const cross = alive ? '' : `<path d="M${points.at(-1)}m-2,-2l4,4m0,-4l-4,4" stroke="#000"/>`;
    return `<polyline points="${points.join(' ')}" fill="none" stroke="${color}" stroke-width="0.6"/>${cross}`;
  });
  const view = `${minX} ${minZ} ${maxX - minX} ${maxZ - minZ}`;
  mkdirSync('look', { recursive: true });
  writeFileSync(
    'look/war-plan.svg',
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${view}" style="background:#fff">${solids.join('')}${paths.join('')}</svg>`,
  );
}
