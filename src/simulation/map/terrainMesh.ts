// A city's terrain mesh: flat-shaded triangles with vertex colours and texture splat weights.
import { smoothstep } from '#core/math.ts';
import { blendedTerrainMaterial } from '#scene/ground/groundMaterial.ts';
import { updateSurfaceGeometry } from '#scene/ground/surfaceGeometry.ts';
import { SURFACE } from '#scene/ground/surfaces.ts';
import { BufferAttribute, BufferGeometry, Color, Mesh } from '#scene/three.ts';
import type { RegionSettings } from './mapDefinition.ts';
import type { RegionGrid } from './regionGrid.ts';

/**
 * Base colours. `GRASS` also stands in for a region that sets no ground colour.
 */
const SEABED = 0x6f6a4c;
const WET = 0xa8925f;
const CLIFF = 0x85826f;
const SAND = 0xd9c38c;
const GRASS = 0x5b8a3c;

/** Metres per texture repeat. */
const TEXTURE_SCALE = 5;

/**
 * The two queries of the finished terrain that the mesh needs. Colours and weights thus follow the
 * same shore as the heights.
 */
interface Ground {
  heightAt: (x: number, z: number) => number;
  distanceToSea: (x: number, z: number) => number;
}

/** The grid points of the mesh, row-major. */
interface Corners {
  /** Quads along x and z. */
  sx: number;
  sz: number;
  /**
   * The world position of the first grid point, which may lie slightly outside the region grid.
   */
  x0: number;
  z0: number;
  step: number;
  heights: Float64Array;
}

/** The (x, z) offsets of the vertices of a quad's two triangles; both face up. */
const TRIANGLES = [
  [0, 0, 0, 1, 1, 0],
  [0, 1, 1, 1, 1, 0],
] as const;

/**
 * Samples the heights once per grid point, then writes two triangles per quad with their own
 * vertices, so that neighbours can differ in colour and normal. Texture weights come last: they
 * are worked out per grid point and copied to the vertices through `cornerOf`.
 */
export function terrainMesh(
  grid: RegionGrid,
  regions: ReadonlyMap<string, RegionSettings>,
  ground: Ground,
  step: number,
): Mesh {
  const corners = cornersOf(grid, ground, step);
  const { sx, sz, x0, z0, heights } = corners;
  const colors = groundColors(grid, regions, ground, step);
  // Six vertices per quad, three floats each.
  const position = new Float32Array(sx * sz * 18);
  const color = new Float32Array(sx * sz * 18);
  /** The grid point of each vertex. */
  const cornerOf = new Uint32Array(sx * sz * 6);
  let vertex = 0;
  for (let j = 0; j < sz; j++) {
    for (let i = 0; i < sx; i++) {
      for (const [ai, aj, bi, bj, ci, cj] of TRIANGLES) {
        // A row has `sx + 1` points, one more than its quads.
        const a = (j + aj) * (sx + 1) + i + ai;
        const b = (j + bj) * (sx + 1) + i + bi;
        const c = (j + cj) * (sx + 1) + i + ci;
        const ay = heights[a] ?? 0;
        const by = heights[b] ?? 0;
        const cy = heights[c] ?? 0;
        // The triangle's centre. Region, distance to the sea and brightness are read here, once
        // for all three vertices.
        const x = x0 + (i + (ai + bi + ci) / 3) * step;
        const z = z0 + (j + (aj + bj + cj) / 3) * step;
        const at = vertex * 3;
        position[at] = x0 + (i + ai) * step;
        position[at + 1] = ay;
        position[at + 2] = z0 + (j + aj) * step;
        position[at + 3] = x0 + (i + bi) * step;
        position[at + 4] = by;
        position[at + 5] = z0 + (j + bj) * step;
        position[at + 6] = x0 + (i + ci) * step;
        position[at + 7] = cy;
        position[at + 8] = z0 + (j + cj) * step;
        const highest = Math.max(ay, by, cy);
        // When the highest vertex is still wet, none of the three needs a dry colour, and the
        // lookup of region and distance is skipped.
        const dry = highest <= WET_UP_TO ? undefined : colors.dry(x, z, highest - Math.min(ay, by, cy));
        const shade = shadeOf(x, z);
        for (let corner = at; corner < at + 9; corner += 3) {
          // Each vertex is coloured by its own height, so a triangle across the waterline gets a
          // gradient. The returned colour may be a shared object, so its parts are read at once.
          const { r, g, b: blue } = colors.at(position[corner + 1] ?? 0, dry);
          color[corner] = r * shade;
          color[corner + 1] = g * shade;
          color[corner + 2] = blue * shade;
        }
        // Has to follow the order in which the positions were written, since the weights are
        // looked up by vertex number.
        cornerOf[vertex++] = a;
        cornerOf[vertex++] = b;
        cornerOf[vertex++] = c;
      }
    }
  }

  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.setAttribute('color', new BufferAttribute(color, 3));
  // No vertices are shared, so each gets the normal of its own triangle, which gives the flat
  // shading.
  geometry.computeVertexNormals();
  // Bytes are precise enough for weights, and a city has half a million vertices.
  for (const name of ['surfaceWeightsA', 'surfaceWeightsB']) {
    // Four weights per vertex in each attribute. They are normalized, so that a byte of 255 reads
    // as 1.
    geometry.setAttribute(name, new BufferAttribute(new Uint8Array((position.length / 3) * 4), 4, true));
  }
  // An inner grid point belongs to six triangles, so computing its weights once saves repeated
  // height and distance queries.
  const weights = cornerWeights(grid, regions, ground, corners);
  updateSurfaceGeometry(geometry, TEXTURE_SCALE, (_x, _y, _z, target, at) => {
    const first = (cornerOf[at] ?? 0) * 4;
    target[SURFACE.sand] = weights[first] ?? 0;
    target[SURFACE.asphalt] = weights[first + 1] ?? 0;
    target[SURFACE.rock] = weights[first + 2] ?? 0;
    target[SURFACE.grass] = weights[first + 3] ?? 0;
  });
  const mesh = new Mesh(geometry, blendedTerrainMaterial({ vertexColors: true }));
  mesh.name = 'terrain';
  mesh.receiveShadow = true;
  return mesh;
}

function cornersOf({ w, h, mpp, originX, originZ }: RegionGrid, { heightAt }: Ground, step: number): Corners {
  // Rounds up so that the mesh covers the whole grid, and the origin below shares the excess
  // between both sides. For 300 m at a step of 7 that is 43 quads or 301 m, starting half a metre
  // early.
  const sx = Math.ceil((w * mpp) / step);
  const sz = Math.ceil((h * mpp) / step);
  const x0 = originX + (w * mpp - sx * step) / 2;
  const z0 = originZ + (h * mpp - sz * step) / 2;
  const heights = new Float64Array((sx + 1) * (sz + 1));
  for (let j = 0; j <= sz; j++) {
    // Runs up to and including `sx`, as the last quad needs a closing point.
    for (let i = 0; i <= sx; i++) heights[j * (sx + 1) + i] = heightAt(x0 + i * step, z0 + j * step);
  }
  return { sx, sz, x0, z0, step, heights };
}

/** Heights (metres) between which seabed turns into wet sand, and wet sand into the dry ground above it. */
const SEABED_UP_TO = -0.6;
const WET_FROM = 0;
const WET_UP_TO = 0.45;
const DRY_FROM = 0.75;

interface GroundColors {
  /** The colour of a triangle above the water, from a point in it and its height range in metres. */
  dry: (x: number, z: number, steepness: number) => Color;
  /** A vertex's colour. Colours are blended near the water to avoid banding. */
  at: (y: number, dry?: Color) => Color;
}

function groundColors(
  grid: RegionGrid,
  regions: ReadonlyMap<string, RegionSettings>,
  { distanceToSea }: Ground,
  step: number,
): GroundColors {
  const seabed = new Color(SEABED);
  const wet = new Color(WET);
  const cliff = new Color(CLIFF);
  const sand = new Color(SAND);
  // A region without settings borrows those of the sea, if there are any.
  const settings = grid.names.map((name) => regions.get(name) ?? regions.get('sea'));
  const grounds = settings.map((region) => new Color(region?.ground ?? GRASS));
  // One object reused for every blend: a result of `at` is valid only until the next call.
  const mixed = new Color();
  return {
    // Without a dry colour it stays wet at any height above the water. At y = 0.6, halfway between
    // 0.45 and 0.75, the result is half wet sand and half dry ground.
    at(y, dry = wet) {
      if (y >= DRY_FROM) return dry;
      if (y > WET_UP_TO) return mixed.copy(wet).lerp(dry, smoothstep(WET_UP_TO, DRY_FROM, y));
      if (y >= WET_FROM) return wet;
      return mixed.copy(seabed).lerp(wet, smoothstep(SEABED_UP_TO, WET_FROM, y));
    },
    dry(x, z, steepness) {
      // The limit grows with the quads, as a larger one spans more height on the same slope: at a
      // step of 4 it is 2.2 m.
      if (steepness > 0.55 * step) return cliff;
      const id = grid.idAt(x, z);
      // Paved ground keeps its own colour right up to the water, while other land turns to sand
      // within 6 m of it.
      if (id === grid.sea || (!settings[id]?.paved && distanceToSea(x, z) < 6)) return sand;
      return grounds[id] ?? sand;
    },
  };
}

/** A hashed brightness variation per triangle. */
function shadeOf(x: number, z: number): number {
  // Depends on the position alone, so rebuilding gives the same pattern. The fraction lies from 0
  // up to 1, and the brightness thus from 0.94 to 1.04.
  const noise = Math.sin(12.9898 * x + 78.233 * z) * 43758.5453;
  return 0.94 + 0.1 * (noise - Math.floor(noise));
}

/** The splat weights of each grid point: sand, asphalt, rock and grass. */
function cornerWeights(
  grid: RegionGrid,
  regions: ReadonlyMap<string, RegionSettings>,
  { heightAt, distanceToSea }: Ground,
  { sx, sz, x0, z0, step, heights }: Corners,
): Float32Array {
  const paved = grid.names.map((name) => regions.get(name)?.paved === true);
  const weights = new Float32Array((sx + 1) * (sz + 1) * 4);
  for (let corner = 0; corner < heights.length; corner++) {
    // Turns the running number back into column and row.
    const i = corner % (sx + 1);
    const x = x0 + i * step;
    const z = z0 + ((corner - i) / (sx + 1)) * step;
    const isPaved = paved[grid.idAt(x, z)] === true;
    // Full sand up to 2 m from the sea, and on the water, where the distance is 0; none from 9 m
    // on.
    const sand = isPaved ? 0 : 1 - smoothstep(2, 9, distanceToSea(x, z));
    const asphalt = isPaved ? smoothstep(0.25, 2, heights[corner] ?? 0) : 0;
    // Height differences across 2 m in each direction, hence the division by 2 below.
    const slopeX = heightAt(x + 1, z) - heightAt(x - 1, z);
    const slopeZ = heightAt(x, z + 1) - heightAt(x, z - 1);
    const slope = Math.sqrt(slopeX * slopeX + slopeZ * slopeZ) / 2;
    // Rock takes its share of what sand and asphalt leave, and grass gets the rest, so the four
    // add up to 1. Paved ground at 1.125 m with a slope of 0.53 gets 0.5 asphalt, 0.25 rock and
    // 0.25 grass.
    const rock = (1 - sand - asphalt) * smoothstep(0.34, 0.72, slope);
    weights.set([sand, asphalt, rock, 1 - sand - asphalt - rock], corner * 4);
  }
  return weights;
}
