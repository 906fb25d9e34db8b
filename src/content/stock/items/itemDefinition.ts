// Item definition types, the same for stock and package items.
import type { Vector3Tuple } from '#core/vector.ts';
import type { MountProp } from '../attachmentSlots.ts';
/** Cells of an inventory grid, [width, height]. */
export type GridSize = readonly [number, number];

export interface ItemBase {
  /** Shown to players. */
  readonly name: string;
  /**
   * Where the item is equipped: "primary", "throwable", or the name of a weapon or equipment slot. Absent for items
   * that are only carried.
   */
  readonly equip?: string;
  /** Cells of an inventory grid, [width, height]. An item without a size can't be carried. */
  readonly size?: GridSize;
  /** Maximum stack size; defaults to 1. */
  readonly stack?: number;
  /** 0xRRGGBB of the placeholder shape for an item without a model. */
  readonly color?: number;
  /** First-person view model and pose, such as those of the "rpg". */
  readonly view?: string;
  /** Third-person and pickup model, such as "rpg". */
  readonly model?: string;
  /** Model scale as a pickup. */
  readonly pickupScale?: number;
  /** Available only in modes that list the item. */
  readonly restricted?: boolean;
  /** The item that replaces this one. Legacy items still resolve, but are hidden from catalogues. */
  readonly legacy?: string;
  /** Spawn menu category and preview image of a package's item. */
  readonly spawnMenu?: { readonly category?: string; readonly preview?: unknown };
}

export interface Splash {
  /** Damage at the centre. */
  readonly damage: number;
  /** Metres. */
  readonly radius: number;
}

/** An explosive projectile, fired instead of a hitscan bullet. */
export interface Projectile {
  /** m/s. */
  readonly speed: number;
  /** m/s²; defaults to 9.8. */
  readonly gravity?: number;
  /** Direct-hit damage to a vehicle. */
  readonly direct?: number;
  /** The explosion. Without it, the projectile harms no character. */
  readonly splash?: Splash;
  /** The model that flies, such as "grenade"; defaults to "rocket". */
  readonly look?: string;
}

export interface GunDefinition extends ItemBase {
  readonly kind: 'gun';
  /** The ammunition item, which defines the bullet damage. */
  readonly ammo: string;
  /** Rounds. */
  readonly magazine: number;
  /** Spare rounds that come with a new gun, if its owner wears clothes with pockets. */
  readonly startReserve?: number;
  /** Seconds. */
  readonly fireInterval: number;
  /** Seconds; per round with `reloadPerRound`. */
  readonly reloadTime: number;
  /** Loads one round at a time; firing interrupts the reload. */
  readonly reloadPerRound?: boolean;
  /** Metres. */
  readonly range: number;
  /** Half-angle in radians. */
  readonly spread: number;
  /** Spread multiplier while aiming; defaults to 1. */
  readonly aimSpread?: number;
  /** Field of view while aiming, in degrees. */
  readonly aimFov?: number;
  /** Aim-down-sights rate per second; defaults to 12. */
  readonly aimSpeed?: number;
  /** Upward kick per shot, in radians; defaults to 0. */
  readonly recoil?: number;
  /** Fully automatic. */
  readonly auto?: boolean;
  /** Walk speed multiplier while held; defaults to 1. */
  readonly moveMultiplier?: number;
  /** Rays per shot; defaults to 1. */
  readonly pellets?: number;
  /** Used when the ammunition has no ballistics. */
  readonly damage?: number;
  /** With `damage`: [start in metres, end in metres, fraction left at the end]. */
  readonly falloff?: readonly [number, number, number];
  /** Makes it fire a projectile instead of bullets. */
  readonly projectile?: Projectile;
  /** Its attachment slots, as in ['optic'], or { optic: ['redDot'], muzzle: true } to allow only some attachments. */
  readonly attachments?: readonly string[] | Readonly<Record<string, true | readonly string[]>>;
  /** The mount properties that attachments are matched against. */
  readonly mount?: Readonly<Partial<Record<MountProp, string>>>;
  /** The fitted attachments, in slot order. */
  readonly attachmentIds?: readonly string[];
  /** Aims through a scope. */
  readonly scope?: boolean;
  /** NPCs don't choose it for targets nearer than this, in metres. */
  readonly minRange?: number;
  /** NPC burst length in shots, [min, max]. */
  readonly aiBurst?: readonly [number, number];
  /** The id of the shot's sound, such as "gunshot"; without one it is silent. */
  readonly sound?: string;
  /** Playback rate of the sound; defaults to 1. */
  readonly soundRate?: number;
  /** Defaults to 1. */
  readonly soundVolume?: number;
  /** Loudness for NPC hearing, where less than 0.5 counts as suppressed; defaults to 1. */
  readonly noise?: number;
  /** Damage per bullet to a boat's hull; defaults to an eighth of its damage. */
  readonly hullDamage?: number;
  /** Muzzle position in the gun's local space, in metres. */
  readonly muzzle?: Vector3Tuple;
  /** How an authored gun is held, aimed and fired. */
  readonly weapon?: Readonly<Record<string, unknown>>;
}

export interface MeleeDefinition extends ItemBase {
  readonly kind: 'melee';
  /** Hit points. */
  readonly damage: number;
  /** Metres. */
  readonly range: number;
  /** Radians: the full width of the swing. */
  readonly arc: number;
  /** Seconds. */
  readonly swing: number;
  /** Seconds into the swing at which the hit lands. */
  readonly hitAt: number;
  /** How hard it pushes characters and props: a knife has 2, a bat 9. */
  readonly knockback: number;
}

export interface ThrowableDefinition extends ItemBase {
  readonly kind: 'throwable';
  /** Always available and never consumed. */
  readonly infinite?: boolean;
  /** Seconds between throws. */
  readonly cooldown: number;
  /** Direct-hit damage. */
  readonly damage: number;
  /** m/s along the look direction. */
  readonly speed: number;
  /** Additional upward speed, in m/s. */
  readonly lift: number;
  /** Seconds until detonation; without a fuse it stops at the first impact. */
  readonly fuse?: number;
  /** Restitution. */
  readonly bounce?: number;
  readonly splash?: Splash;
  /** A smoke cloud instead of an explosion: radius in metres; total, growth and fade times in seconds. */
  readonly smoke?: {
    readonly radius?: number;
    readonly duration?: number;
    readonly grow?: number;
    readonly fade?: number;
  };
}

export interface ToolDefinition extends ItemBase {
  readonly kind: 'tool';
  /** The tool kind. Without one, only scripts know what it does. */
  readonly tool?: string;
  /** Healing range, in metres. */
  readonly reach?: number;
  /** Hit points healed per second. */
  readonly rate?: number;
  /** UI actions that are remapped while the tool is held. */
  readonly interfaceActions?: Readonly<Record<string, string>>;
  /** The hint shown while it is held; defaults to "Hold to use". */
  readonly useHint?: string;
}

/** Bullet damage falloff: linear from the maximum at one range to the minimum at another. */
interface Ballistics {
  /** Hit points. */
  readonly maxDamage: number;
  /** Hit points. */
  readonly minDamage: number;
  /** Metres. */
  readonly fullDamageRange: number;
  /** Metres. */
  readonly minDamageRange: number;
}

export interface AmmoDefinition extends ItemBase {
  readonly kind: 'ammo';
  /** Bullet damage by distance. Without it, the gun's own `damage` counts. */
  readonly ballistics?: Ballistics;
  /** Overrides the gun's projectile. */
  readonly projectile?: Projectile;
}

/** Gun stat modifiers, applied in the order `set`, `mul`, `add`. */
interface AttachmentEffect {
  /** The new value of a stat. */
  readonly set?: Readonly<Record<string, number | boolean>>;
  /** Factors. */
  readonly mul?: Readonly<Record<string, number>>;
  /** Amounts to add. */
  readonly add?: Readonly<Record<string, number>>;
}

export interface AttachmentDefinition extends ItemBase {
  readonly kind: 'attachment';
  /** The attachment slot. */
  readonly fits: string;
  /** The allowed values of each of the gun's mount properties. */
  readonly fitsMount?: Readonly<Record<string, readonly string[]>>;
  /** Absent for one that changes nothing. */
  readonly attachment?: AttachmentEffect;
  /** The primitive shape rendered on the gun. */
  readonly look?: { readonly shape: string; readonly color: number };
}

export interface Protection {
  /** Total damage that it can absorb. */
  readonly durability: number;
  /** Fraction of the body covered, for hits without a zone; defaults to 1. */
  readonly coverage?: number;
  /** The zones covered, fully or by a fraction. */
  readonly zones?: readonly string[] | Readonly<Record<string, number>>;
  /** Fraction absorbed, by damage kind. */
  readonly resist: Readonly<Record<string, number>>;
  /** Fraction of bullet damage absorbed, by ammunition; overrides `resist`. */
  readonly ammo?: Readonly<Record<string, number>>;
  /** Walk speed multiplier; defaults to 1. */
  readonly speed?: number;
  /** Durability lost per point absorbed; defaults to 1. */
  readonly wear?: number;
}

/** A slot in a piece of clothing for an insert, such as an armour plate. */
export interface InsertSlot {
  /** Unique within the garment. */
  readonly id: string;
  /** Shown in the inventory. */
  readonly label: string;
  /** Must equal the insert's `fits`. */
  readonly accepts: string;
  /** The insert only protects against hits from this side; defaults to all sides. */
  readonly facing?: 'front' | 'back';
  /** Overrides the insert's own zones. */
  readonly zones?: Protection['zones'];
}

/** 0xRRGGBB, or a colour that is resolved when the item is created. */
export type WornColor = number | 'team' | 'team-dark' | 'random';

export interface ClothingDefinition extends ItemBase {
  readonly kind: 'clothing';
  /** Pocket grids. */
  readonly grids?: readonly GridSize[];
  readonly look?: {
    readonly color?: WornColor;
    /** Shapes rendered on the body. */
    readonly pieces?: readonly string[];
    /** Short trousers. */
    readonly short?: boolean;
  };
  /** What it absorbs while worn. */
  readonly protection?: Protection;
  /** Slots for armour plates and the like. */
  readonly inserts?: readonly InsertSlot[];
  /** Visibility, 0 to 1; lower is better camouflage. */
  readonly camo?: number;
  /** Legacy flat armour points. */
  readonly armor?: number;
}

export interface PlateDefinition extends ItemBase {
  readonly kind: 'plate';
  /** The `accepts` of the slots that it goes into. */
  readonly fits: string;
  /** What it absorbs while inserted. */
  readonly protection: Protection;
}

export type ItemDefinition =
  | GunDefinition
  | MeleeDefinition
  | ThrowableDefinition
  | ToolDefinition
  | AmmoDefinition
  | AttachmentDefinition
  | ClothingDefinition
  | PlateDefinition;
