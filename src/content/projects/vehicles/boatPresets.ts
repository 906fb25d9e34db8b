/*
 * Builds the starting fields for two boats from one shared hull, deck and helm seat. They differ
 * in propulsion mode, moving parts, mass and speeds.
 */
import { hitBox, type PartRow, type PresetFields, parts, Y, Z } from './presetRig.ts';

const boat = (propulsionMode: 'row' | 'motor', ...rows: PartRow[]): PresetFields => ({
  radius: 3.3,
  hitBoxes: hitBox(0.2, 0.35, [2.2, 0.8, 6.3]),
  seats: [{ pos: [0, 0.62, -0.9], eye: 0.95, helm: true, standSpot: [0, 0.2, 0] }],
  rig: { parts: parts(...rows), anchors: {} },
  physics: { propulsionMode },
  floatOffset: -0.32,
  deckY: 0.2,
  deck: { minX: -0.85, maxX: 0.85, minZ: -2.1, maxZ: 2.3 },
  hull: { minX: -1.1, maxX: 1.1, minY: -0.2, maxY: 0.8, minZ: -2.8, maxZ: 3.5 },
});

export const rowboat = (): PresetFields => ({
  ...boat('row', ['oarL', [-1, 0.65, -0.4], Y], ['oarR', [1, 0.65, -0.4], Y]),
  mass: 250,
  hp: 100,
  maxSpeed: 5,
  reverseSpeed: 2,
  accel: 1.2,
});

/**
 * The propeller names the motor as its parent, so renaming the motor row means changing both rows.
 */
export const motorboat = (): PresetFields => ({
  ...boat('motor', ['motor', [0, 0.2, -2.9], Y], ['propeller', [0, -0.35, -3.1], Z, 'motor']),
  mass: 650,
  hp: 250,
  maxSpeed: 18,
  accel: 3,
});
