// Validators for the guns and ammunition that packages define, run once on registration.
import { assert, isVector3Tuple, isWithin } from '#core/checks.ts';
import { cloneData, fieldsOf, isRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import {
  type GripPoint,
  sightAlignedAds,
  type WeaponBlock,
  type WeaponEmitter,
  type WeaponSight,
} from './weaponBlock.ts';

export const WEAPON_PRESETS = ['pistol', 'rifle', 'launcher'] as const;
export type WeaponPreset = (typeof WEAPON_PRESETS)[number];

/** Metres from the eye to the sight, when aimed. */
export const DEFAULT_EYE_RELIEF = 0.3;
export const EYE_RELIEF_RANGE: readonly [number, number] = [0.02, 2];
/** Degrees. */
export const AIM_FOV_RANGE: readonly [number, number] = [8, 100];

const SOCKETS = ['optic', 'muzzle', 'underbarrel', 'magazine'] as const;
export type Socket = (typeof SOCKETS)[number];

/** The validated `weapon` block, with defaults applied. */
export interface WeaponAuthoring extends WeaponBlock {
  readonly apiVersion: 1;
  /** Handling preset. */
  readonly preset: WeaponPreset;
  /** Whether a shot fires all emitters at once or cycles through them; defaults to "simultaneous". */
  readonly pattern: 'simultaneous' | 'alternating';
  /** Rounds, 1 to 16; defaults to 1. */
  readonly ammoPerEmitter: number;
  /** Attachment points on the model. */
  readonly sockets: Readonly<Partial<Record<Socket, GripPoint>>>;
  /** The model's transform in the gun's local space. */
  readonly modelTransform?: {
    /** Above 0, up to 1000. */
    readonly scale: number;
    /** Radians about x, y and z. */
    readonly rotation: Vector3Tuple;
    /** Metres. */
    readonly offset: Vector3Tuple;
  };
}

/** A point on a gun as packages write it. */
export interface AuthoredGunPoint extends Partial<GripPoint> {}

/** The `weapon` block as packages write it. */
export interface AuthoredWeapon
  extends Pick<WeaponAuthoring, 'apiVersion' | 'preset'>,
    Partial<
      Pick<
        WeaponAuthoring,
        'pattern' | 'ammoPerEmitter' | 'scale' | 'heldScale' | 'hip' | 'ads' | 'modelTransform'
      >
    > {
  /** The muzzles, 1 to 16. */
  readonly emitters: readonly Partial<WeaponEmitter>[];
  /** Where the main hand holds the gun. */
  readonly primaryGrip?: AuthoredGunPoint;
  /** Where the other hand holds it. */
  readonly secondaryGrip?: AuthoredGunPoint;
  /** The point that is in the middle of the screen when aiming; it replaces `ads`. */
  readonly sight?: Partial<WeaponSight>;
  /** Where attachments sit on the model. With an optic fitted, aiming centres its dot, 0.02 m above `optic`. */
  readonly sockets?: { readonly [Name in Socket]?: AuthoredGunPoint };
}

export const MAX_EMITTERS = 16;
const MAX_AMMO_PER_EMITTER = 16;
const MAX_MAGAZINE = 1000;
const MAX_SCALE = 100;
export const MAX_MODEL_SCALE = 1000;
const MAX_COORDINATE = 1000;
const ORIGIN: Vector3Tuple = [0, 0, 0];
const FORWARD: Vector3Tuple = [0, 0, -1];
const MUZZLE: Vector3Tuple = [0, 0, -0.3];
const RIFLE = { hip: [0.2, -0.2, -0.4], ads: [0, -0.094, -0.38] } as const;
/** Default hand positions relative to the eye. */
export const DEFAULT_HAND_POSITIONS: Readonly<
  Record<WeaponPreset, { readonly hip: Vector3Tuple; readonly ads: Vector3Tuple }>
> = {
  pistol: { hip: [0.2, -0.16, -0.5], ads: [0, -0.065, -0.36] },
  rifle: RIFLE,
  launcher: RIFLE,
};

type Given = Readonly<Record<string, unknown>>;

const isPositive = (value: unknown, max = Number.MAX_VALUE): value is number =>
  isWithin(value, 0, max) && value > 0;
const isNonNegative = (value: unknown): boolean => isWithin(value, 0, Number.MAX_VALUE);
const isIntegerWithin = (value: unknown, min: number, max: number): value is number =>
  Number.isInteger(value) && isWithin(value, min, max);

function vector(value: unknown, label: string, fallback: Vector3Tuple = ORIGIN): Vector3Tuple {
  const given = value ?? fallback;
  assert(isVector3Tuple(given, -MAX_COORDINATE, MAX_COORDINATE), `${label} needs three finite coordinates`);
  return [...given];
}

function gripPoint(value: unknown, label: string): GripPoint {
  const { position, rotation } = fieldsOf(value);
  return { position: vector(position, label), rotation: vector(rotation, `${label} rotation`) };
}

/** Returns a validated copy of a gun; throws on the first error. One without a `weapon` block is only copied. */
export function weaponDefinition(value: unknown): object {
  if (!isRecord(value) || value.kind !== 'gun') throw new Error('Weapon definition needs kind gun');
  const gun = cloneData(value);
  if (gun.weapon === undefined || gun.weapon === null) return gun;
  const weapon = weaponBlock(fieldsOf(gun.weapon));
  const { magazine, fireInterval, range, reloadTime, aimFov } = gun;
  assert(
    isIntegerWithin(magazine, 1, MAX_MAGAZINE) && isPositive(fireInterval) && isPositive(range),
    'Invalid weapon magazine, firing interval or range',
  );
  for (const field of ['reloadTime', 'spread', 'aimSpread', 'recoil']) {
    assert(gun[field] === undefined || isNonNegative(gun[field]), `Invalid weapon ${field}`);
  }
  assert(isPositive(reloadTime), 'Weapon needs a positive reload time');
  assert(
    aimFov === undefined || isWithin(aimFov, ...AIM_FOV_RANGE),
    'Aim zoom (field of view) must be between 8 and 100 degrees',
  );
  const firing = weapon.pattern === 'simultaneous' ? weapon.emitters.length : 1;
  assert(Number(magazine) >= firing * weapon.ammoPerEmitter, 'Magazine cannot supply one complete shot');
  return { ...gun, weapon };
}

function weaponBlock(given: Given): WeaponAuthoring {
  const { apiVersion, preset, emitters, pattern = 'simultaneous', ammoPerEmitter = 1 } = given;
  const { scale = 1, heldScale = 1, sight: givenSight, modelTransform, secondaryGrip, ...others } = given;
  assert(apiVersion === 1, 'Unsupported weapon authoring API version', 'apiVersion must be 1');
  const presets = WEAPON_PRESETS.join(', ');
  assert(WEAPON_PRESETS.includes(preset as WeaponPreset), 'Unknown weapon handling preset', `use ${presets}`);
  if (!Array.isArray(emitters) || !isWithin(emitters.length, 1, MAX_EMITTERS)) {
    throw new Error(`Weapon needs 1–${MAX_EMITTERS} emitters`);
  }
  const primaryGrip = gripPoint(given.primaryGrip, 'Primary grip');
  const support = secondaryGrip ? { secondaryGrip: gripPoint(secondaryGrip, 'Secondary grip') } : undefined;
  const checked = emitters.map(emitter);
  assert(pattern === 'simultaneous' || pattern === 'alternating', 'Unknown firing pattern');
  assert(isIntegerWithin(ammoPerEmitter, 1, MAX_AMMO_PER_EMITTER), 'Invalid ammo per emitter');
  assert(isPositive(scale, MAX_SCALE), 'Invalid weapon scale');
  assert(isPositive(heldScale, MAX_SCALE), 'Invalid weapon heldScale');
  const fallback = DEFAULT_HAND_POSITIONS[preset as WeaponPreset];
  const hip = vector(given.hip, 'hip', fallback.hip);
  const ads = vector(given.ads, 'ads', fallback.ads);
  const sight = givenSight === undefined || givenSight === null ? undefined : weaponSight(givenSight);
  const placed = { scale: Number(scale), primaryGrip };
  return {
    ...others,
    ...placed,
    ...support,
    emitters: checked,
    pattern,
    ammoPerEmitter,
    heldScale,
    hip,
    // With a sight, the aiming position is derived from it.
    ads: sight ? sightAlignedAds(placed, sight) : ads,
    ...(sight && { sight }),
    sockets: weaponSockets(given.sockets),
    ...(modelTransform ? { modelTransform: transform(modelTransform) } : {}),
  } as unknown as WeaponAuthoring;
}

function emitter(given: unknown, index: number): WeaponBlock['emitters'][number] {
  const { id, position, direction } = fieldsOf(given);
  const [x, y, z] = vector(direction, 'Emitter direction', FORWARD);
  const length = Math.hypot(x, y, z);
  assert(length >= 1e-6, 'Emitter direction cannot be zero');
  return {
    id: typeof id === 'string' && id !== '' ? id : `muzzle${index}`,
    position: vector(position, 'Emitter position', MUZZLE),
    direction: [x / length, y / length, z / length],
  };
}

function weaponSight(given: unknown): WeaponSight {
  if (!isRecord(given)) throw new Error('Sight needs a position');
  const { position, eyeRelief = DEFAULT_EYE_RELIEF, ...others } = given;
  assert(Object.keys(others).length === 0, 'Sight supports only position and eyeRelief');
  if (!isWithin(eyeRelief, ...EYE_RELIEF_RANGE)) {
    throw new Error('Sight eye distance must be between 0.02 and 2 meters');
  }
  return { position: vector(position, 'Sight position'), eyeRelief };
}

function weaponSockets(given: unknown): WeaponAuthoring['sockets'] {
  const sockets = Object.entries(fieldsOf(given)).map(([name, point]) => {
    assert(SOCKETS.includes(name as Socket), 'Unknown attachment socket');
    return [name, gripPoint(point, `Socket ${name}`)] as const;
  });
  return Object.fromEntries(sockets);
}

function transform(given: unknown): NonNullable<WeaponAuthoring['modelTransform']> {
  const { scale, rotation, offset } = fieldsOf(given);
  if (!isPositive(scale, MAX_MODEL_SCALE)) throw new Error('Invalid model transform scale');
  return { scale, rotation: vector(rotation, 'Model rotation'), offset: vector(offset, 'Model offset') };
}

/** Returns a validated copy of an ammunition definition; throws on the first error. */
export function ammoDefinition(value: unknown): object {
  if (!isRecord(value) || value.kind !== 'ammo') throw new Error('Ammo definition needs kind ammo');
  const { ballistics, projectile } = value;
  if (ballistics) checkBallistics(fieldsOf(ballistics));
  if (projectile) checkProjectile(fieldsOf(projectile));
  return cloneData(value);
}

function checkBallistics(given: Given): void {
  for (const field of ['maxDamage', 'minDamage', 'fullDamageRange', 'minDamageRange']) {
    assert(isNonNegative(given[field]), `Invalid ammo ${field}`);
  }
  const { maxDamage, minDamage, fullDamageRange, minDamageRange } = given as Readonly<Record<string, number>>;
  assert(
    Number(minDamage) <= Number(maxDamage) && Number(minDamageRange) >= Number(fullDamageRange),
    'Invalid ammo damage/range bounds',
  );
}

function checkProjectile({ speed, gravity = 0, direct = 0, splash }: Given): void {
  assert(
    isPositive(speed) && isNonNegative(gravity) && isNonNegative(direct),
    'Invalid projectile speed, gravity or damage',
  );
  if (!splash) return;
  const { radius, damage } = fieldsOf(splash);
  assert(isPositive(radius) && isNonNegative(damage), 'Invalid projectile explosion');
}

/** The inverse of `sightAlignedAds`: the sight that keeps a gun's current aimed position. */
export function sightForAds(
  { scale, primaryGrip, ads }: Pick<WeaponBlock, 'scale' | 'primaryGrip' | 'ads'>,
  eyeRelief = DEFAULT_EYE_RELIEF,
): WeaponSight {
  const [x, y, z] = primaryGrip.position;
  return { position: [x - ads[0] / scale, y - ads[1] / scale, z - (ads[2] + eyeRelief) / scale], eyeRelief };
}
