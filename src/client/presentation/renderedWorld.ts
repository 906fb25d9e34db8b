import type { DayClock } from '#content/stock/dayClock.ts';
import type { LightingSettings } from '#content/stock/lighting.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { Rope } from '#simulation/physics/rope.ts';
import type { SmokeField } from '#simulation/smoke/smokeField.ts';
import type { HasGuard } from '#simulation/world.ts';
import type { RowedBoat } from '../models/vehicles/oars.ts';
import type { FloatingHull } from '../rendering/water/hullCutouts.ts';

/** What the presentation reads from a world. */
export interface RenderedWorld extends HasGuard {
  readonly map: BuiltMap;
  readonly characters: readonly RenderedCharacter[];
  readonly boats: readonly (FloatingHull & RowedBoat)[];
  readonly ropes: readonly Rope[];
  readonly daylight: DayClock;
  readonly lighting: { readonly value: LightingSettings };
  readonly pickups: { readonly list: readonly Pile[]; present(): void };
  readonly effects: { update(dt: number): void };
  readonly smoke: Pick<SmokeField, 'clouds'>;
  /** Seconds until the next chunk culling and character shadow updates. */
  cullT: number;
  shadowT: number;
  /** Height of the water surface; −Infinity where there is none. */
  waveHeight(x: number, z: number): number;
  /** The highest surface at the point that a character standing at height `fromY` can step onto. */
  groundHeight(x: number, z: number, fromY: number): number;
}

export interface RenderedCharacter extends CharacterState {
  /** Has the presentation update the character's model. */
  updateModel(dt: number): void;
}
