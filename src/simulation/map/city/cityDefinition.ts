import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { CityMapDefinition, MapDefinition } from '../mapDefinition.ts';

const isMeasure = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
const hasGround = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && 'ground' in value && isMeasure(value.ground);
const isPlace = (value: unknown): boolean =>
  isRecord(value) && [value.x, value.z, value.yaw ?? 0, value.color].every(isMeasure);

const MEASURES = [
  'seed',
  'tile',
  'blockTiles',
  'edgeTiles',
  'seaMargin',
  'cell',
  'groundHeight',
  'terrainCell',
] as const;
/** Nothing can be divided into squares of no size. */
const SIZES = ['tile', 'blockTiles', 'cell', 'terrainCell'] as const;
const COUNTS = ['blockTiles', 'edgeTiles'] as const;

/** Fails with the first thing that keeps a map's definition from describing a city. */
export function checkCityDefinition(MAP: MapDefinition): asserts MAP is CityMapDefinition {
  const { layout, blocks, tile, cell, huts } = MAP as Partial<CityMapDefinition>;
  const missing = MEASURES.find((field) => !isMeasure(MAP[field]));
  const flat = SIZES.find((field) => !isWithin(MAP[field], Number.MIN_VALUE, Infinity));
  const uncounted = COUNTS.find(
    (field) => !(Number.isInteger(MAP[field]) && isWithin(MAP[field], 0, Infinity)),
  );
  const rules: readonly (readonly [boolean, string])[] = [
    [missing === undefined, `MAP.${missing} must be a number`],
    [flat === undefined, `MAP.${flat} must be above 0`],
    [uncounted === undefined, `MAP.${uncounted} must be a whole number of tiles`],
    [
      Array.isArray(layout) && layout.some((row) => typeof row === 'string' && row.length > 0),
      'MAP.layout needs at least one row of blocks',
    ],
    [
      typeof blocks === 'object' && blocks !== null,
      'MAP.blocks must say what the letters of MAP.layout mean',
    ],
    [hasGround(MAP.road) && hasGround(MAP.edge), 'MAP.road and MAP.edge need a ground colour'],
    [
      huts === undefined || (Array.isArray(huts) && huts.every(isPlace)),
      'MAP.huts must list places with a colour',
    ],
    [
      Number.isInteger((tile ?? 0) / (cell ?? 0)),
      `MAP.tile (${tile} m) must be a whole multiple of MAP.cell (${cell} m)`,
    ],
  ];
  const broken = rules.find(([holds]) => !holds);
  if (broken) throw new Error(broken[1]);
}
