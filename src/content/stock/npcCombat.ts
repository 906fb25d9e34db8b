import type { StockItemId } from './items.ts';

/** A range that is sampled uniformly. */
export type Range = readonly [min: number, max: number];

/** Includes the legacy ids that older items still carry. */
type WeaponId = StockItemId | 'fal' | 'ak' | 'm4';

interface NpcCombatTuning {
  /** Seconds to pause while wandering. */
  readonly wanderPause: Range;
  /** Shots per burst with a semi-automatic gun. */
  readonly gunBurst: Range;
  /** Shots per burst with an automatic gun. */
  readonly autoBurst: Range;
  /** Throws or swings per burst. */
  readonly burst: Range;
  /** Weapon preference by the item's original id, best first. */
  readonly weaponOrder: readonly string[];
  /** Beyond this distance in metres, NPCs throw rocks instead of using a melee weapon. */
  readonly meleeSwitch: number;
  /** Preferred distance to the target in metres, by the held item's original id. */
  readonly preferredRange: Readonly<Record<string, number | undefined>>;
  /** Metres. */
  readonly weaponSearchRadius: number;
  /** Preferred distance in metres with any other item. */
  readonly footRange: number;
  /** Seconds of strafing between bursts. */
  readonly repositionTime: Range;
  /** Distance in metres at which an NPC leaves its boat to pursue a target on land. */
  readonly disembarkRange: number;
  /** Distance in metres at which a boat stops to fight. */
  readonly engageDistance: number;
  /** Metres. */
  readonly throwRange: number;
  /** Seconds of driving a boat between attacks. */
  readonly driveTime: Range;
  /** Seconds between throws or swings. */
  readonly throwInterval: Range;
  /** Seconds before the first shot of an attack. */
  readonly reactionTime: number;
  /** Base aim error of a throw, in metres. */
  readonly aimError: number;
  /** Additional aim error per metre of distance. */
  readonly aimErrorPerMeter: number;
  /** Assumed throw speed in m/s, for leading a moving target. */
  readonly rockSpeedGuess: number;
  /** Radius in metres within which swimmers look for a boat. */
  readonly swimSearchRadius: number;
}

/** NPC combat tuning. */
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
