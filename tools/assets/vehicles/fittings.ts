// The colours, wheels and seats that the reference vehicles share.
import { arc, strap } from '#client/models/meshBuilder/solids.ts';
import type { Bodywork } from '#client/models/vehicles/bodywork.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type ModelTree, ORIGIN } from './modelTree.ts';

export const GLASS = 0x9bc6d1;
export const DARK = 0x2d3942;
export const METAL = 0xa5a8a4;
export const MILITARY = 0x6d7951;
export const TURRET = 0x596343;
export const HEADLAMP = 0xf5deb0;
export const TAIL_LAMP = 0xc0392b;
export const AMBER = 0xf2ae2e;
export const CREAM = 0xf2ecdf;
export const CANVAS = 0x9c9070;
const TIRE = 0x252c31;
const HUB = 0x9aa2a7;
const UPHOLSTERY = 0x4a4038;

/** A wheel on the X axis, with a tire and a spoked hub that shows it turning. */
export function wheel(
  tree: ModelTree,
  name: string,
  at: Vector3Tuple,
  radius: number,
  width = 0.24,
  hubColor = HUB,
): void {
  tree.node(name, at);
  const options = { parent: name, finish: 'matte' } as const;
  const [side, rim, shoulder] = [width / 2, radius * 0.56, radius - 0.05];
  const profile = [0.03 - side, 0, 0.03 - side, rim, -side, rim + 0.03, -side, shoulder, 0.05 - side, radius];
  const mirrored = [side - 0.05, radius, side, shoulder, side, rim + 0.03, side - 0.03, rim, side - 0.03, 0];
  tree.piece(`${name}-tire`, ORIGIN, options).lathe(TIRE, 'x', [...profile, ...mirrored], ORIGIN, 18);
  const hub = tree
    .piece(`${name}-hub`, ORIGIN, options)
    .cylinder(hubColor, 'x', rim, width - 0.02)
    .cylinder(METAL, 'x', radius * 0.16, width + 0.04, ORIGIN, 6);
  for (let hole = 0; hole < 5; hole++) {
    const [angle, reach] = [(hole / 5) * Math.PI * 2, radius * 0.35];
    hub.cylinder(
      DARK,
      'x',
      radius * 0.09,
      width - 0.01,
      [0, Math.cos(angle) * reach, Math.sin(angle) * reach],
      5,
    );
  }
}

/** The outline of a wheel arch, back to front. */
export const arch = (z: number, y: number, radius: number) => arc([z, y], radius, Math.PI, 0, 8);

export function fender(
  body: Bodywork,
  color: number,
  [x, y, z]: Vector3Tuple,
  radius: number,
  width: number,
): void {
  body.plate(color, width, strap(arch(z, y, radius), 0.07), x);
}

/** A seat whose cushion's top is at the point, with its occupant leaning back by `recline` radians. */
export function seat(
  tree: ModelTree,
  body: Bodywork,
  index: number,
  at: Vector3Tuple,
  recline: number,
  parent?: string,
): void {
  const [x, y, z] = at;
  const [cos, sin] = [Math.cos(recline), Math.sin(recline)];
  const place = (up: number, ahead: number): Vector3Tuple => [
    x,
    y + up * cos + ahead * sin,
    z + ahead * cos - up * sin,
  ];
  const turn: Vector3Tuple = [-recline, 0, 0];
  body
    .box(UPHOLSTERY, [0.52, 0.12, 0.55], place(-0.06, 0.1), turn)
    .box(UPHOLSTERY, [0.52, 0.68, 0.11], place(0.3, -0.22), turn)
    .box(UPHOLSTERY, [0.26, 0.2, 0.1], place(0.76, -0.22), turn);
  tree.occupant(index, at, recline, parent);
}

export function steeringWheel(
  body: Bodywork,
  [x, y, z]: Vector3Tuple,
  foot: Vector3Tuple = [x, y - 0.12, z + 0.3],
): void {
  const rim = Array.from({ length: 11 }, (_, step): Vector3Tuple => {
    const [across, up] = [Math.sin((step * Math.PI) / 5) * 0.17, Math.cos((step * Math.PI) / 5) * 0.17];
    return [x + across, y + up * 0.92, z + up * 0.4];
  });
  body
    .bar(DARK, 0.02, ...rim)
    .bar(DARK, 0.02, [x - 0.16, y, z], [x + 0.16, y, z])
    .bar(DARK, 0.03, [x, y, z], foot);
}

/** An open hatch whose occupant shows from the chest up; under a gun, only the top of the head, and no lid. */
export function hatch(
  tree: ModelTree,
  body: Bodywork,
  index: number,
  [x, y, z]: Vector3Tuple,
  parent: string,
  isUnderGun = false,
): void {
  body.cylinder(TURRET, 'y', 0.42, 0.12, [x, y + 0.03, z]).cylinder(DARK, 'y', 0.34, 0.14, [x, y + 0.03, z]);
  if (!isUnderGun) body.cylinder(TURRET, 'z', 0.3, 0.06, [x, y + 0.3, z - 0.44]);
  tree.occupant(index, [x, y - (isUnderGun ? 0.73 : 0.46), z], 0, parent);
}
