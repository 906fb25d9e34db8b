import { isFiniteNumber, isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { CityMapDefinition, MapDefinition } from '../mapDefinition.ts';

const hasGround = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && 'ground' in value && isFiniteNumber(value.ground);
const isHut = (value: unknown): boolean =>
  isRecord(value) && [value.x, value.z, value.yaw ?? 0, value.color].every(isFiniteNumber);
const isOpenBuilding = (value: unknown): boolean =>
  isRecord(value) && [value.x, value.z, value.yaw ?? 0, value.wall, value.accent].every(isFiniteNumber);

const NUMBER_FIELDS = [
  'seed',
  'tile',
  'blockTiles',
  'edgeTiles',
  'seaMargin',
  'cell',
  'groundHeight',
  'terrainCell',
] as const;
/** Fields used as divisors. */
const SIZE_FIELDS = ['tile', 'blockTiles', 'cell', 'terrainCell'] as const;
const COUNT_FIELDS = ['blockTiles', 'edgeTiles'] as const;

/** Validates a city definition; throws on the first problem. */
export function validateCityDefinition(MAP: MapDefinition): asserts MAP is CityMapDefinition {
  const { layout, blocks, tile, cell, huts, openBuildings } = MAP as Partial<CityMapDefinition>;
  const missing = NUMBER_FIELDS.find((field) => !isFiniteNumber(MAP[field]));
  const nonPositive = SIZE_FIELDS.find((field) => !isWithin(MAP[field], Number.MIN_VALUE, Infinity));
  const nonInteger = COUNT_FIELDS.find(
    (field) => !(Number.isInteger(MAP[field]) && isWithin(MAP[field], 0, Infinity)),
  );
  const rules: readonly (readonly [boolean, string])[] = [
    [missing === undefined, `MAP.${missing} must be a number`],
    [nonPositive === undefined, `MAP.${nonPositive} must be above 0`],
    [nonInteger === undefined, `MAP.${nonInteger} must be a whole number of tiles`],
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
      huts === undefined || (Array.isArray(huts) && huts.every(isHut)),
      'MAP.huts must list places with a colour',
    ],
    [
      openBuildings === undefined || (Array.isArray(openBuildings) && openBuildings.every(isOpenBuilding)),
      'MAP.openBuildings must list places with the colours of wall and accent',
    ],
    [
      Number.isInteger((tile ?? 0) / (cell ?? 0)),
      `MAP.tile (${tile} m) must be a whole multiple of MAP.cell (${cell} m)`,
    ],
  ];
  const broken = rules.find(([holds]) => !holds);
  if (broken) throw new Error(broken[1]);
}
