import type { V } from '#core/vector.ts';
import type { MapBase, MapDefinition, MapObjective } from './mapDefinition.ts';
import type { Anchor, MapRecord } from './mapRecord.ts';

export type * from './mapRecord.ts';

export interface ObjectiveSite extends MapObjective {
  pos: V;
}

/** Location queries that modes can run on any map, whatever its builder. */
export interface MapPlaces {
  /** The districts present on the map. */
  districts: readonly string[];
  /** The anchors of a district or feature: the map's own array, or an empty one. */
  places: (name: string) => readonly Anchor[];
  districtsTagged: (tag: string) => string[];
  /** The anchors of every district with the tag. */
  tagged: (tag: string) => Anchor[];
  /** The home areas of which at least one district is present. */
  bases: readonly MapBase[];
  startSpot: () => V | undefined;
  objectiveSites: readonly ObjectiveSite[];
  /**
   * Whether the map meets a mode's requirement: "bases", "tag:home", a non-empty array of the map, a district or a
   * feature.
   */
  has: (need: string) => boolean;
  missing: (needs?: readonly string[]) => string[];
}

/** A playable map. */
export interface BuiltMap extends MapRecord, MapPlaces {
  def: MapDefinition;
}
