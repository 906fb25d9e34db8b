import { smoothstep } from '#core/math.ts';
import { mulberry32 } from '#core/random.ts';
import { keepLevel } from './levelGround.ts';
import type { RegionSettings } from './mapDefinition.ts';
import type { NearestCells } from './nearestCells.ts';
import type { RegionGrid } from './regionGrid.ts';
import { smoothGrid } from './smoothGrid.ts';

/** The height of the shoreline itself; the still sea lies at 0. */
export const SEA_LEVEL_SHORE = 0.35;
/** The seabed never lies deeper than this below the shoreline. */
export const MAX_DEPTH = 7.5;
export const MIN_SEABED_HEIGHT = SEA_LEVEL_SHORE - MAX_DEPTH;
/** Metres of depth per metre from land. */
const SEABED_SLOPE = 0.22;

/** Computes a city's heightfield. */
export function terrainHeights(
  grid: RegionGrid,
  regions: ReadonlyMap<string, RegionSettings>,
  seed: number,
  toSea: NearestCells,
  toLand: NearestCells,
): Float64Array {
  const { w, h, mpp, ids, sea } = grid;
  const noise = terrainNoise(seed);
  const profiles = grid.names.map((name) => terrainProfile(regions.get(name)));
  const defaultProfile = terrainProfile(undefined);
  const heights = new Float64Array(w * h);
  const banks = new Float64Array(w * h);
  for (let j = 0; j < h; j++) {
    for (let i = 0; i < w; i++) {
      // Sea cells take the values of their nearest land, so that smoothing does not pull the coast down.
      const land = toLand.sourceOf(i, j);
      const { height, roughness, bank } = (land < 0 ? undefined : profiles[ids[land] ?? 0]) ?? defaultProfile;
      const rolling = roughness === 0 ? 0 : roughness * noise(grid.centerX(i), grid.centerZ(j));
      heights[j * w + i] = height + rolling;
      banks[j * w + i] = bank;
    }
  }
  smoothGrid(heights, w, h, 3, 2);
  const levels = profiles.map(({ level, height }) => (level ? height : undefined));
  if (levels.some((level) => level !== undefined)) keepLevel(heights, grid, levels);
  smoothGrid(banks, w, h, 4, 2);

  for (let j = 0; j < h; j++) {
    for (let i = 0; i < w; i++) {
      const cell = j * w + i;
      if (ids[cell] === sea) {
        const depth = SEABED_SLOPE * toLand.distanceOf(i, j) * mpp;
        heights[cell] = SEA_LEVEL_SHORE - Math.min(depth, MAX_DEPTH);
        continue;
      }
      const inland = toSea.distanceOf(i, j) * mpp;
      const bank = banks[cell] ?? 0;
      // Beyond its bank the ground is exactly as high as its region.
      if (inland >= bank) continue;
      const base = heights[cell] ?? 0;
      heights[cell] = SEA_LEVEL_SHORE + (base - SEA_LEVEL_SHORE) * smoothstep(0, bank, inland);
    }
  }
  smoothGrid(heights, w, h, 1, 1);
  return heights;
}

function terrainProfile({
  height = 1.5,
  roughness = 0,
  beach = false,
  bank = beach ? 31 : 5,
  level = false,
}: RegionSettings = {}) {
  return { height, roughness, bank, level };
}

/** Gentle hills within ±1.75. */
function terrainNoise(seed: number): (x: number, z: number) => number {
  const random = mulberry32(seed);
  const s1 = random() * 6;
  const s2 = random() * 6;
  const s3 = random() * 6;
  const s4 = random() * 6;
  return (x, z) =>
    Math.sin(0.045 * x + s1) * Math.cos(0.05 * z + s2) +
    0.5 * Math.sin(0.11 * x + 0.09 * z + s3) +
    0.25 * Math.sin(0.23 * x - 0.19 * z + s4);
}
