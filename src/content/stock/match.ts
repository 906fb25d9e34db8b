interface MatchSettings {
  /** The default map. */
  readonly map: string;
  /** The default and fallback mode. */
  readonly mode: string;
  /** The initial value in every round; a mode may change it. */
  readonly friendlyFire: boolean;
  /** Seconds until a map's pickup respawns. */
  readonly pickupRespawn: number;
}

/** Default match settings. */
export const MATCH: MatchSettings = {
  map: 'city',
  mode: 'war',
  friendlyFire: false,
  pickupRespawn: 40,
};
