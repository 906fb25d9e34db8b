import type { VehicleModel } from '#game/presentation/presentation.ts';
import { Bodywork, SIDES } from './bodywork.ts';
import { occupantMarker } from './occupants.ts';
import { GLASS, LAMP, markingOf, STEEL, stockModel, TAIL_LAMP, tint } from './stockNodes.ts';
import { trackBelt } from './tracks.ts';

const DARK = 0x2a2b2c;
const CANVAS = 0x8b8160;

export function tank(team: number): VehicleModel {
  const color = tint(0x5a6142, team, 0.15);
  const model = stockModel('tank', {
    root: hull(color),
    turret: turret(color, markingOf(team)),
    barrel: new Bodywork()
      .cylinder(DARK, 'z', 0.12, 4.2, [0, 0, 2.1])
      .cylinder(DARK, 'z', 0.18, 0.5, [0, 0, 4.1])
      .cylinder(color, 'z', 0.2, 0.7, [0, 0, 0.35])
      .cylinder(color, 'z', 0.16, 0.7, [0, 0, 2.3]),
    mg: new Bodywork()
      .box(DARK, [0.16, 0.18, 0.4], [0, 0.12, 0.5])
      .cylinder(DARK, 'z', 0.04, 0.4, [0, 0.14, 0.8], 8)
      .cylinder(STEEL, 'y', 0.05, 0.2, [0, -0.03, 0.42], 8)
      .box(color, [0.18, 0.16, 0.24], [0.19, 0.08, 0.5]),
  });
  model.parts.turret?.add(occupantMarker(1, [0.6, 0.6, 0.3]));
  return model;
}

function hull(color: number): Bodywork {
  const body = new Bodywork()
    .box(color, [3, 1, 6.6], [0, 0.95, 0])
    .box(color, [3, 0.5, 1.4], [0, 1.15, 3.4], [-0.5, 0, 0])
    .plate(color, 2.9, [2.7, 1.4, 3.85, 1.4, 3.85, 1.69, 3.6, 1.66])
    .box(DARK, [1, 0.5, 0.8], [0, 1.7, -3])
    .cylinder(DARK, 'y', 1.15, 0.1, [0, 1.46, -0.3], 16)
    .cylinder(color, 'y', 0.34, 0.1, [0.7, 1.48, 2.35])
    .box(GLASS, [0.36, 0.1, 0.1], [0.7, 1.52, 2.72]);
  for (let z = -3.25; z < -2.7; z += 0.17) body.box(STEEL, [0.8, 0.04, 0.07], [0, 1.96, z]);
  for (const side of SIDES) {
    const x = 1.7 * side;
    trackBelt(body, DARK, { x, width: 0.75, bottom: 0.025, top: 0.975, length: 7.2 });
    body.box(color, [0.9, 0.12, 7], [x, 1.02, 0]);
    for (let z = -3.12; z < 3.2; z += 0.89) {
      body.cylinder(color, 'x', 0.385, 0.6, [x, 0.5, z]).cylinder(DARK, 'x', 0.13, 0.7, [x, 0.5, z], 6);
    }
    for (const z of [-2.3, -1.1]) body.box(color, [0.48, 0.3, 1.05], [1.8 * side, 1.23, z]);
    body
      .cylinder(CANVAS, 'z', 0.16, 1.3, [1.78 * side, 1.23, 1], 8)
      .box(DARK, [0.3, 0.22, 0.22], [x, 1.19, 3.1])
      .box(LAMP, [0.22, 0.14, 0.04], [x, 1.19, 3.21])
      .box(TAIL_LAMP, [0.2, 0.1, 0.05], [1.25 * side, 1.25, -3.31])
      .cylinder(STEEL, 'z', 0.12, 0.4, [0.7 * side, 1, -3.35], 8)
      .box(DARK, [0.7, 0.04, 0.9], [side, 1.46, -2.6]);
  }
  return body;
}

function turret(color: number, band: number): Bodywork {
  // The turret narrows toward the front and the back; the band follows it.
  const plan = (grow: number) =>
    [1.5, 0.7, 0.7, 1.25, -1.1, 1.25, -1.5, 0.95, -1.5, -0.95, -1.1, -1.25, 0.7, -1.25, 1.5, -0.7].map(
      (value) => value + Math.sign(value) * grow,
    );
  const body = new Bodywork()
    .slab(color, 0.85, plan(0), 0.42)
    .slab(band, 0.16, plan(0.04), 0.62)
    .box(color, [1, 0.7, 0.5], [0, 0.4, 1.6])
    .cylinder(DARK, 'z', 0.36, 0.25, [-0.5, 0.95, -0.4])
    .cylinder(color, 'y', 0.4, 0.14, [-0.5, 0.88, 0.1])
    .cylinder(color, 'y', 0.44, 0.14, [0.6, 0.88, 0.3])
    .cylinder(DARK, 'y', 0.36, 0.16, [0.6, 0.88, 0.3])
    .box(color, [0.34, 0.2, 0.3], [-0.45, 0.92, 1])
    .box(GLASS, [0.26, 0.11, 0.04], [-0.45, 0.94, 1.15])
    .box(CANVAS, [1.6, 0.4, 0.36], [0, 0.42, -1.68])
    .bar(DARK, 0.015, [-0.9, 0.8, -1.2], [-0.95, 2.1, -1.35]);
  for (const side of SIDES) {
    for (const z of [0.1, 0.28, 0.46])
      body.bar(DARK, 0.06, [1.25 * side, 0.25, z], [1.42 * side, 0.48, z + 0.12]);
  }
  return body;
}
