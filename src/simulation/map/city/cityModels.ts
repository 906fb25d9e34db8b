import { MODELS, type ModelSet, type RoadPiece } from '#content/stock/models.ts';
import type { ModelTable } from '#scene/staticModels/modelSettings.ts';

export type CitySets = Readonly<Record<ModelSet, readonly string[]>>;

/** The models that the city's builders ask for by name. */
export interface CityModels {
  readonly roads: Readonly<Record<RoadPiece, string>>;
  readonly sets: CitySets;
}

/** Fails unless a table of models has every road piece and every set that the stock table has. */
export function checkCityModels(models: ModelTable): asserts models is ModelTable & CityModels {
  for (const group of ['roads', 'sets'] as const) {
    const missing = Object.keys(MODELS[group]).find((name) => !Object.hasOwn(models[group], name));
    if (missing !== undefined) throw new Error(`The city needs "${missing}" in MODELS.${group}`);
  }
}

/** Every model that a city may place, each once. */
export const cityModelIds = ({ roads, sets }: Pick<ModelTable, 'roads' | 'sets'>): string[] => [
  ...new Set([...Object.values(roads), ...Object.values(sets).flat()]),
];
