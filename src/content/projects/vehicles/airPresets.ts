/*
 * Builds the starting fields for aircraft. The plane and the jet share one fixed-wing base and
 * then add or replace fields, while the helicopter is written out in full. Each preset is a
 * function, so each call returns a new object.
 */
import { anchor, hitBox, type PartRow, type PresetFields, parts, seat, X, Y, Z } from './presetRig.ts';

/**
 * The wheels hang on the gear and the gear on the air part, so a parent must keep its name if rows
 * are edited. The extra rows let the plane add its propeller.
 */
const fixedWing = (length: number, noseZ: number, ...moreParts: PartRow[]): PresetFields => ({
  radius: 5,
  hitBoxes: hitBox(1.3, 0, [1.1, 1.5, length]),
  seats: [seat('Pilot', 'jetPilot', 15, 4.5, 'jetGun', 'bombs')],
  rig: {
    parts: parts(
      ['air', [0, 0, 0], Z],
      ['gear', [0, 0, 0], X, 'air'],
      ['wheel_FL', [-1.3, 0.35, -0.8], X, 'gear'],
      ['wheel_FR', [1.3, 0.35, -0.8], X, 'gear'],
      ['wheel_N', [0, 0.35, 2.4], X, 'gear'],
      ...moreParts,
    ),
    anchors: { seat0: anchor([0, 1.4, 1.4]), nose: anchor([0, 1.25, noseZ]), belly: anchor([0, 0.8, 0]) },
  },
});

export const plane = (): PresetFields => ({
  ...fixedWing(7, 3.6, ['propeller', [0, 1.25, 3.65], Z]),
  mass: 2400,
  maxSpeed: 68,
  minSpeed: 22,
  takeoffSpeed: 25,
  accel: 12,
  physics: { aero: { wingArea: 28, thrust: 45000, controlSpeed: 25 } },
});

export const jet = (): PresetFields => ({ ...fixedWing(9.5, 4.9), mass: 6500 });

/**
 * The chin part and the chin anchor share a name but are separate entries: the anchor is attached
 * to the part by its second argument.
 */
export const heli = (): PresetFields => ({
  mass: 1800,
  health: 750,
  radius: 5,
  hitBoxes: hitBox(1.5, 0, [1.8, 1.5, 3.8]),
  seats: [seat('Pilot', 'heliPilot', 12, 4, 'heliRockets'), seat('Gunner', 'heliGunner', 10, 3, 'chinGun')],
  rig: {
    parts: parts(['rotor', [0, 2.55, 0], Y], ['tailRotor', [0.25, 2.2, -5], X], ['chin', [0, 0.75, 2], Y]),
    anchors: {
      seat0: anchor([-0.45, 1.5, 1.1]),
      seat1: anchor([0.45, 1.5, 1.1]),
      chin: anchor([0, 0, 0.75], 'chin'),
      pods: anchor([1, 1.1, 1.8]),
    },
  },
});
