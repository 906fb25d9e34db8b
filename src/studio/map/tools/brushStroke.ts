import { input } from '#client/input/deviceInput.ts';
import type { EditorCommand } from '#content/documents/editorCommand.ts';
import { type BrushMode, brushSamples } from '#content/documents/terrainBrush.ts';
import type { TerrainGrid, TerrainSurface } from '#content/documents/terrainGrid.ts';
import { cloneData } from '#core/plainData.ts';

type StampedBrush = BrushMode | 'paint';
export type Brush = StampedBrush | 'extend' | 'water';

/** Lengths are in metres. */
export interface BrushSettings {
  brush: Brush;
  radius: number;
  strength: number;
  softness: number;
  /** World height: of flattened and added land, and of water. */
  height: number;
  surface: TerrainSurface;
}

/** A stroke that shapes or paints the ground. It works on a copy, as a `LandDrawStroke` does. */
export class BrushStroke {
  readonly data: { readonly terrain: TerrainGrid };
  readonly #brush: StampedBrush;
  readonly #settings: BrushSettings;
  readonly #changed = new Set<number>();
  /** Where painting goes on from. */
  last: { readonly x: number; readonly z: number } | undefined;

  constructor(terrain: TerrainGrid, brush: StampedBrush, settings: BrushSettings) {
    this.data = { terrain: cloneData(terrain) };
    this.#brush = brush;
    this.#settings = { ...settings };
  }

  stamp(x: number, z: number): void {
    if (this.#brush === 'paint') this.#paintTo(x, z);
    else this.#shape(this.#brush, x, z);
  }

  /** The brush has left the ground, or leapt over some. */
  lift(): void {
    this.last = undefined;
  }

  /** The whole stroke as one command; undefined when it changed nothing. */
  command(): EditorCommand | undefined {
    const indices = [...this.#changed];
    if (indices.length === 0) return undefined;
    if (this.#brush === 'paint') return { action: 'terrain.paint', indices, surface: this.#settings.surface };
    const { heights } = this.data.terrain;
    return { action: 'terrain', samples: indices.map((index) => ({ index, height: heights[index] ?? 0 })) };
  }

  #shape(brush: BrushMode, x: number, z: number): void {
    const { terrain } = this.data;
    const opposite = brush === 'raise' ? 'lower' : brush === 'lower' ? 'raise' : brush;
    const mode = input.isDown('ShiftLeft', 'ShiftRight') ? opposite : brush;
    const stamp = { ...this.#settings, mode, target: this.#settings.height, x, z };
    for (const { index, height } of brushSamples(terrain, stamp)) {
      terrain.heights[index] = height;
      this.#changed.add(index);
    }
  }

  /** Paints all the way, since a quick stroke is stamped metres apart. */
  #paintTo(x: number, z: number): void {
    const from = this.last ?? { x, z };
    const steps = Math.max(1, Math.ceil((2 * Math.hypot(x - from.x, z - from.z)) / this.#settings.radius));
    for (let left = steps - 1; left >= 0; left--)
      this.#paint(x + ((from.x - x) * left) / steps, z + ((from.z - z) * left) / steps);
    this.last = { x, z };
  }

  #paint(worldX: number, worldZ: number): void {
    const { terrain } = this.data;
    const { width, depth, cell, origin } = terrain;
    const { radius, surface } = this.#settings;
    terrain.paint ??= new Array<TerrainSurface>(width * depth).fill(terrain.surface ?? 'plain');
    const x = worldX - origin[0];
    const z = worldZ - origin[2];
    const first = (centre: number): number => Math.max(0, Math.floor((centre - radius) / cell));
    for (let row = first(z); row < depth && row * cell <= z + radius; row++) {
      for (let column = first(x); column < width && column * cell <= x + radius; column++) {
        if (Math.hypot(column * cell - x, row * cell - z) > radius) continue;
        terrain.paint[row * width + column] = surface;
        this.#changed.add(row * width + column);
      }
    }
  }
}
