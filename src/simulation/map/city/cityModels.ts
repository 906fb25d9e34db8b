import { MODELS, type ModelSet, type RoadPiece } from '#content/stock/models.ts';
import type { ModelTable } from '#scene/staticModels/modelSettings.ts';
import { BUILDING_STYLES } from './buildingStyles/buildingStyles.ts';

export type CitySets = Readonly<Record<ModelSet, readonly string[]>>;

/** The models that the city builders look up by name. */
export interface CityModels {
  readonly roads: Readonly<Record<RoadPiece, string>>;
  readonly sets: CitySets;
}

/** Throws unless the model table has every road piece and set of the default table. */
export function validateCityModels(models: ModelTable): asserts models is ModelTable & CityModels {
  for (const group of ['roads', 'sets'] as const) {
    const missing = Object.keys(MODELS[group]).find((name) => !Object.hasOwn(models[group], name));
    if (missing !== undefined) throw new Error(`The city needs "${missing}" in MODELS.${group}`);
  }
}

/** The unique ids of all models that a city may place. */
export const cityModelIds = ({ roads, sets }: Pick<ModelTable, 'roads' | 'sets'>): string[] => [
  ...new Set([
    ...Object.values(roads),
    ...Object.values(sets).flat(),
    ...Object.values(BUILDING_STYLES).flatMap(({ models }) => models),
  ]),
];
