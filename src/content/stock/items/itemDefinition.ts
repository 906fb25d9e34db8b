// What an item is. Rows of the program and of packages have the same form.

/** Cells of an inventory grid, [width, height]. */
export type GridSize = readonly [number, number];

interface ItemBase {
  readonly name: string;
  /**
   * Where the item is held or worn: "primary", a weapon slot's name, "throwable", or an equipment slot's name.
   * What is only carried has none.
   */
  readonly equip?: string;
  /** An item without a size can't be carried. */
  readonly size?: GridSize;
  /** So many share one place in a grid; 1 when absent. */
  readonly stack?: number;
  /** 0xRRGGBB, of the plain shape that stands for an item without a model. */
  readonly color?: number;
  /** The pose and model in which the first person holds it. */
  readonly view?: string;
  /** The model in other people's hands and on the ground. */
  readonly model?: string;
  /** Of the model's size, lying on the ground. */
  readonly pickupScale?: number;
  /** True: only modes that list the item have it. */
  readonly restricted?: boolean;
  /** The item that replaces this one; old content still finds it, no catalogue shows it. */
  readonly legacy?: string;
  /** Where and how the spawn catalogue shows a package's item. */
  readonly spawnMenu?: { readonly category?: string; readonly preview?: unknown };
}

export interface Splash {
  /** Points at the centre. */
  readonly damage: number;
  /** Metres. */
  readonly radius: number;
}

/** What flies and explodes instead of a bullet. */
export interface Projectile {
  /** m/s. */
  readonly speed: number;
  /** m/s²; 9.8 when absent. */
  readonly gravity?: number;
  /** Points of damage to a vehicle that it strikes. */
  readonly direct?: number;
  readonly splash: Splash;
  /** The model that flies. */
  readonly look?: string;
}

/** What attachments ask of a gun. */
export interface GunMount {
  readonly class?: string;
  readonly rail?: string;
  readonly muzzle?: string;
  readonly magazine?: string;
}

export interface GunDefinition extends ItemBase {
  readonly kind: 'gun';
  /** The item that it loads, which owns the damage of its bullets. */
  readonly ammo: string;
  /** Rounds. */
  readonly magazine: number;
  /** Spare rounds that come with a new gun. */
  readonly startReserve?: number;
  /** Seconds. */
  readonly fireInterval: number;
  /** Seconds; for guns that load round by round, a round. */
  readonly reloadTime: number;
  /** True: loads round by round, and a shot ends the reload. */
  readonly reloadPerRound?: boolean;
  /** Metres. */
  readonly range: number;
  /** Radians to every side. */
  readonly spread: number;
  /** Of the spread, when aimed; 1 when absent. */
  readonly aimSpread?: number;
  /** Degrees: the field of view when aimed. */
  readonly aimFov?: number;
  /** Per second: how fast the gun is brought to the eye; 12 when absent. */
  readonly aimSpeed?: number;
  /** Radians that a shot kicks upward. */
  readonly recoil?: number;
  /** True: fires on while the trigger is held. */
  readonly auto?: boolean;
  /** Of the walking speed, with the gun in hand. */
  readonly moveMultiplier?: number;
  /** Rays a shot; 1 when absent. */
  readonly pellets?: number;
  /** Points, for guns whose ammunition says nothing about damage. */
  readonly damage?: number;
  /** With `damage`: [start metres, end metres, share that is left at the end]. */
  readonly falloff?: readonly [number, number, number];
  readonly projectile?: Projectile;
  /** The slots that it has; a map may name the only attachments that go into one. */
  readonly attachments?: readonly string[] | Readonly<Record<string, true | readonly string[]>>;
  readonly mount?: GunMount;
  /** The items fitted to it, in the order of its slots. */
  readonly attachmentIds?: readonly string[];
  /** True: aims through a scope. */
  readonly scope?: boolean;
  /** Metres: people of the game don't choose it for nearer targets. */
  readonly minRange?: number;
  /** Shots, [least, most], that people of the game fire at a time. */
  readonly aiBurst?: readonly [number, number];
  readonly sound?: string;
  /** Of the recording's own speed. */
  readonly soundRate?: number;
  readonly soundVolume?: number;
  /** How loud it is to those who listen; 1 when absent, suppressed below 0.5. */
  readonly noise?: number;
  /** Points that a bullet takes off a boat's hull; an eighth of its damage when absent. */
  readonly hullDamage?: number;
  /** Metres in the gun's own space: where shots leave it. */
  readonly muzzle?: readonly [number, number, number];
  /** How an authored gun is held, aimed and fired. */
  readonly weapon?: Readonly<Record<string, unknown>>;
}

export interface MeleeDefinition extends ItemBase {
  readonly kind: 'melee';
  /** Points. */
  readonly damage: number;
  /** Metres. */
  readonly range: number;
  /** Radians: the full width of the swing. */
  readonly arc: number;
  /** Seconds. */
  readonly swing: number;
  /** Seconds into the swing at which it lands. */
  readonly hitAt: number;
  readonly knockback: number;
}

export interface ThrowableDefinition extends ItemBase {
  readonly kind: 'throwable';
  /** True: always at hand and never used up. */
  readonly infinite?: boolean;
  /** Seconds between throws. */
  readonly cooldown: number;
  /** Points, for whom it hits. */
  readonly damage: number;
  /** m/s along the look direction. */
  readonly speed: number;
  /** m/s upward, on top. */
  readonly lift: number;
  /** Seconds until it goes off; without a fuse it stops at the first thing that it hits. */
  readonly fuse?: number;
  /** How much of its speed a bounce gives back. */
  readonly bounce?: number;
  readonly splash?: Splash;
  /** A cloud instead of an explosion: metres, and seconds in all, to grow and to fade. */
  readonly smoke?: {
    readonly radius: number;
    readonly duration: number;
    readonly grow: number;
    readonly fade: number;
  };
}

export interface ToolDefinition extends ItemBase {
  readonly kind: 'tool';
  /** What the tool does. */
  readonly tool: string;
  /** Metres to the patient. */
  readonly reach?: number;
  /** Points of health a second. */
  readonly rate?: number;
  /** Actions of the interface that mean another one while the tool is held. */
  readonly interfaceActions?: Readonly<Record<string, string>>;
  readonly useHint?: string;
}

/** A bullet's damage: the most up to one distance, the least from another, a straight line in between. */
export interface Ballistics {
  /** Points. */
  readonly maxDamage: number;
  /** Points. */
  readonly minDamage: number;
  /** Metres. */
  readonly fullDamageRange: number;
  /** Metres. */
  readonly minDamageRange: number;
}

export interface AmmoDefinition extends ItemBase {
  readonly kind: 'ammo';
  readonly ballistics?: Ballistics;
  /** Flies in place of the gun's own. */
  readonly projectile?: Projectile;
}

/** Changes to a gun's numbers: `set` replaces, then `mul` multiplies, then `add` adds. */
export interface AttachmentEffect {
  readonly set?: Readonly<Record<string, number | boolean>>;
  readonly mul?: Readonly<Record<string, number>>;
  readonly add?: Readonly<Record<string, number>>;
}

export interface AttachmentDefinition extends ItemBase {
  readonly kind: 'attachment';
  /** The slot that it goes into. */
  readonly fits: string;
  /** Each of these must be one of the listed values on the gun. */
  readonly fitsMount?: Readonly<Record<string, readonly string[]>>;
  readonly attachment: AttachmentEffect;
  /** The plain shape that stands for it on the gun. */
  readonly look?: { readonly shape: string; readonly color: number };
}

export interface Protection {
  /** Points of damage that it absorbs in all. */
  readonly durability: number;
  /** The share of the body behind it, for hits without a zone; 1 when absent. */
  readonly coverage?: number;
  /** The zones that it covers, fully or by a share. */
  readonly zones?: readonly string[] | Readonly<Record<string, number>>;
  /** The share that it absorbs of each kind of damage. */
  readonly resist: Readonly<Record<string, number>>;
  /** The share that it absorbs of bullets of one ammunition, in place of `resist`. */
  readonly ammo?: Readonly<Record<string, number>>;
  /** Of the walking speed; 1 when absent. */
  readonly speed?: number;
  /** Durability lost for every point absorbed; 1 when absent. */
  readonly wear?: number;
}

/** A place of a piece of clothing that another item goes into. */
export interface InsertSlot {
  readonly id: string;
  readonly label: string;
  /** What the item must say that it fits. */
  readonly accepts: string;
  /** Only hits from this side meet the insert; from all sides when absent. */
  readonly facing?: 'front' | 'back';
  /** In place of the inserted item's own. */
  readonly zones?: Protection['zones'];
}

/** 0xRRGGBB, or a colour that is settled when the item is made. */
export type WornColor = number | 'team' | 'team-dark' | 'random';

export interface ClothingDefinition extends ItemBase {
  readonly kind: 'clothing';
  /** Its pockets. */
  readonly grids?: readonly GridSize[];
  readonly look?: {
    readonly color?: WornColor;
    /** Shapes that are drawn on the body. */
    readonly pieces?: readonly string[];
    /** True: short trousers. */
    readonly short?: boolean;
  };
  readonly protection?: Protection;
  readonly inserts?: readonly InsertSlot[];
  /** How well it is seen, 0 to 1; lower hides better. */
  readonly camo?: number;
  /** Points of flat armour, of older content. */
  readonly armor?: number;
}

export interface PlateDefinition extends ItemBase {
  readonly kind: 'plate';
  readonly fits: string;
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

export type ItemKind = ItemDefinition['kind'];
