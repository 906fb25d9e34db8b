import type { Range } from '#content/stock/npcCombat.ts';
import { freezeData } from '#core/plainData.ts';

/** What a character of the game perceives, and how it fights. Packages may keep numbers of their own in it. */
export interface NpcProfile {
  /** Metres within which it can see a target. */
  readonly sight: number;
  /** The cosine of the widest angle to its look at which it still sees somebody who isn't close. */
  readonly viewCos: number;
  /** Seconds between two looks around. */
  readonly scanEvery: number;
  /** Seconds that it remembers where it last saw somebody. */
  readonly memory: number;
  /** Both are for the behaviours of packages. */
  readonly hearing: number;
  readonly suppression: number;
  /** Metres around itself within which it looks for cover. */
  readonly coverRadius: number;
  /** Metres within which a comrade makes a place behind cover too crowded. */
  readonly spacing: number;
  /** Metres within which a medic looks for the wounded. */
  readonly medicSearch: number;
  /** Seconds after a hit from which it no longer counts as under fire. */
  readonly medicCalm: number;
  /** Seconds between two grenades. */
  readonly grenadeEvery: number;
  /** Metres within which it goes after enemies that it can't see; 0: it doesn't. */
  readonly huntRadius: number;
  /** Metres that it runs from danger. */
  readonly fleeDistance: Range;
  readonly [more: string]: unknown;
}

/** What roles start from. */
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
