import { clamp, lerp, smoothstep } from '#core/math.ts';
import type { TerrainGrid } from './terrainGrid.ts';

export type BrushMode = 'raise' | 'lower' | 'flatten' | 'smooth' | 'ramp';

interface BrushSettings {
  readonly mode: BrushMode;
  readonly x: number;
  readonly z: number;
  readonly radius: number;
  /** Raise and lower: metres per stamp. Other modes: the blend factor towards the goal, 0 to 1. */
  readonly strength: number;
  /** The fraction of the radius over which the brush falls off. */
  readonly softness: number;
  /** World height: the goal of "flatten" and the end of "ramp". */
  readonly target: number;
}

/** One stamp of the height brush: the changed samples and their new heights, relative to the grid's origin. */
export function brushSamples(
  grid: TerrainGrid,
  { mode, x, z, radius, strength, softness, target }: BrushSettings,
): { index: number; height: number }[] {
  const { width, depth, cell, origin, heights } = grid;
  const heightAt = (column: number, row: number): number =>
    heights[clamp(row, 0, depth - 1) * width + clamp(column, 0, width - 1)] ?? 0;
  const localX = x - origin[0];
  const localZ = z - origin[2];
  const goal = target - origin[1];
  const centreRow = Math.round(localZ / cell);
  // A ramp climbs from the ground at the brush's western edge to the target at its eastern one.
  const rampStart = heightAt(Math.round((localX - radius) / cell), centreRow);
  const fraction = clamp(strength, 0, 1);
  const changed: { index: number; height: number }[] = [];

  for (let row = Math.max(0, Math.ceil((localZ - radius) / cell)); row < depth; row++) {
    if (row * cell > localZ + radius) break;
    for (let column = Math.max(0, Math.ceil((localX - radius) / cell)); column < width; column++) {
      if (column * cell > localX + radius) break;
      const distance = Math.hypot(column * cell - localX, row * cell - localZ);
      if (distance > radius) continue;
      const fade = radius * softness;
      const weight = fade === 0 ? 1 : smoothstep(0, fade, radius - distance);
      const index = row * width + column;
      const now = heights[index] ?? 0;
      const height = next(now, weight, column, row);
      if (Math.abs(height - now) > 1e-8) changed.push({ index, height });
    }
  }
  return changed;

  function next(now: number, weight: number, column: number, row: number): number {
    switch (mode) {
      case 'raise':
        return now + strength * weight;
      case 'lower':
        return now - strength * weight;
      case 'flatten':
        return lerp(now, goal, fraction * weight);
      case 'smooth': {
        let sum = 0;
        for (let i = column - 1; i <= column + 1; i++) {
          for (let j = row - 1; j <= row + 1; j++) sum += heightAt(i, j);
        }
        return lerp(now, sum / 9, fraction * weight);
      }
      case 'ramp': {
        const along = clamp((column * cell - localX + radius) / (2 * radius), 0, 1);
        return lerp(now, lerp(rampStart, goal, along), fraction * weight);
      }
    }
  }
}
