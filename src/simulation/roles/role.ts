// Roles define a character's behaviour, targeting, look and equipment.
import type { Outfit } from '#content/stock/outfits.ts';
import { recordKeys } from '#core/plainData.ts';
import type { GivenBehavior, NpcBehavior } from './behavior.ts';
import type { NpcProfile } from './profile.ts';
import type { Reaction } from './reactions.ts';

/** A role's appearance. */
export interface RoleLook {
  /** A character model, or a list from which each character gets one. */
  readonly model?: string | readonly string[];
  /** The clothes. */
  readonly outfit?: Outfit;
}

interface Supply {
  /** An item id. */
  readonly id: string;
  /** How many. */
  readonly count: number;
}

/** Settings of a role that players may pick as their class. */
export interface RoleClass {
  /** The maximum number of characters with this class at a time. */
  readonly limit?: number;
  /** The relative weight of this class among NPCs. */
  readonly npcWeight?: number;
  /** Interpreted by modes. */
  readonly overflow?: unknown;
  /** Interpreted by modes. */
  readonly earned?: unknown;
}

/** The role fields that apply to both players and NPCs. An override replaces a field whole. */
export interface CharacterFields {
  readonly label?: string;
  /** An abbreviation for small displays. */
  readonly short?: string;
  /** A one-line description. */
  readonly about?: string;
  /** How it reacts to others. "flee" and "surrender" never fight. */
  readonly reaction?: Reaction;
  /** The default faction of NPCs. */
  readonly faction?: string;
  /** The id of a body; defaults to "human". */
  readonly body?: string;
  /** Weapons; the first is equipped. */
  readonly loadout?: readonly string[];
  /** Weapons of which one is picked and put before the loadout. */
  readonly oneOf?: readonly string[];
  /** Items in the pockets. */
  readonly supplies?: readonly Supply[];
  /** Flat armour points, in addition to those of clothes. */
  readonly armor?: number;
  /** Walk speed multiplier. */
  readonly speed?: number;
  /** Weapon spread multiplier while standing still. */
  readonly stillSpread?: number;
  /** Can't sprint. */
  readonly noSprint?: boolean;
}

export const CHARACTER_FIELDS: readonly (keyof CharacterFields)[] = Object.freeze(
  recordKeys<keyof CharacterFields>({
    label: true,
    short: true,
    about: true,
    reaction: true,
    faction: true,
    body: true,
    loadout: true,
    oneOf: true,
    supplies: true,
    armor: true,
    speed: true,
    stillSpread: true,
    noSprint: true,
  }),
);

/**
 * Selects an NPC's target: null for none, undefined for the nearest visible enemy. Declared as a method so that its
 * parameters are bivariant and roles may narrow them.
 */
export type Targeting<Ai = unknown, Context = unknown> = {
  choose(brain: Ai, context: Context): object | null | undefined;
}['choose'];

type Records<Value> = Readonly<Record<string, Value>>;
/** The name of a registered behaviour, or an inline one. */
export type BehaviorEntry<Ai = unknown, Context = unknown> = string | GivenBehavior<Ai, Context>;

/** A role definition or patch from a package or mode. Omitted fields are inherited; null removes them. */
export interface RoleSpec<Ai = unknown, Context = unknown> extends CharacterFields {
  /** The parent role. Not allowed in a patch. */
  readonly extends?: string;
  /** What NPCs do: ids of registered behaviours, or behaviours. */
  readonly behaviors?: readonly BehaviorEntry<Ai, Context>[];
  /** Behaviours that a patch adds, instead of `behaviors`. */
  readonly add?: readonly BehaviorEntry<Ai, Context>[];
  /** Ids of inherited behaviours to drop. */
  readonly remove?: readonly string[];
  /** Score multipliers by behaviour; 0 disables one. */
  readonly weights?: Records<number>;
  /** Perception and combat. */
  readonly profile?: Partial<NpcProfile>;
  /** Chooses an NPC's target: null for none, undefined for the nearest visible enemy. */
  readonly targeting?: Targeting<Ai, Context> | null;
  /** Never fights. Defaults according to `reaction`. */
  readonly calm?: boolean;
  /** The character model or outfit. */
  readonly look?: RoleLook;
  /** Shorthand for `look.outfit`. */
  readonly outfit?: Outfit;
  /** Look overrides by faction. */
  readonly looks?: Records<RoleLook | null>;
  /** Settings by ability name; null or false removes one. */
  readonly abilities?: Records<unknown>;
  readonly class?: RoleClass | null;
}

export const ROLE_FIELDS: readonly (keyof RoleSpec)[] = Object.freeze([
  ...CHARACTER_FIELDS,
  ...recordKeys<Exclude<keyof RoleSpec, keyof CharacterFields>>({
    extends: true,
    behaviors: true,
    add: true,
    remove: true,
    weights: true,
    profile: true,
    targeting: true,
    calm: true,
    look: true,
    outfit: true,
    looks: true,
    abilities: true,
    class: true,
  }),
]);

/**
 * A role with inheritance and patches applied. It is immutable, so characters can keep a reference. Its name-keyed
 * records have null prototypes.
 */
export interface ResolvedRole extends CharacterFields {
  readonly id: string;
  /** The inheritance chain, from the root to this role. */
  readonly chain: readonly string[];
  /** The defining package, or "mode." followed by the mode's id. */
  readonly owner: string;
  readonly label: string;
  readonly short: string;
  /** Alias of `label`, for legacy content. */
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
