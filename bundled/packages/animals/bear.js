const BROWN = 0x65432c;
const DARK = 0x30251e;

/** Returns a part for the left side and one for the right. */
const pair = (create) => [-1, 1].map(create);

/** Diagonal legs swing together. A foreleg comes first: the first limb strikes. */
const legs = (side) =>
  [1, -1].map((end) => ({
    at: [0.38 * side, 0.85, 0.62 * end],
    size: [0.32, 0.85, 0.4],
    offset: [0, -0.35, 0],
    color: DARK,
    gait: side === end ? 0 : Math.PI,
  }));

/**
 * Metres, with +Y up and +Z forward.
 * @type {import('../../js/sdk/index.js').AuthoredBody}
 */
export const BEAR_BODY = {
  label: 'Bear',
  height: 1.8,
  eyeHeight: 1.35,
  radius: 0.85,
  health: 260,
  walkSpeed: 4.4,
  swimSpeed: 2.5,
  jumpSpeed: 4,
  stepUp: 0.65,
  hitbox: { width: 1.1, length: 2.9, offsetZ: 0.25 },
  capabilities: { items: false, vehicles: false, crouch: false, lean: false, jump: false },
  naturalWeapon: {
    id: 'bear.claws',
    name: 'Claws',
    kind: 'melee',
    damage: 35,
    range: 1.8,
    arc: 1.8,
    swing: 0.9,
    hitAt: 0.35,
    knockback: 8,
  },
  visual: {
    parts: [
      // Body, head, muzzle and nose.
      { at: [0, 1, 0], size: [1.05, 0.85, 1.8], color: BROWN },
      { at: [0, 1.25, 0.95], size: [0.65, 0.65, 0.65], color: BROWN },
      { at: [0, 1.15, 1.35], size: [0.42, 0.3, 0.4], color: 0x9b7850 },
      { at: [0, 1.18, 1.58], size: [0.23, 0.18, 0.12], color: DARK },
      // Ears and eyes.
      ...pair((side) => ({
        shape: 'sphere',
        at: [0.25 * side, 1.63, 0.98],
        size: [0.14, 0.14, 0.1],
        color: BROWN,
      })),
      ...pair((side) => ({
        shape: 'sphere',
        at: [0.25 * side, 1.35, 1.26],
        size: [0.055, 0.055, 0.04],
        color: 0x111111,
      })),
      ...pair(legs).flat(),
    ],
  },
};
