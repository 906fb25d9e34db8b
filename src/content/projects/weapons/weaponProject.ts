// The Weapon Workshop's document: a pack of guns and their own ammunition, saved as a `.zbweapons` file. Points are in
// gun space (metres, +y up, the barrel along −z); rotations are Euler angles in radians, order XYZ.
import type { Socket, WeaponAuthoring } from '#content/definitions/weapons/weaponDefinition.ts';
import type { AmmoDefinition, GunDefinition } from '#content/stock/items/itemDefinition.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { WorkshopProject } from '../projectMetadata.ts';

type Mutable<Fields> = { -readonly [Key in keyof Fields]: Fields[Key] };

export interface Grip {
  position: Vector3Tuple;
  rotation: Vector3Tuple;
}

/** A gun's `weapon` block, editable. */
export type WeaponProfile = Mutable<
  Omit<WeaponAuthoring, 'primaryGrip' | 'secondaryGrip' | 'sight' | 'emitters' | 'sockets'>
> & {
  primaryGrip: Grip;
  secondaryGrip?: Grip;
  sight?: { position: Vector3Tuple; eyeRelief: number };
  emitters: { id: string; position: Vector3Tuple; direction: Vector3Tuple }[];
  sockets: Partial<Record<Socket, Grip>>;
};

export type AuthoredGun = Mutable<Omit<GunDefinition, 'weapon'>> & { weapon: WeaponProfile };

/** Places a mesh in gun space: scaled, then rotated, then offset. */
export interface ModelPlacement {
  scale: number;
  rotation: Vector3Tuple;
  offset: Vector3Tuple;
}

export interface WeaponModelRef extends Partial<ModelPlacement> {
  /** A key of `BUILTIN_MODELS`; used when there is no `data`. */
  builtin?: string;
  /** An imported GLB file, as base64. */
  data?: string;
  fileName?: string;
}

/** Points that the author marked on the model, to fit it to the hands. */
export type OrientationMarks = Partial<Record<'front' | 'rear' | 'top', Vector3Tuple>>;

export interface WeaponEntry {
  /** Names the model file and, after the pack's id and a dot, the registered item. */
  id: string;
  definition: AuthoredGun;
  model: WeaponModelRef;
  orientation?: OrientationMarks;
}

export interface WeaponProject extends WorkshopProject {
  formatVersion: typeof WEAPON_PROJECT_FORMAT;
  weapons: WeaponEntry[];
  ammo?: Record<string, AmmoDefinition>;
}

export const WEAPON_FORMAT = 'zembrick.weapons';
/** The format's version. */
export const WEAPON_PROJECT_FORMAT = 1;

/** The stock gun models that a weapon may use, with their labels. */
export const BUILTIN_MODELS: ReadonlyMap<string, string> = new Map([
  ['glock', 'Pistol'],
  ['revolver', 'Revolver'],
  ['fal', 'FAL rifle'],
  ['ak', 'AK rifle'],
  ['m4', 'M4 rifle'],
  ['shotgun', 'Shotgun'],
  ['rpg', 'Rocket launcher'],
  ['smg', 'Submachine gun'],
  ['lmg', 'Machine gun'],
  ['dmr', 'Marksman rifle'],
  ['snubnose', 'Snubnose revolver'],
  ['sniper50', 'Heavy sniper'],
]);

/** A model's placement with its defaults applied. */
export const modelPlacement = ({
  scale = 1,
  rotation = [0, 0, 0],
  offset = [0, 0, 0],
}: WeaponModelRef): ModelPlacement => ({ scale, rotation, offset });
