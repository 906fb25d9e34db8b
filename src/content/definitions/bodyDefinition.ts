import { CHARACTER } from '#content/stock/character.ts';
import type { ZoneLayout } from '#content/stock/hitZones.ts';
import type { MeleeDefinition } from '#content/stock/items/itemDefinition.ts';
import { freezeData } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

/** What a body can do. Packages may add their own flags. */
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

/** The built-in melee attack (claws, bite) of a body without items. */
export interface NaturalWeapon
  extends Pick<
    MeleeDefinition,
    'kind' | 'name' | 'damage' | 'range' | 'arc' | 'swing' | 'hitAt' | 'knockback' | 'view' | 'model'
  > {
  /** Any name; events and statistics use it. */
  readonly id: string;
}

/** A box that rotates with the body and replaces the upright cylinder. Metres. */
interface BodyHitbox {
  /** Metres. */
  readonly width: number;
  /** Metres. */
  readonly length: number;
  /** Forward offset from the feet to the box centre; defaults to 0. */
  readonly offsetZ?: number;
}

/** A primitive shape of a body that is rendered without a character model. */
export interface BodyPart {
  /** Pivot position on the body. */
  readonly at: Vector3Tuple;
  /** Metres: width, height and depth of a box, but the radii of a sphere. */
  readonly size: Vector3Tuple;
  /** From the pivot to the shape's centre. */
  readonly offset?: Vector3Tuple;
  /** 0xRRGGBB. */
  readonly color: number;
  /** Defaults to "box". */
  readonly shape?: 'box' | 'sphere';
  /** Walk-cycle phase in radians. When set, the part swings as a limb. */
  readonly gait?: number;
}

/** A character's body type. Deeply frozen. */
export interface BodyDefinition {
  readonly id: string;
  readonly label: string;
  /** Metres, standing. */
  readonly height: number;
  /** Metres above the feet, standing. */
  readonly eyeHeight: number;
  /** Metres. */
  readonly radius: number;
  /** Hit points. */
  readonly health: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** m/s. */
  readonly swimSpeed: number;
  /** m/s upward. */
  readonly jumpSpeed: number;
  /** Maximum step height in metres. */
  readonly stepUp: number;
  /** What it can do. */
  readonly capabilities: BodyCapabilities;
  /** Required when the body can't carry items. */
  readonly naturalWeapon?: NaturalWeapon;
  /** Replaces the upright cylinder of the height and radius. */
  readonly hitbox?: BodyHitbox;
  /** A stock layout name or a custom layout. Without one, hits have no zone. */
  readonly hitZones?: string | ZoneLayout;
  /** Shapes that draw it when it has no character model. */
  readonly visual?: { readonly parts: readonly BodyPart[] };
}

/** A body as packages write it: what it leaves out is the human's. */
export interface AuthoredBody extends Partial<Omit<BodyDefinition, 'id' | 'capabilities'>> {
  readonly capabilities?: Partial<BodyCapabilities>;
}

/** The fields that `HUMAN_BODY` lacks. */
const OTHER_FIELDS = ['naturalWeapon', 'hitbox', 'visual'] as const satisfies (keyof BodyDefinition)[];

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

export const BODY_FIELDS: readonly string[] = [...Object.keys(HUMAN_BODY), ...OTHER_FIELDS];
