import type { DayClock } from '#content/stock/dayClock.ts';
import type { LightingSettings } from '#content/stock/lighting.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { SmokeField } from '#simulation/smoke/smokeField.ts';
import type { HasGuard } from '#simulation/world.ts';

/** What a picture shows of a world. */
export interface DrawnWorld extends HasGuard {
  readonly map: BuiltMap;
  readonly characters: readonly DrawnPerson[];
  readonly daylight: DayClock;
  readonly lighting: { readonly value: LightingSettings };
  readonly pickups: { readonly list: readonly Pile[]; present(): void };
  readonly effects: { update(dt: number): void };
  /** Missing in worlds without smoke. */
  readonly smoke?: Pick<SmokeField, 'clouds'>;
  /** Seconds until it is next looked at which parts of the map, and which people, are worth drawing. */
  cullT: number;
  shadowT: number;
  /** The surface of the water; −Infinity where there is none. */
  waveHeight(x: number, z: number): number;
}

export interface DrawnPerson extends Person {
  /** Has this presentation show the body as it is now. */
  updateModel(dt: number): void;
}
