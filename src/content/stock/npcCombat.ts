import type { StockItemId } from './items.ts';

/** The least and the most; what lies between is as likely. */
export type Range = readonly [least: number, most: number];

/** Ids that items of older content still carry. */
type WeaponId = StockItemId | 'fal' | 'ak' | 'm4';

export interface NpcCombatTuning {
  /** Seconds at a spot before a peaceful stroll goes on. */
  readonly wanderPause: Range;
  /** Shots at a time with a gun that fires one a pull. */
  readonly gunBurst: Range;
  /** Shots at a time with an automatic gun. */
  readonly autoBurst: Range;
  /** Throws or swings at a time. */
  readonly burst: Range;
  /** Weapons by the id that the item was made under, best first. */
  readonly weaponOrder: readonly string[];
  /** Metres: farther off, a blade stays away and rocks fly. */
  readonly meleeSwitch: number;
  /** Metres to the target, by the id that the held item was made under. */
  readonly preferredRange: Readonly<Record<string, number | undefined>>;
  /** Metres. */
  readonly weaponSearchRadius: number;
  /** Metres to the target with any other item in hand. */
  readonly footRange: number;
  /** Seconds of moving sideways between bursts. */
  readonly repositionTime: Range;
  /** Metres: from a boat, a target on land is followed on foot from here. */
  readonly disembarkRange: number;
  /** Metres: where a boat stops to fight. */
  readonly engageDistance: number;
  /** Metres. */
  readonly throwRange: number;
  /** Seconds of driving a boat between attacks. */
  readonly driveTime: Range;
  /** Seconds between throws or swings. */
  readonly throwInterval: Range;
  /** Seconds before the first shot of an attack. */
  readonly reactionTime: number;
  /** Metres that a throw misses by at no distance at all. */
  readonly aimError: number;
  /** Metres more for every metre of distance. */
  readonly aimErrorPerMeter: number;
  /** m/s that a throw is thought to have when it leads a moving target. */
  readonly rockSpeedGuess: number;
  /** Metres: where swimmers look for a boat. */
  readonly swimSearchRadius: number;
}

/** How the people of the game fight. */
export const AI: NpcCombatTuning = {
  wanderPause: [2, 6],
  gunBurst: [2, 3],
  autoBurst: [5, 10],
  burst: [2, 4],
  weaponOrder: [
    'hmg',
    'lmg',
    'sniper50',
    'fal',
    'ak',
    'm4',
    'rifle',
    'dmr',
    'smg',
    'shotgun',
    'revolver',
    'snubnose',
    'glock',
    'katana',
    'bat',
    'knife',
  ] satisfies WeaponId[],
  meleeSwitch: 9,
  preferredRange: {
    rock: 18,
    sniper50: 85,
    fal: 42,
    ak: 30,
    m4: 32,
    snubnose: 18,
    revolver: 24,
    glock: 20,
    smg: 16,
    shotgun: 8,
    rifle: 34,
    lmg: 32,
    hmg: 32,
    dmr: 60,
    knife: 1.2,
    bat: 1.6,
    katana: 1.8,
  } satisfies { [Id in WeaponId]?: number },
  weaponSearchRadius: 30,
  footRange: 22,
  repositionTime: [1, 2.5],
  disembarkRange: 28,
  engageDistance: 24,
  throwRange: 46,
  driveTime: [3, 6],
  throwInterval: [0.7, 1.4],
  reactionTime: 0.6,
  aimError: 0.8,
  aimErrorPerMeter: 0.05,
  rockSpeedGuess: 24,
  swimSearchRadius: 45,
};
