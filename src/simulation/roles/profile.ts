import type { Range } from '#content/stock/npcCombat.ts';
import { freezeData } from '#core/plainData.ts';

/** An NPC's perception and combat parameters. Packages may add their own. */
export interface NpcProfile {
  /** Sight range in metres. */
  readonly sight: number;
  /** The cosine of the view cone's half angle. Doesn't apply to close targets. */
  readonly viewCos: number;
  /** Seconds between target scans. */
  readonly scanEvery: number;
  /** Seconds for which a target's last seen position is remembered. */
  readonly memory: number;
  /** Hearing range in metres. Soldiers turn to an enemy's gunshots within 0.4 of it. */
  readonly hearing: number;
  /** For package behaviours. */
  readonly suppression: number;
  /** The cover search radius in metres. */
  readonly coverRadius: number;
  /** Metres within which an ally makes a cover spot too crowded. */
  readonly spacing: number;
  /** The radius in metres within which a medic looks for wounded. */
  readonly medicSearch: number;
  /** Seconds after a hit until it no longer counts as under fire. */
  readonly medicCalm: number;
  /** Seconds between grenades. */
  readonly grenadeEvery: number;
  /** The radius in metres within which it hunts unseen enemies; 0 disables hunting. */
  readonly huntRadius: number;
  /** How far it flees, in metres. */
  readonly fleeDistance: Range;
  /** A follower's nearest and farthest distance to its leader, in metres. */
  readonly followDistance?: Range;
  /** Metres from its leader beyond which a follower gives up a search. */
  readonly followLeash?: number;
  /** False keeps it from fetching weapons. */
  readonly allowLoot?: boolean;
  readonly [more: string]: unknown;
}

/** The defaults that roles override. */
export const BASE_PROFILE: NpcProfile = freezeData({
  sight: 115,
  viewCos: -0.15,
  scanEvery: 0.45,
  memory: 8,
  hearing: 75,
  suppression: 4,
  coverRadius: 12,
  spacing: 4,
  medicSearch: 35,
  medicCalm: 3,
  grenadeEvery: 14,
  huntRadius: 0,
  fleeDistance: [35, 70],
});
