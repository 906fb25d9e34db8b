// Imports a map at the triangle limit on the built worker, with textures and a door to fit.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { MAX_TRIANGLES } from '#content/documents/meshGeometry.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { report, timeAsync } from '#testing/bench/measure.ts';
import { brush, bspFile, type Face, PLAYER_START } from '#testing/source/bspFile.ts';
import { MAP_LIMIT, validate } from '../mapText.ts';
import { MIB } from '../sizeLimit.ts';
import { importInWorker } from './importInWorker.ts';

/**
 * The faces lie on a grid of 250 by 250 cells. From n = 62,500 on, `% SIDE` starts the grid again,
 * so further faces would repeat earlier positions.
 */
const SIDE = 250;
/**
 * Six box sides of two triangles each. They are taken off the world's share, so that world and
 * door together reach the limit without passing it.
 */
const DOOR_TRIANGLES = 12;
/**
 * One name for each stock texture, with `concrete` reached as the fallback, so that the import
 * embeds all six stock images.
 */
const MATERIALS = ['brick', 'concrete', 'metal', 'plaster', 'tile', 'wood'];

/** Irregular coordinates, so that the saved numbers have their full length. */
const point = (x: number, y: number): Vector3Tuple => [x * 37.31, y * 41.77, 9 * Math.sin(x * 1.3 + y * 0.7)];

const world = Array.from({ length: (MAX_TRIANGLES - DOOR_TRIANGLES) / 2 }, (_, n): Face => {
  const [x, y] = [n % SIDE, Math.floor(n / SIDE) % SIDE];
  const points = [point(x, y), point(x, y + 1), point(x + 1, y + 1), point(x + 1, y)];
  // As 6 divides 24, the remainder by 24 settles the folder too, which gives 24 materials: n = 25
  // becomes `concrete/wall1`.
  return { points, material: `${MATERIALS[n % MATERIALS.length]}/wall${n % 24}` };
});
const door = { classname: 'func_door_rotating', model: '*1', origin: '500 500 70' };
/**
 * The box starts at x = 0, so the door entity's origin lies on the panel's edge and not at its
 * middle.
 */
const models = [brush([0, -1, -54], [48, 1, 54], 'wood')];

const dist = resolve(import.meta.dirname, '../../../../dist');
const folder = mkdtempSync(join(tmpdir(), 'zembrick-bench-'));
const job = { path: join(folder, 'a.bsp'), roots: [], stockFolder: join(dist, 'assets/textures/creator') };
writeFileSync(job.path, bspFile({ world, models, entities: [PLAYER_START, door] }));
// An import doesn't keep its process running.
const running = setInterval(() => {}, 1000);
try {
  let text = '';
  // Each run starts a new worker, so loading its modules is part of the time. `text` keeps the
  // result of the last run for the measurements below.
  const importing = await timeAsync(
    async () => ({ text } = await importInWorker(join(dist, 'js/desktop/importWorker.js'), job)),
    { runs: 3, warmUp: 0 },
  );
  report(`importing ${MAX_TRIANGLES} triangles`, importing.median, 'ms', 3000);
  report('  size of the map file', Buffer.byteLength(text) / MIB, 'MiB', MAP_LIMIT.bytes / MIB);
  const checking = await timeAsync(() => validate(text), { runs: 1, warmUp: 0 });
  report('  validating it for a save', checking.median, 'ms');
} finally {
  // Left running, the interval would keep the process alive for good, also after a failed import.
  clearInterval(running);
  rmSync(folder, { recursive: true });
}
