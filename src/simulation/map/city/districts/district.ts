import type { Kit } from '../../kit.ts';
import type { CityMapDefinition } from '../../mapDefinition.ts';
import type { CityBlock, CityLayout } from '../cityLayout.ts';
import type { CitySets } from '../cityModels.ts';
import type { RandomSource } from '../pick.ts';

/** State shared by all district builders of one city. */
interface CityContext {
  /** The city's single seeded RNG: the order of draws determines the placement. */
  readonly rng: RandomSource;
  readonly sets: CitySets;
  readonly MAP: CityMapDefinition;
  readonly layout: CityLayout;
}

/** Fills a block and registers its anchors under the district's name. */
export type DistrictBuilder = (kit: Kit, block: CityBlock, context: CityContext) => void;
