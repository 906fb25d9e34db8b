import type { V } from '#core/vector.ts';
import type { MapBase, MapDefinition, MapObjective } from './mapDefinition.ts';
import type { Anchor, MapRecord } from './mapRecord.ts';

export type * from './mapRecord.ts';

export interface ObjectiveSite extends MapObjective {
  pos: V;
}

/** What modes ask of any map, whatever built it. */
export interface MapPlaces {
  /** The districts present on the map. */
  districts: readonly string[];
  /** The spots of a district or feature: the map's own list, or an empty one. */
  places: (name: string) => readonly Anchor[];
  districtsTagged: (tag: string) => string[];
  /** The spots of every district with the tag. */
  tagged: (tag: string) => Anchor[];
  /** The home areas of which at least one district is present. */
  bases: readonly MapBase[];
  startSpot: () => V | undefined;
  objectiveSites: readonly ObjectiveSite[];
  /** Whether the map has what a mode needs: "bases", "tag:home", a list of the map, a district, a feature. */
  has: (need: string) => boolean;
  missing: (needs?: readonly string[]) => string[];
}

/** A map ready to be played on. */
export interface BuiltMap extends MapRecord, MapPlaces {
  def: MapDefinition;
}
