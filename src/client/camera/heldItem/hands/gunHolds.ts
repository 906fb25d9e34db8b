// Hand grips for the built-in guns, in metres in each gun's local space.
import type { GunModelId } from '#content/stock/weaponMuzzles.ts';
import type { Hold } from './hand.ts';

export interface GunHolds {
  readonly right: Hold;
  readonly left?: Hold;
}

type Point = Hold['at'];

/** On a raked pistol grip; the forearm points down to the hip. */
const onGrip = (at: Point, bar: Hold['bar'], trigger: number): Hold => ({
  side: 'right',
  at,
  bar,
  trigger,
  thumb: [0, 0.966, -0.26],
  wrist: [0, 0, 1],
  elbow: [0.13, -0.26, at[2] + 0.28],
});

/** Under the barrel; `bar` is the half height and half width of the handguard. */
const under = (at: Point, bar: Hold['bar']): Hold => ({
  side: 'left',
  at,
  bar,
  thumb: [0, 0, -1],
  wrist: [-0.86, -0.51, 0],
  elbow: [-0.2, -0.27, at[2] + 0.33],
});

/** Around a vertical foregrip. */
const upright = (at: Point, bar: Hold['bar']): Hold => ({
  side: 'left',
  at,
  bar,
  thumb: [0, 1, 0],
  wrist: [-0.5, 0, 0.85],
  elbow: [-0.2, -0.27, at[2] + 0.3],
});

const onRifle = onGrip([0, -0.048, 0.112], [0.0165, 0.024], 0.022);
const rifle = (y: number, z: number, height: number, width = 0.025): GunHolds => ({
  right: onRifle,
  left: under([0, y, z], [height, width]),
});

const GUN_HOLDS: Readonly<Record<GunModelId, GunHolds>> = {
  revolver: { right: onGrip([0, -0.044, 0.104], [0.019, 0.022], 0.036) },
  snubnose: { right: onGrip([0, -0.04, 0.084], [0.018, 0.019], 0.032) },
  glock: { right: onGrip([0, -0.045, 0.024], [0.015, 0.021], 0.027) },
  smg: {
    right: onGrip([0, -0.044, 0.066], [0.0165, 0.024], 0.025),
    left: upright([0, -0.06, -0.088], [0.015, 0.02]),
  },
  rifle: rifle(0.03, -0.27, 0.024),
  fal: rifle(0.03, -0.29, 0.023),
  ak: rifle(0.03, -0.27, 0.021),
  m4: rifle(0.031, -0.25, 0.025),
  lmg: rifle(0.025, -0.29, 0.022),
  dmr: rifle(0.026, -0.28, 0.022, 0.023),
  sniper50: rifle(0.026, -0.35, 0.023),
  shotgun: {
    right: onGrip([0, -0.036, 0.11], [0.019, 0.024], 0.03),
    left: under([0, 0.004, -0.26], [0.02, 0.02]),
  },
  rpg: {
    right: onGrip([0, -0.028, 0.066], [0.017, 0.024], 0.026),
    left: upright([0, -0.014, -0.225], [0.017, 0.02]),
  },
};

/** Falls back to the rifle's grips for an unknown model. */
export const holdsOf = (model: string): GunHolds =>
  Object.hasOwn(GUN_HOLDS, model) ? GUN_HOLDS[model as GunModelId] : GUN_HOLDS.rifle;
