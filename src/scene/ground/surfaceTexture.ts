// Procedural detail textures for the terrain surfaces, from deterministic, tileable noise.
import { clamp, lerp } from '#core/math.ts';
import { DataArrayTexture, LinearFilter, LinearMipmapLinearFilter, RepeatWrapping } from '#scene/three.ts';
import { SURFACE, SURFACE_STYLES, type Surface } from './surfaces.ts';

/**
 * Must be a power of two, because `surfacePixels` wraps coordinates with the bit mask `SIZE - 1`.
 */
const SIZE = 128;

interface Noise {
  /** Low, medium and high frequency noise, 0 to 1. */
  broad: number;
  patch: number;
  grain: number;
  /** −1 to 1: wind-blown ridges. */
  ridge: number;
}

/**
 * Each function mixes the noises into a height. Grass, dirt and snow have factors that add up to
 * 1, so they stay within 0 to 1; sand can dip to −0.1 because its ridge is signed.
 */
const reliefs: Readonly<Record<Exclude<Surface, 'plain'>, (noise: Noise) => number>> = {
  grass: ({ broad, patch, grain }) => 0.22 * broad + 0.42 * patch + 0.36 * grain,
  sand: ({ broad, ridge, grain }) => 0.44 * broad + 0.1 * ridge + 0.18 * grain,
  dirt: ({ broad, patch, grain }) => 0.34 * broad + 0.36 * patch + 0.3 * grain,
  // The absolute value folds the noise at 0.35, which makes creases where it crosses that value.
  rock: ({ broad, patch, grain }) => 0.36 * broad + 0.49 * Math.abs(patch - 0.35) + 0.15 * grain,
  snow: ({ broad, patch, grain }) => 0.6 * broad + 0.25 * patch + 0.15 * grain,
  asphalt: ({ broad, patch, grain }) => 0.15 * broad + 0.13 * patch + 0.42 * grain,
};

let shared: DataArrayTexture | undefined;

/**
 * An array texture with one layer per surface: brightness in red, height gradient in green and blue. Lazily created and
 * shared.
 */
export function surfaceTexture(): DataArrayTexture {
  if (shared) return shared;
  // The layer count includes `plain`, so that a surface's index is also its layer.
  const texture = new DataArrayTexture(surfacePixels(), SIZE, SIZE, Object.keys(SURFACE).length);
  texture.wrapS = RepeatWrapping;
  texture.wrapT = RepeatWrapping;
  texture.magFilter = LinearFilter;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.generateMipmaps = true;
  // Keeps the ground sharp at grazing angles.
  texture.anisotropy = 8;
  // Without this flag three.js would not upload the pixels.
  texture.needsUpdate = true;
  shared = texture;
  return texture;
}

export function surfacePixels(): Uint8Array<ArrayBuffer> {
  const pixels = new Uint8Array(Object.keys(SURFACE).length * SIZE * SIZE * 4);
  for (const [name, reliefOf] of Object.entries(reliefs)) {
    const surface = name as keyof typeof reliefs;
    const layer = SURFACE[surface];
    // Half as many cells make the patches of rock twice as large.
    const relief = reliefMap(layer, surface === 'rock' ? 9 : 18, reliefOf);
    const { contrast } = SURFACE_STYLES[surface];
    // The mask wraps neighbours round the tile: −1 becomes 127 and 128 becomes 0. Slopes at the
    // border thus continue into the next tile.
    const at = (x: number, y: number): number => relief[(y & (SIZE - 1)) * SIZE + (x & (SIZE - 1))] ?? 0;
    for (let y = 0; y < SIZE; y++) {
      for (let x = 0; x < SIZE; x++) {
        const pixel = ((layer * SIZE + y) * SIZE + x) * 4;
        // A relief of 0.45 gives 0.65 whatever the contrast. With contrast 1.5, a relief of 0.6
        // gives 0.65 + 0.15 × 1.5 = 0.875, stored as 223.
        pixels[pixel] = 255 * clamp(0.65 + (at(x, y) - 0.45) * contrast, 0.14, 1);
        // Slopes are signed, so level ground is stored at the middle, 127, and the shader maps the
        // byte back to −1 to 1. A rise of 0.1 between the two neighbours gives 0.59, stored as
        // 150.
        pixels[pixel + 1] = 255 * clamp(0.5 + 0.9 * (at(x + 1, y) - at(x - 1, y)), 0, 1);
        pixels[pixel + 2] = 255 * clamp(0.5 + 0.9 * (at(x, y + 1) - at(x, y - 1)), 0, 1);
        pixels[pixel + 3] = 255;
      }
    }
  }
  return pixels;
}

/**
 * Heights are kept as floats until all are known, because a slope needs the neighbours on both
 * sides and rounding to bytes first would make it coarse.
 */
function reliefMap(layer: number, patches: number, reliefOf: (noise: Noise) => number): Float64Array {
  const relief = new Float64Array(SIZE * SIZE);
  for (let y = 0; y < SIZE; y++) {
    for (let x = 0; x < SIZE; x++) {
      const u = x / SIZE;
      const v = y / SIZE;
      // Computed first because it also bends the ridges. Those still tile: the sine runs through 6
      // whole periods along u and 12 along v.
      const broad = noise(u, v, 5, 13 * layer);
      relief[y * SIZE + x] = reliefOf({
        broad,
        patch: noise(u, v, patches, 23 * layer),
        grain: noise(u, v, 64, 31 * layer),
        ridge: Math.sin((u + 2 * v) * 12 * Math.PI + 1.8 * broad),
      });
    }
  }
  return relief;
}

/** Value noise on a `cells` × `cells` lattice, with period 1 in u and v. */
function noise(u: number, v: number, cells: number, seed: number): number {
  const x = u * cells;
  const y = v * cells;
  const i = Math.floor(x);
  const j = Math.floor(y);
  const a = x - i;
  const b = y - j;
  // Smoothstep easing has zero slope at both ends, so lattice cells join without visible creases.
  const s = a * a * (3 - 2 * a);
  const t = b * b * (3 - 2 * b);
  // The last cell interpolates back to the first lattice point, which makes the noise periodic.
  // With 5 cells, u = 127/128 lies in cell 4, whose right neighbour is 0.
  const i1 = (i + 1) % cells;
  const j1 = (j + 1) % cells;
  const low = lerp(latticeValue(i, j, seed), latticeValue(i1, j, seed), s);
  const high = lerp(latticeValue(i, j1, seed), latticeValue(i1, j1, seed), s);
  return lerp(low, high, t);
}

function latticeValue(x: number, y: number, seed: number): number {
  // `Math.imul` keeps the product to 32 bits, so the same inputs give the same value everywhere.
  // The seed shifts x, which gives each layer other values.
  const bits = Math.imul(x + seed, 0x5f356495) ^ Math.imul(y, 0xe336beb9);
  // The unsigned shift removes the sign before the division by the largest 32-bit value, so
  // results lie between 0 and 1 inclusive.
  return (Math.imul(bits ^ (bits >>> 16), 0x45d9f3b) >>> 0) / 4294967295;
}
