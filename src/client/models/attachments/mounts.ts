import type { WeaponBlock } from '#content/definitions/weapons/weaponBlock.ts';
import { type AttachmentSlot, DOT_HEIGHT } from '#content/stock/attachmentSlots.ts';
import { GUN_VIEWS } from '#content/stock/gunViews.ts';
import { type GunModelId, WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';

/** An attachment point: metres and radians in the gun's local space. */
export interface Mount {
  readonly position: Vector3Tuple;
  readonly rotation?: Vector3Tuple;
}

export type Mounts = Partial<Record<AttachmentSlot, Mount>>;

function optic(model: GunModelId, z: number): Mount {
  const { ads, scale } = GUN_VIEWS[model];
  return { position: [0, -ads[1] / scale - DOT_HEIGHT, z] };
}

/** Slides over the end of the barrel, `back` metres behind the muzzle. */
function muzzle(model: GunModelId, back: number): Mount {
  const [x, y, z] = WEAPON_MUZZLES[model];
  return { position: [x, y, z + back] };
}

const under = (y: number, z: number): Mount => ({ position: [0, y, z] });

/** Covers the lower end of the gun's own magazine, at the same angle. */
const magazine = (y: number, z: number, lean: number): Mount => ({
  position: [0, y, z],
  rotation: [lean, 0, 0],
});

/** Mounts per gun instance: those of the built-in model, and authored sockets, which take precedence. */
const models = new WeakMap<Object3D, Mounts>();
const sockets = new WeakMap<Object3D, Mounts>();

export const mountOf = (gun: Object3D, slot: AttachmentSlot): Mount | undefined =>
  sockets.get(gun)?.[slot] ?? models.get(gun)?.[slot];

/** Whether it is known where the gun has mounts. */
export const hasMounts = (gun: Object3D): boolean => sockets.has(gun) || models.has(gun);

/** The built-in model with its mounts, which an authored gun's transform wraps in a group. */
export const modelIn = (gun: Object3D): Object3D => gun.children.find((child) => models.has(child)) ?? gun;

/** Records an authored gun's sockets for this instance of its model. */
export function recordSockets(gun: Object3D, weapon: Readonly<Record<string, unknown>> | undefined): void {
  if (!weapon) return;
  const isImported = !models.has(modelIn(gun));
  const authored = weapon.sockets as Mounts | undefined;
  sockets.set(gun, { ...(isImported && impliedMounts(weapon)), ...authored });
}

/** For an imported gun without sockets: at its barrel's end, below the barrel ahead of the grip, and on its sight. */
function impliedMounts({ emitters: [exit] = [], primaryGrip, sight }: Partial<WeaponBlock>): Mounts {
  const mounts: Mounts = {};
  if (exit) {
    const [x, y, z] = exit.position;
    mounts.muzzle = { position: [x, y, z] };
    mounts.underbarrel = { position: [x, y - 0.028, (z + (primaryGrip?.position[2] ?? 0)) / 2] };
  }
  if (sight) {
    const [x, y, z] = sight.position;
    mounts.optic = { position: [x, y - DOT_HEIGHT, z] };
  }
  return mounts;
}

export const recordMounts = (gun: Object3D, mounts: Mounts): void => void models.set(gun, mounts);

export const GUN_MOUNTS: Readonly<Record<GunModelId, Mounts>> = {
  revolver: { optic: optic('revolver', -0.02) },
  snubnose: {},
  glock: {
    optic: optic('glock', -0.03),
    muzzle: muzzle('glock', 0),
    underbarrel: under(0, -0.095),
    magazine: magazine(-0.06, 0.018, -0.2),
  },
  smg: {
    optic: optic('smg', -0.04),
    muzzle: muzzle('smg', 0.04),
    underbarrel: under(0.02, -0.18),
    magazine: magazine(-0.1, -0.0875, 0.06),
  },
  rifle: {
    optic: optic('rifle', -0.04),
    muzzle: muzzle('rifle', 0.045),
    underbarrel: under(0.007, -0.3),
    magazine: magazine(-0.09, -0.072, 0.25),
  },
  fal: {
    optic: optic('fal', -0.04),
    muzzle: muzzle('fal', 0.06),
    underbarrel: under(0.008, -0.32),
    magazine: magazine(-0.03, -0.0625, 0.09),
  },
  ak: {
    optic: optic('ak', -0.04),
    muzzle: muzzle('ak', 0.035),
    underbarrel: under(0.008, -0.28),
    magazine: magazine(-0.08, -0.075, 0.4),
  },
  m4: {
    optic: optic('m4', -0.04),
    muzzle: muzzle('m4', 0.04),
    underbarrel: under(0.006, -0.27),
    magazine: magazine(-0.07, -0.07, 0.2),
  },
  shotgun: { optic: optic('shotgun', -0.03), underbarrel: under(-0.007, -0.42) },
  lmg: { optic: optic('lmg', -0.03), underbarrel: under(0.003, -0.3) },
  dmr: {
    optic: optic('dmr', -0.03),
    muzzle: muzzle('dmr', 0.07),
    underbarrel: under(0.005, -0.33),
    magazine: magazine(-0.06, -0.065, 0),
  },
  sniper50: {
    // On top of its scope.
    optic: { position: [0, 0.133, 0.03] },
    muzzle: muzzle('sniper50', 0.085),
    magazine: magazine(-0.04, -0.061, 0),
  },
  rpg: {},
};
