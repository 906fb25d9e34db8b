// Precomputed bounds and collision boxes in a model file's extras, so that a map build doesn't recompute them.
import { isRecord } from '#core/plainData.ts';
import type { ResolvedModelSettings } from './modelSettings.ts';
import type { FootprintRect, ModelRayGrid } from './staticModel.ts';

export interface ModelMeasures {
  box: ModelRayGrid['box'];
  footprint: readonly FootprintRect[];
}

/** The settings that the stored values depend on. */
const keyOf = ({
  scale,
  collide,
  footprintCell,
  minHeight,
  fineCollision,
  stairs,
}: ResolvedModelSettings) => ({
  scale,
  collide,
  footprintCell,
  minHeight,
  fineCollision,
  stairs: stairs && JSON.stringify(stairs),
});

/** Serializes the measures; each collision box is six numbers: its x, z and y ranges. Stairs follow from the settings. */
export function measuresExtras({ box, footprint }: ModelMeasures, settings: ResolvedModelSettings): object {
  const solid = footprint
    .filter(({ walkable }) => walkable === undefined)
    .flatMap(({ x0, x1, z0, z1, ranges }) =>
      ranges.flatMap(([low, high]) =>
        [x0, x1, z0, z1, low, high].map((metres) => Math.round(metres * 1000) / 1000),
      ),
    );
  return { measures: { ...keyOf(settings), ...box, solid } };
}

/** The measures that a file carries, if they were taken for these settings. */
export function storedMeasures(extras: unknown, settings: ResolvedModelSettings): ModelMeasures | undefined {
  const stored = isRecord(extras) ? extras.measures : undefined;
  if (!isRecord(stored) || !isNumbers(stored.solid)) return undefined;
  if (Object.entries(keyOf(settings)).some(([name, value]) => stored[name] !== value)) return undefined;
  const { minX, maxX, minY, maxY, minZ, maxZ, solid } = stored;
  const edges = [minX, maxX, minY, maxY, minZ, maxZ];
  if (!isNumbers(edges)) return undefined;
  const [x0 = 0, x1 = 0, y0 = 0, y1 = 0, z0 = 0, z1 = 0] = edges;
  return {
    box: { minX: x0, maxX: x1, minY: y0, maxY: y1, minZ: z0, maxZ: z1 },
    footprint: Array.from({ length: Math.floor(solid.length / 6) }, (_, n) =>
      boxOf(solid.slice(n * 6, n * 6 + 6)),
    ),
  };
}

const isNumbers = (list: unknown): list is number[] => Array.isArray(list) && list.every(Number.isFinite);

const boxOf = ([x0 = 0, x1 = 0, z0 = 0, z1 = 0, low = 0, high = 0]: number[]): FootprintRect => ({
  x0,
  x1,
  z0,
  z1,
  ranges: [[low, high]],
});
