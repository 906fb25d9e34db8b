import type { Bounds } from '#core/bounds.ts';
import { smoothstep } from '#core/math.ts';
import type { EditorCommand } from './editorCommand.ts';
import { type ExpandCommand, expandedSize, expandTerrain, type Land, landExtension } from './terrainGrid.ts';

const HEIGHT_EPSILON = 1e-8;

const copyLand = ({ bounds, terrain }: Land): Land => ({
  bounds: { ...bounds },
  terrain: {
    ...terrain,
    origin: [...terrain.origin],
    heights: terrain.heights.slice(),
    ...(terrain.paint && { paint: terrain.paint.slice() }),
  },
});

/**
 * A freehand stroke that raises land out of the sea, expanding the map as needed. It works on a copy; the document
 * changes only when the stroke's command is executed.
 */
export class LandDrawStroke {
  readonly original: Land;
  data: Land;
  readonly radius: number;
  /** World height of the land. */
  readonly height: number;
  /** The fraction of the edge that slopes. */
  readonly softness: number;
  /** World height of the terrain that expansion adds. */
  readonly seabed: number;
  #last: { x: number; z: number } | undefined;

  constructor(land: Land, { radius = 6, height = 2, softness = 1 } = {}) {
    if (!(radius > 0 && radius <= 128 && Number.isFinite(height) && softness >= 0 && softness <= 1)) {
      throw new Error('Invalid land drawing brush');
    }
    this.original = copyLand(land);
    this.data = copyLand(land);
    this.radius = radius;
    this.height = height;
    this.softness = softness;
    this.seabed = Math.min(-8, height - 4);
  }

  /** Draws from the previous point to this one; returns whether the terrain changed. */
  stamp(x: number, z: number): boolean {
    requirePoint(x, z);
    const from = this.#last ?? { x, z };
    const stride = Math.max(0.35 * this.radius, 0.5 * this.data.terrain.cell);
    const steps = Math.max(1, Math.ceil(Math.hypot(x - from.x, z - from.z) / stride));
    let changed = false;
    for (let step = 1; step <= steps; step++) {
      const fraction = step / steps;
      const at = { x: from.x + (x - from.x) * fraction, z: from.z + (z - from.z) * fraction };
      if (this.stampPoint(at.x, at.z)) changed = true;
      this.#last = at;
    }
    return changed;
  }

  stampPoint(x: number, z: number): boolean {
    requirePoint(x, z);
    const growth = landExtension(this.data, { x, z, radius: this.radius, height: this.seabed });
    if (growth) {
      const grown = { ...this.data, ...expandTerrain(this.data, growth) };
      // The whole stroke must fit in a single expansion of the original map.
      expandedSize(this.original.terrain, this.expansion(grown.bounds));
      this.data = grown;
    }
    return this.#raise(x, z) || growth !== undefined;
  }

  #raise(x: number, z: number): boolean {
    const { width, depth, cell, origin, heights } = this.data.terrain;
    const edge = 0.25 * this.radius * this.softness;
    const top = this.height - origin[1];
    const bottom = this.seabed - origin[1];
    const first = (at: number) => Math.max(0, Math.ceil((at - this.radius) / cell));
    const last = (at: number, samples: number) =>
      Math.min(samples - 1, Math.floor((at + this.radius) / cell));
    const localX = x - origin[0];
    const localZ = z - origin[2];
    let rose = false;
    for (let row = first(localZ); row <= last(localZ, depth); row++) {
      for (let column = first(localX); column <= last(localX, width); column++) {
        const distance = Math.hypot(column * cell - localX, row * cell - localZ);
        if (distance > this.radius) continue;
        const weight = edge === 0 ? 1 : smoothstep(0, edge, this.radius - distance);
        const index = row * width + column;
        const height = bottom + (top - bottom) * weight;
        if (height <= (heights[index] ?? 0) + HEIGHT_EPSILON) continue;
        heights[index] = height;
        rose = true;
      }
    }
    return rose;
  }

  /** The expansion from the original terrain to these bounds. */
  expansion(bounds: Bounds = this.data.bounds): ExpandCommand {
    const from = this.original.bounds;
    const cells = (metres: number) => Math.max(0, Math.round(metres / this.original.terrain.cell));
    return {
      action: 'terrain.expand',
      west: cells(from.minX - bounds.minX),
      east: cells(bounds.maxX - from.maxX),
      north: cells(from.minZ - bounds.minZ),
      south: cells(bounds.maxZ - from.maxZ),
      height: this.seabed,
    };
  }

  /** The whole stroke as one command; undefined when it changed nothing. */
  command(): EditorCommand | undefined {
    const growth = this.expansion();
    const grew = growth.west + growth.east + growth.north + growth.south > 0;
    const baseline = (grew ? expandTerrain(this.original, growth) : this.original).terrain.heights;
    const samples = this.data.terrain.heights.flatMap((height, index) =>
      Math.abs(height - (baseline[index] ?? 0)) > HEIGHT_EPSILON ? [{ index, height }] : [],
    );
    const raise: EditorCommand | undefined = samples.length > 0 ? { action: 'terrain', samples } : undefined;
    if (grew && raise) return { action: 'batch', commands: [growth, raise] };
    return grew ? growth : raise;
  }
}

function requirePoint(x: number, z: number): void {
  if (!Number.isFinite(x) || !Number.isFinite(z)) throw new Error('Invalid land drawing point');
}
