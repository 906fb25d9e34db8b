import { CHARACTER } from '#content/stock/character.ts';
import type { ZoneLayout } from '#content/stock/hitZones.ts';
import type { MeleeDefinition } from '#content/stock/items/itemDefinition.ts';
import { freezeData } from '#core/plainData.ts';

/** What a body can do. Packages may name more. */
export interface BodyCapabilities {
  /** Carries, holds and wears items. */
  readonly items: boolean;
  /** Uses boats and vehicles. */
  readonly vehicles: boolean;
  readonly crouch: boolean;
  readonly lean: boolean;
  readonly jump: boolean;
  readonly prone: boolean;
  readonly [more: string]: boolean;
}

/** The claws of a body that holds nothing. */
export type NaturalWeapon = Pick<
  MeleeDefinition,
  'kind' | 'name' | 'damage' | 'range' | 'arc' | 'swing' | 'hitAt' | 'knockback'
> &
  Partial<MeleeDefinition> & { readonly id: string };

/** A box that turns with the body, in place of the upright cylinder. Metres. */
export interface BodyHitbox {
  readonly width: number;
  readonly length: number;
  /** From the feet forward to the box's middle; 0 when absent. */
  readonly offsetZ?: number;
}

type Triple = readonly [x: number, y: number, z: number];

/** One simple shape of a body that is drawn without a character model. */
export interface BodyPart {
  /** Where it hangs on the body. */
  readonly at: Triple;
  readonly size: Triple;
  /** From there to the shape's middle. */
  readonly offset?: Triple;
  /** 0xRRGGBB. */
  readonly color: number;
  /** "box" when absent. */
  readonly shape?: 'box' | 'sphere';
  /** Radians: a limb that swings as the body walks, and how far it is ahead of the others. */
  readonly gait?: number;
}

/** What kind of body somebody has. Read-only throughout. */
export interface BodyDefinition {
  readonly id: string;
  readonly label: string;
  /** Metres, standing. */
  readonly height: number;
  /** Metres above the feet, standing. */
  readonly eyeHeight: number;
  /** Metres. */
  readonly radius: number;
  /** Points. */
  readonly health: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** m/s. */
  readonly swimSpeed: number;
  /** m/s upward. */
  readonly jumpSpeed: number;
  /** Metres: the tallest ledge that it walks up. */
  readonly stepUp: number;
  readonly capabilities: BodyCapabilities;
  /** A body that carries no items has one. */
  readonly naturalWeapon?: NaturalWeapon;
  readonly hitbox?: BodyHitbox;
  /** A stock layout by name, or one of its own; hits on a body without one land nowhere in particular. */
  readonly hitZones?: string | ZoneLayout;
  readonly visual?: { readonly parts: readonly BodyPart[] };
}

export const HUMAN_BODY: BodyDefinition = freezeData({
  id: 'human',
  label: 'Human',
  height: CHARACTER.height,
  eyeHeight: CHARACTER.eyeHeight,
  radius: CHARACTER.radius,
  health: CHARACTER.health,
  walkSpeed: CHARACTER.walkSpeed,
  swimSpeed: CHARACTER.swimSpeed,
  jumpSpeed: CHARACTER.jumpSpeed,
  stepUp: CHARACTER.stepUp,
  capabilities: { items: true, vehicles: true, crouch: true, lean: true, jump: true, prone: true },
  hitZones: 'humanoid',
});
