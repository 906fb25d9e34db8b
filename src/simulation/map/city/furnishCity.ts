import { ownValue } from '#core/plainData.ts';
import { mulberry32 } from '#core/random.ts';
import type { Kit } from '../kit.ts';
import type { CityMapDefinition } from '../mapDefinition.ts';
import { buildingStyle } from './buildingStyles/buildingStyles.ts';
import type { CityBlock, CityLayout } from './cityLayout.ts';
import type { CityModels } from './cityModels.ts';
import { addCover } from './cover.ts';
import type { DistrictBuilder } from './districts/district.ts';
import { DISTRICTS } from './districts/districts.ts';
import { buildEdge } from './edge.ts';
import { buildRoads } from './roads.ts';

/**
 * Places everything on the city's terrain. All steps share one RNG, so reordering them changes the city for a given
 * seed.
 */
export function furnishCity(kit: Kit, layout: CityLayout, MAP: CityMapDefinition, models: CityModels): void {
  const rng = mulberry32(MAP.seed);
  buildRoads(kit, layout, models);
  const context = { rng, sets: models.sets, MAP, layout };
  for (const block of layout.blocks) districtBuilder(block)(kit, block, context);
  buildEdge(kit, layout, MAP, models.sets, rng);
  for (const building of MAP.openBuildings ?? []) addCover(kit, rng, building, buildingStyle(building).cover);
}

function districtBuilder({ def: { builder }, ch }: CityBlock): DistrictBuilder {
  const builders: Readonly<Record<string, DistrictBuilder>> = DISTRICTS;
  const build = ownValue(builders, builder);
  if (!build) throw new Error(`No district builder "${builder}" (block ${ch})`);
  return build;
}
