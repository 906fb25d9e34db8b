// The stock textures that stand in for an imported map's missing ones. One repeat usually covers about 3 m.
import type { AssetGenerator } from '../generator.ts';
import { bevel, cellAt, dot, inJoint, lattice, noise, paintTexture } from './tiling.ts';

function brick(): Uint8Array {
  const [columns, rows] = [10, 24];
  const [tone, mottle] = [lattice(1, columns, rows), noise(2, 64)];
  return paintTexture((u, v) => {
    const cell = cellAt(u, v, columns, rows, 0.5);
    if (inJoint(cell, 3)) return ['stone', cell.lit ? 1 : 0.85];
    const firing = tone(cell.column, cell.row);
    const color = firing < -0.75 ? 'brickDark' : firing > 0.85 ? 'clay' : 'brick';
    return [color, 1 + 0.05 * firing + 0.025 * mottle(u, v) + bevel(cell, 6)];
  });
}

/** Cast panels with tie holes. */
function concrete(): Uint8Array {
  const [tone, clouds, sand] = [lattice(3, 2, 2), noise(4, 7), noise(5, 90)];
  return paintTexture((u, v) => {
    const cell = cellAt(u, v, 2, 2);
    if (inJoint(cell, 2)) return ['concreteDark', 1];
    const surface = 0.025 * tone(cell.column, cell.row) + 0.025 * clouds(u, v) + 0.012 * sand(u, v);
    const hole = dot(cell.insetX - 72, cell.insetY - 72, 7);
    return ['concrete', 1 + surface + bevel(cell, 5) - 0.25 * hole];
  });
}

/** Brushed, riveted plates. */
function metal(): Uint8Array {
  const [tone, brushing] = [lattice(6, 2, 4), noise(7, 6, 256)];
  return paintTexture((u, v) => {
    const cell = cellAt(u, v, 2, 4, 0.5);
    if (inJoint(cell, 2)) return ['slateDark', 1];
    const [dx, dy] = [((cell.insetX + 4) % 52) - 26, cell.insetY - 20];
    const rivet = 0.36 * dot(dx, dy, 4.5) - 0.24 * dot(dx, dy, 6.5);
    const surface = 0.04 * tone(cell.column, cell.row) + 0.018 * brushing(u, v);
    return ['steel', 0.92 + surface + bevel(cell, 6) + rivet];
  });
}

/** Trowel marks: bands of warped noise with one crisp edge. */
function plaster(): Uint8Array {
  const [strokes, warp, grain] = [noise(8, 9, 13), noise(9, 31), noise(10, 128)];
  return paintTexture((u, v) => {
    const layer = (2 + 1.2 * strokes(u, v) + 0.3 * warp(u, v)) % 1;
    return ['cream', 0.95 + 0.03 * layer + 0.01 * grain(u, v)];
  });
}

function tile(): Uint8Array {
  const [tone, glaze] = [lattice(11, 8, 8), noise(12, 24)];
  return paintTexture((u, v) => {
    const cell = cellAt(u, v, 8, 8);
    if (inJoint(cell, 2.5)) return ['stoneDark', 1.1];
    const color = (cell.column + cell.row) % 2 === 0 ? 'white' : 'mist';
    return [color, 0.92 + 0.02 * tone(cell.column, cell.row) + 0.012 * glaze(u, v) + bevel(cell, 7)];
  });
}

/** Nailed planks. */
function wood(): Uint8Array {
  const [columns, rows] = [2, 16];
  const [tone, figure, fibres] = [lattice(13, columns, rows), noise(14, 5, 40), noise(15, 12, 320)];
  return paintTexture((u, v) => {
    const cell = cellAt(u, v, columns, rows, 0.375);
    if (inJoint(cell, 1.5)) return ['timberDark', 0.8];
    const plank = tone(cell.column, cell.row);
    // Each plank shows another part of the grain.
    const along = u + plank + 1;
    const grain = 0.03 * Math.sin(9 * figure(along, v)) + 0.02 * fibres(along, v);
    const nail = dot(cell.insetX - 14, cell.insetY - 17, 2.5);
    return ['timber', 0.96 + 0.07 * plank + grain + bevel(cell, 4) - 0.4 * nail];
  });
}

export default Object.fromEntries(
  Object.entries({ brick, concrete, metal, plaster, tile, wood }).map(([name, paint]) => [
    `textures/creator/${name}.png`,
    paint,
  ]),
) satisfies AssetGenerator;
