// A map document's terrain heightmap, with its validation and expansion.
import type { Bounds } from '#core/bounds.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

/** The surfaces that a document may name, in the order of the Studio's list. */
export const TERRAIN_SURFACES = Object.freeze(['plain', 'grass', 'sand', 'dirt', 'rock', 'snow'] as const);
export type TerrainSurface = (typeof TERRAIN_SURFACES)[number];

export interface TerrainGrid {
  /** Samples along x and z. */
  width: number;
  depth: number;
  /** Metres between two samples. */
  cell: number;
  /** Position of the first sample; heights are relative to its y. */
  origin: Vector3Tuple;
  /** Row-major: columns along +x, rows along +z. */
  heights: number[];
  surface?: TerrainSurface;
  /** Metres per texture repeat; defaults to 4. */
  textureScale?: number;
  /** One surface per sample, applied to the cell that starts there. */
  paint?: TerrainSurface[];
}

/** The terrain and the map bounds, which expansion changes together. */
export interface Land {
  bounds: Bounds;
  terrain: TerrainGrid;
}

/** Cells to add at each edge; north is −z. `height` is the world height of the new samples. */
export interface Expansion {
  west?: number;
  east?: number;
  north?: number;
  south?: number;
  height?: number;
}

export type ExpandCommand = { action: 'terrain.expand' } & Required<Expansion>;

const MAX_EXPANDED_SAMPLES = 262_144;

export const isTerrainSurface = (value: unknown): value is TerrainSurface =>
  (TERRAIN_SURFACES as readonly unknown[]).includes(value);

export function validateTerrainStyle(grid: unknown): void {
  const { surface, textureScale, paint, heights } = fieldsOf(grid);
  if (surface !== undefined && !isTerrainSurface(surface)) throw new Error('Unknown terrain surface');
  if (
    textureScale !== undefined &&
    !(typeof textureScale === 'number' && textureScale >= 0.25 && textureScale <= 128)
  ) {
    throw new Error('Texture scale must be .25–128 meters');
  }
  if (
    paint !== undefined &&
    !(
      Array.isArray(paint) &&
      Array.isArray(heights) &&
      paint.length === heights.length &&
      paint.every(isTerrainSurface)
    )
  ) {
    throw new Error('Invalid terrain paint grid');
  }
}

/** Returns the sample counts along x and z after an expansion; throws if it is invalid. */
export function expandedSize(
  { width, depth }: TerrainGrid,
  { west = 0, east = 0, north = 0, south = 0, height = 0 }: Expansion,
): { width: number; depth: number } {
  const edges = [west, east, north, south];
  if (
    !edges.every((cells) => Number.isInteger(cells) && cells >= 0 && cells <= 256) ||
    !Number.isFinite(height) ||
    edges.every((cells) => cells === 0)
  ) {
    throw new Error('Expansion needs 1–256 cells on at least one edge');
  }
  const grown = { width: width + west + east, depth: depth + north + south };
  if (grown.width * grown.depth > MAX_EXPANDED_SAMPLES) {
    throw new Error('Expanded terrain exceeds 262144 samples');
  }
  return grown;
}

/** Returns the expanded terrain; existing samples keep their world positions. */
export function expandTerrain({ terrain }: Pick<Land, 'terrain'>, expansion: Expansion): Land {
  const { width, depth } = expandedSize(terrain, expansion);
  const { west = 0, north = 0, height = 0 } = expansion;
  const { cell } = terrain;
  const [x, y, z] = terrain.origin;
  const grown: TerrainGrid = {
    ...terrain,
    width,
    depth,
    origin: [x - west * cell, y, z - north * cell],
    heights: grow(terrain.heights, height - y),
  };
  if (terrain.paint) grown.paint = grow(terrain.paint, terrain.surface ?? 'plain');
  return { terrain: grown, bounds: gridBounds(grown) };

  function grow<Sample>(samples: readonly Sample[], added: Sample): Sample[] {
    const all = new Array<Sample>(width * depth).fill(added);
    for (let row = 0; row < terrain.depth; row++) {
      const from = row * terrain.width;
      const to = (row + north) * width + west;
      for (let column = 0; column < terrain.width; column++)
        all[to + column] = samples[from + column] as Sample;
    }
    return all;
  }
}

/** The rectangle that a grid covers. */
export function gridBounds({ origin, width, depth, cell }: TerrainGrid): Bounds {
  const [minX, , minZ] = origin;
  return { minX, maxX: minX + (width - 1) * cell, minZ, maxZ: minZ + (depth - 1) * cell };
}

/** The command that expands the terrain to cover a brush; undefined when it already does. */
export function landExtension(
  land: Land,
  { x, z, radius = 6, height = 0 }: { x: number; z: number; radius?: number; height?: number },
): ExpandCommand | undefined {
  if (![x, z, radius, height].every(Number.isFinite) || radius <= 0 || radius > 256) {
    throw new Error('Invalid land extension brush');
  }
  const { bounds, terrain } = land;
  const missing = (metres: number) => Math.max(0, Math.ceil(metres / terrain.cell));
  const command: ExpandCommand = {
    action: 'terrain.expand',
    west: missing(bounds.minX - x + radius),
    east: missing(x + radius - bounds.maxX),
    north: missing(bounds.minZ - z + radius),
    south: missing(z + radius - bounds.maxZ),
    height,
  };
  if (command.west + command.east + command.north + command.south === 0) return undefined;
  // Check the size limit here, before any geometry is built.
  expandedSize(terrain, command);
  return command;
}
