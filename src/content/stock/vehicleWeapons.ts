interface VehicleWeaponBase {
  readonly name: string;
  /** Seconds between shots. */
  readonly interval: number;
  /** Rounds per magazine; Infinity if it never reloads. */
  readonly magazine: number;
  /** Seconds to fill an empty magazine. */
  readonly reload?: number;
  /** The muzzle anchor; "pods" and "nose" alternate between a left and a right one. */
  readonly from: string;
  /** Fired with the secondary fire action. */
  readonly secondary?: boolean;
  /** Playback rate of the gunshot sound; defaults to 1. */
  readonly sound: number;
  /** Of the sound; defaults to 1. */
  readonly volume: number;
}

/** A hitscan weapon. */
export interface VehicleGun extends VehicleWeaponBase {
  readonly kind: 'hitscan';
  /** Hit points. */
  readonly damage: number;
  /** The ammunition type that armour treats it as. */
  readonly ammo?: string;
  /** Half-angle in radians; defaults to 0. */
  readonly spread: number;
  /** Metres. */
  readonly range: number;
}

/** A ballistic, explosive projectile. */
export interface ShellWeapon extends VehicleWeaponBase {
  readonly kind: 'shell';
  /** m/s along the aim. */
  readonly speed: number;
  /** Launched with the vehicle's velocity instead. */
  readonly inherit?: boolean;
  /** m/s²; defaults to 9.8. */
  readonly gravity?: number;
  /** Additional direct-hit damage to a vehicle. */
  readonly direct?: number;
  /** Damage at the centre, and radius in metres. */
  readonly splash: { readonly damage: number; readonly radius: number };
}

export type VehicleWeapon = VehicleGun | ShellWeapon;

const weapons = {
  tankCannon: {
    name: 'Cannon',
    kind: 'shell',
    speed: 160,
    gravity: 9.8,
    direct: 260,
    splash: { damage: 140, radius: 6 },
    interval: 3.5,
    magazine: Number.POSITIVE_INFINITY,
    from: 'barrel',
    sound: 0.45,
    volume: 1,
  },
  tankMG: {
    name: 'Machine gun',
    kind: 'hitscan',
    damage: 24,
    spread: 0.02,
    range: 160,
    interval: 0.09,
    magazine: 200,
    reload: 4,
    from: 'mg',
    sound: 1.05,
    volume: 0.7,
  },
  heliRockets: {
    name: 'Rockets',
    kind: 'shell',
    speed: 120,
    gravity: 3,
    direct: 120,
    splash: { damage: 95, radius: 4.5 },
    interval: 0.22,
    magazine: 14,
    reload: 6,
    from: 'pods',
    sound: 0.6,
    volume: 0.8,
  },
  chinGun: {
    name: 'Chin gun',
    kind: 'hitscan',
    damage: 30,
    spread: 0.02,
    range: 240,
    interval: 0.1,
    magazine: 150,
    reload: 4,
    from: 'chin',
    sound: 0.85,
    volume: 0.8,
  },
  jetGun: {
    name: 'Cannon',
    kind: 'hitscan',
    damage: 34,
    spread: 0.012,
    range: 600,
    interval: 0.06,
    magazine: 300,
    reload: 7,
    from: 'nose',
    sound: 1.2,
    volume: 0.8,
  },
  bombs: {
    name: 'Bombs',
    kind: 'shell',
    speed: 0,
    inherit: true,
    gravity: 12,
    direct: 300,
    splash: { damage: 230, radius: 10 },
    interval: 0.35,
    magazine: 4,
    reload: 18,
    from: 'belly',
    secondary: true,
    sound: 0.35,
    volume: 1,
  },
} as const satisfies Record<string, VehicleWeapon>;

export type VehicleWeaponId = keyof typeof weapons;

/** The weapons of the stock vehicles. */
export const VEHICLE_WEAPONS: Readonly<Record<VehicleWeaponId, VehicleWeapon>> = weapons;
