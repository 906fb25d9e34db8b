export interface MatchSettings {
  /** The default map. */
  readonly map: string;
  /** The default and fallback mode. */
  readonly mode: string;
  /** The initial value in every round; a mode may change it. */
  readonly friendlyFire: boolean;
  /** Maximum number of dead characters kept in a world without corpses; the oldest are removed first. */
  readonly maxBodies: number;
  /** Seconds until a map's pickup respawns. */
  readonly pickupRespawn: number;
}

/** Default match settings and round clean-up limits. */
export const MATCH: MatchSettings = {
  map: 'city',
  mode: 'war',
  friendlyFire: false,
  maxBodies: 40,
  pickupRespawn: 40,
};
