// How a model file carries the boxes in which its model is solid.
import { isRecord } from '#core/plainData.ts';
import type { ResolvedModelSettings } from './modelSettings.ts';
import type { FootprintRect } from './staticModel.ts';

/** What a footprint depends on beside the model itself. */
const keyOf = ({ scale, footprintCell, minHeight }: ResolvedModelSettings) => ({
  scale,
  footprintCell,
  minHeight,
});

/** Six numbers a box: its reach along x and z, and its heights. */
export function footprintExtras(
  footprint: readonly FootprintRect[],
  settings: ResolvedModelSettings,
): object {
  const boxes = footprint.flatMap(({ x0, x1, z0, z1, ranges }) =>
    ranges.flatMap(([low, high]) =>
      [x0, x1, z0, z1, low, high].map((metres) => Math.round(metres * 1000) / 1000),
    ),
  );
  return { footprint: { ...keyOf(settings), boxes } };
}

/** The footprint that a file carries, if it was worked out for these settings. */
export function storedFootprint(
  extras: unknown,
  settings: ResolvedModelSettings,
): FootprintRect[] | undefined {
  const stored = isRecord(extras) ? extras.footprint : undefined;
  if (!isRecord(stored) || !Array.isArray(stored.boxes) || !stored.boxes.every(Number.isFinite))
    return undefined;
  if (Object.entries(keyOf(settings)).some(([name, value]) => stored[name] !== value)) return undefined;
  const numbers: readonly number[] = stored.boxes;
  return Array.from({ length: Math.floor(numbers.length / 6) }, (_, box) => {
    const [x0 = 0, x1 = 0, z0 = 0, z1 = 0, low = 0, high = 0] = numbers.slice(box * 6, box * 6 + 6);
    return { x0, x1, z0, z1, ranges: [[low, high]] };
  });
}
