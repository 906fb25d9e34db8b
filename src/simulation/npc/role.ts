// What a character is: how it behaves, whom it fights, how it looks, and what it is given.
import type { Outfit } from '#content/stock/outfits.ts';
import type { GivenBehavior, NpcBehavior } from './behavior.ts';
import type { NpcProfile } from './profile.ts';
import type { Reaction } from './reactions.ts';

/** What somebody looks like. */
export interface RoleLook {
  /** A character model; of several, each character has one. */
  readonly model?: string | readonly string[];
  readonly outfit?: Outfit;
}

export interface Supply {
  /** An item. */
  readonly id: string;
  readonly count: number;
}

/** Of a role that players may pick as their class. */
export interface RoleClass {
  /** How many may have it at a time. */
  readonly limit?: number;
  /** How often characters of the game have it, beside the other classes. */
  readonly npcWeight?: number;
  /** For the modes that read them. */
  readonly overflow?: unknown;
  readonly earned?: unknown;
}

/** What a role says of whoever is in it, player or not. A later word replaces an earlier one whole. */
export interface CharacterFields {
  readonly label?: string;
  /** A few letters for small displays. */
  readonly short?: string;
  /** One line. */
  readonly about?: string;
  readonly reaction?: Reaction;
  /** The side of characters of the game for whom nobody chose another. */
  readonly faction?: string;
  readonly body?: string;
  /** Weapons; the first is in hand. */
  readonly loadout?: readonly string[];
  /** One of these comes before them. */
  readonly oneOf?: readonly string[];
  readonly supplies?: readonly Supply[];
  /** Points of flat armour, beside that of clothes. */
  readonly armor?: number;
  /** Of the walking speed. */
  readonly speed?: number;
  /** Of a weapon's spread, standing still. */
  readonly stillSpread?: number;
  readonly noSprint?: boolean;
}

export const CHARACTER_FIELDS = Object.freeze([
  'label',
  'short',
  'about',
  'reaction',
  'faction',
  'body',
  'loadout',
  'oneOf',
  'supplies',
  'armor',
  'speed',
  'stillSpread',
  'noSprint',
] as const satisfies (keyof CharacterFields)[]);

/**
 * Whom a character fights now: null for nobody, undefined for the nearest enemy that it sees. Written as a method, so
 * that roles may say more exactly what they expect.
 */
export type Targeting = {
  choose(brain: object, context: object): object | null | undefined;
}['choose'];

type Records<Value> = Readonly<Record<string, Value>>;
/** The name of a registered behaviour, or one that is known here alone. */
export type BehaviorEntry = string | GivenBehavior;

/** What packages and modes say of a role, new or changed. What it leaves out stays as it was; null takes it away. */
export interface RoleSpec extends CharacterFields {
  /** The role that it starts from. A change can't say so. */
  readonly extends?: string;
  readonly behaviors?: readonly BehaviorEntry[];
  /** What a change adds, in place of its `behaviors`. */
  readonly add?: readonly BehaviorEntry[];
  readonly remove?: readonly string[];
  /** What multiplies the scores of behaviours; 0 turns one off. */
  readonly weights?: Records<number>;
  readonly profile?: Partial<NpcProfile>;
  readonly targeting?: Targeting | null;
  /** Never fights. Follows from the reaction unless it is said. */
  readonly calm?: boolean;
  readonly look?: RoleLook;
  /** Short for that of the look. */
  readonly outfit?: Outfit;
  /** What is different about the look in a faction. */
  readonly looks?: Records<RoleLook | null>;
  /** Settings by the names of abilities; null or false takes one away. */
  readonly abilities?: Records<unknown>;
  readonly class?: RoleClass | null;
}

/**
 * A role with everything that it inherits and that was changed about it. Nothing in it ever changes, so that whoever
 * is in the role can keep it. Records by names inherit nothing.
 */
export interface ResolvedRole extends CharacterFields {
  readonly id: string;
  /** From the first ancestor to the role itself. */
  readonly chain: readonly string[];
  /** The package that defined it, or "mode." and the id of the mode. */
  readonly owner: string;
  readonly label: string;
  readonly short: string;
  /** The label, for older content. */
  readonly name: string;
  readonly reaction: Reaction;
  readonly calm: boolean;
  readonly targeting?: Targeting;
  readonly behaviors: readonly NpcBehavior[];
  readonly weights: Records<number>;
  readonly profile: Partial<NpcProfile>;
  readonly look: RoleLook;
  readonly looks: Records<RoleLook>;
  readonly abilities: Records<unknown>;
  readonly class?: RoleClass;
}
