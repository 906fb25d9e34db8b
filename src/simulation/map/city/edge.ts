import { V } from '#core/vector.ts';
import type { Kit } from '../kit.ts';
import type { CityMapDefinition } from '../mapDefinition.ts';
import type { Anchor } from '../mapRecord.ts';
import { wall } from './boxProps.ts';
import type { CityLayout } from './cityLayout.ts';
import type { CitySets } from './cityModels.ts';
import { fillFrontage } from './frontage.ts';
import { headland } from './headland.ts';
import { pick, type RandomSource } from './pick.ts';

/** The border ring around the city, and its coastline. */
interface Ring {
  /** The ring's width in metres. */
  readonly E: number;
  /** The ring's inner boundary. */
  readonly ix0: number;
  readonly ix1: number;
  readonly iz0: number;
  /** The wall, half its thickness inside the ring's outer boundary. */
  readonly wx0: number;
  readonly wx1: number;
  readonly wz0: number;
  readonly coastZ: number;
}

/** Builds the map border: buildings facing the city, a wall behind them, a skyline beyond, and the runways. */
export function buildEdge(
  kit: Kit,
  layout: CityLayout,
  MAP: CityMapDefinition,
  sets: CitySets,
  rng: RandomSource,
): void {
  const { T, P, edge, rows } = layout;
  const allSea = MAP.layout.findIndex((row) => /^~+$/.test(row));
  const seaRow = allSea < 0 ? rows : allSea;
  const E = MAP.edgeTiles * T;
  const { minX: ix0, maxX: ix1, minZ: iz0 } = edge.inner;
  const [wx0, wx1, wz0] = [ix0 - E + 0.5, ix1 + E - 0.5, iz0 - E + 0.5];
  const ring = { E, ix0, ix1, iz0, wx0, wx1, wz0, coastZ: layout.tileZ(seaRow * P) - T / 2 };

  buildingBands(kit, ring, sets, rng);
  for (const column of [0, edge.nT - 1]) {
    const x = layout.tileX(column);
    const z = layout.tileZ(seaRow * P - 2);
    const runway: Anchor = new V(x, kit.ground(x, z), z);
    runway.heading = Math.PI;
    kit.anchor('runway', runway);
  }
  cityWall(kit, ring);
  skyline(kit, ring, MAP.groundHeight - 1, sets, rng);
}

function buildingBands(
  kit: Kit,
  { E, ix0, ix1, iz0, coastZ }: Ring,
  sets: CitySets,
  rng: RandomSource,
): void {
  const faces = [...sets.office, ...sets.shop, ...sets.tower];
  const row = { setback: 1, maxDepth: E - 5, minGap: 0.6 };
  const north = { x0: ix0 - E, x1: ix1 + E, z0: iz0 - E, z1: iz0 };
  const west = { x0: ix0 - E, x1: ix0, z0: iz0, z1: coastZ };
  const east = { x0: ix1, x1: ix1 + E, z0: iz0, z1: coastZ };
  // The corner squares stay empty.
  const [from, to] = [E + 2, north.x1 - north.x0 - E - 2];
  fillFrontage(kit, north, 's', rng, { ...row, set: faces, from, to });
  const end = coastZ - iz0 - 6;
  fillFrontage(kit, west, 'e', rng, { ...row, set: [...sets.factory, ...sets.shop], from: 2, to: end });
  fillFrontage(kit, east, 'w', rng, { ...row, set: faces, from: 2, to: end });
}

/** The side walls extend into the sea, so characters can't wade around them. */
function cityWall(kit: Kit, { wx0, wx1, wz0, coastZ }: Ring): void {
  wall(kit, wx0, wz0, wx1, wz0);
  wall(kit, wx0, wz0, wx0, coastZ + 14);
  wall(kit, wx1, wz0, wx1, coastZ + 14);
  for (const x of [wx0, wx1]) {
    headland(kit, x, coastZ, -Math.sign(x));
    kit.boatColliders.push({ x, z: coastZ + 6, r: 6 }, { x, z: coastZ + 12, r: 4 });
  }
}

/** Unreachable low-detail buildings that add depth to the view over the wall. */
function skyline(
  kit: Kit,
  { wx0, wx1, wz0, coastZ }: Ring,
  y: number,
  sets: CitySets,
  rng: RandomSource,
): void {
  // The ground ends at the wall: without a strip of land the buildings would stand in the open sea.
  const shore = { color: 0x8f8b80 };
  const strip = 60;
  const depth = 4;
  const middle = (wz0 + coastZ - 20) / 2;
  kit.box((wx0 + wx1) / 2, y - depth / 2, wz0 - strip / 2, wx1 - wx0 + 2 * strip, depth, strip, shore);
  kit.box(wx0 - strip / 2, y - depth / 2, middle, strip, depth, coastZ - 20 - wz0, shore);
  kit.box(wx1 + strip / 2, y - depth / 2, middle, strip, depth, coastZ - 20 - wz0, shore);

  // Directed so that the city is on the right.
  const lines = [
    [wx1, wz0, wx0, wz0],
    [wx0, wz0, wx0, coastZ - 20],
    [wx1, coastZ - 20, wx1, wz0],
  ] as const;
  for (const [x0, z0, x1, z1] of lines) {
    const length = Math.hypot(x1 - x0, z1 - z0);
    const ux = (x1 - x0) / length;
    const uz = (z1 - z0) / length;
    for (let along = 0; along < length; ) {
      const out = 6 + rng() * 40;
      const model = pick(sets.skyline, rng);
      const scale = 1 + rng() * 0.8;
      const yaw = (Math.floor(rng() * 4) * Math.PI) / 2;
      const x = x0 + along * ux - out * uz;
      const z = z0 + along * uz + out * ux;
      kit.place(model, x, z, yaw, { y, scale, collide: false });
      along += 9 + rng() * 6;
    }
  }
}
