/*
 * Maps the style ids of a map definition to the styles that furnish open buildings, and picks the
 * one for a given building. The Record type demands an entry for each id.
 */
import type { BuildingStyleId, OpenBuilding } from '../../mapDefinition.ts';
import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { BARE } from './bare.ts';
import { BEACH_BAR } from './beachBar.ts';
import { BOATHOUSE } from './boathouse.ts';
import { CAFE } from './cafe.ts';
import { CUSTOMS_HOUSE } from './customsHouse.ts';
import { MARKET_HALL } from './marketHall.ts';
import { PAVILION } from './pavilion.ts';

export const BUILDING_STYLES: Readonly<Record<BuildingStyleId, BuildingStyle>> = {
  marketHall: MARKET_HALL,
  customsHouse: CUSTOMS_HOUSE,
  cafe: CAFE,
  pavilion: PAVILION,
  boathouse: BOATHOUSE,
  beachBar: BEACH_BAR,
};

/**
 * A building without a style gets the bare one. The own-property check makes an unknown id throw,
 * even one such as "toString" that the object inherits.
 */
export function buildingStyle({ style }: OpenBuilding): BuildingStyle {
  if (style === undefined) return BARE;
  if (!Object.hasOwn(BUILDING_STYLES, style)) throw new Error(`No building style "${style}"`);
  return BUILDING_STYLES[style];
}
