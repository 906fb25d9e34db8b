import type { Kit } from '../../kit.ts';
import type { CityMapDefinition } from '../../mapDefinition.ts';
import type { CityBlock, CityLayout } from '../cityLayout.ts';
import type { CitySets } from '../cityModels.ts';
import type { RandomSource } from '../pick.ts';

/** What every district of one city shares. */
export interface CityContext {
  /** The city's one random source: the order of draws decides what stands where. */
  readonly rng: RandomSource;
  readonly sets: CitySets;
  readonly MAP: CityMapDefinition;
  readonly layout: CityLayout;
}

/** Fills a block and leaves its spots under the block's district name. */
export type DistrictBuilder = (kit: Kit, block: CityBlock, context: CityContext) => void;
