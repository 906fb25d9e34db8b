export interface MatchSettings {
  /** The map that is loaded when none is asked for. */
  readonly map: string;
  /** The mode that is offered first, and the one a round falls back to. */
  readonly mode: string;
  /** What every round starts with; a mode may change it while the round runs. */
  readonly friendlyFire: boolean;
  /** So many dead people stay in a world without corpses; the oldest go first. */
  readonly maxBodies: number;
  /** Seconds until an item that the map places is put back after it was taken. */
  readonly pickupRespawn: number;
}

/** What a game starts with, and how a round keeps its house. */
export const MATCH: MatchSettings = {
  map: 'city',
  mode: 'war',
  friendlyFire: false,
  maxBodies: 40,
  pickupRespawn: 40,
};
