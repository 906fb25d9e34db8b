// What the lifeguards need.
import { plate } from '../../buildings/glass.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { lifebelt } from '../rigging.ts';
import { parasol } from './seats.ts';

/** A red float on a line. */
function rescueCan(shape: Shape, x: number, y: number, z: number): void {
  lathe(
    shape,
    [x, y, z],
    [
      [0, 0],
      [0.1, 0.08],
      [0.11, 0.5],
      [0, 0.68],
    ],
    7,
    'signalRed',
  );
  // The band's radius of 0.112 exceeds the float's widest 0.11, so it stays outside the surface.
  // Both have 7 sides, which keeps their flats aligned.
  lathe(
    shape,
    [x, y, z],
    [
      [0.112, 0.22],
      [0.112, 0.34],
    ],
    7,
    'white',
  );
}

function firstAid(shape: Shape, x: number, y: number, z: number): void {
  box(shape, [x, y, z], [0.42, 0.42, 0.16], 'green', { bevel: 0.015 });
  // The box's front is at z + 0.08. The two bars of the cross stand at 0.085 and 0.087, because
  // bars that overlap in one plane would flicker.
  plate(shape, [x - 0.05, y + 0.08], [x + 0.05, y + 0.34], z + 0.085, 'white');
  plate(shape, [x - 0.13, y + 0.16], [x + 0.13, y + 0.26], z + 0.087, 'white');
}

/** Lockers with towels, and the rescue gear on the wall above. */
export const rescueGear: DrawModel = (shape) => {
  const [width, height, depth, lockers] = [2, 1.02, 0.5, 4];
  box(shape, [0, 0, 0], [width - 0.06, 0.08, depth - 0.06], 'slateDark');
  box(shape, [0, 0.08, 0], [width, height - 0.08, depth], lit('white', 0, height, 0.75, 1), {
    top: 'timber',
  });
  // Two metres over four lockers gives 0.5 each, so the door centres run from -0.75 to 0.75. Doors
  // are 0.06 narrower than that, which leaves a gap between neighbours.
  const each = width / lockers;
  const doors: readonly ColorName[] = ['red', 'yellow', 'red', 'yellow'];
  repeat(lockers, (each - width) / 2, (width - each) / 2, (x, n) => {
    // The door's back is sunk into the locker's front and can't be seen, so it is left out.
    box(shape, [x, 0.14, depth / 2], [each - 0.06, height - 0.24, 0.025], doors[n] ?? 'red', {
      without: ['back'],
    });
    box(shape, [x + 0.14, 0.55, depth / 2 + 0.025], [0.03, 0.12, 0.03], 'steel', { without: ['back'] });
  });
  const towels: readonly ColorName[] = ['blue', 'white', 'orange', 'teal'];
  // Here `repeat` steps upwards instead of sideways: four towels 0.07 apart, each 0.065 thick. Odd
  // ones shift by 0.01 to make the pile look less exact.
  repeat(towels.length, 0, 0.21, (y, n) =>
    box(shape, [-0.62 + 0.01 * (n % 2), height + y, 0], [0.5, 0.065, 0.34], towels[n] ?? 'white', {
      bevel: 0.02,
    }),
  );
  // The gear hangs from this plane at the lockers' back. Each offset allows for the item's own
  // depth: the first-aid box is 0.16 deep, so 0.08 puts its back exactly on the wall.
  const wall = -depth / 2;
  box(shape, [0, 1.92, wall + 0.03], [width, 0.1, 0.06], 'timber');
  lifebelt(shape, [-0.55, 1.78, wall + 0.14]);
  rescueCan(shape, 0.12, 1.2, wall + 0.13);
  rescueCan(shape, 0.4, 1.24, wall + 0.13);
  firstAid(shape, 0.76, 1.36, wall + 0.08);
};

/** The lifeguard's high chair; it faces +Z. */
export function highChair(shape: Shape): void {
  const [half, seat, back] = [0.5, 1.25, 2.1];
  for (const x of [-half, half]) {
    // The front legs end at 1.6, above the seat, to carry the armrests; the rear ones go on to 2.1
    // and hold the backrest. All lean inwards as they rise.
    beam(shape, [x, 0, half + 0.08], [x * 0.9, seat + 0.35, half - 0.12], [0.1, 0.1], 'white');
    beam(shape, [x, 0, -half - 0.08], [x * 0.9, back, -half + 0.1], [0.1, 0.1], 'white');
    box(shape, [x * 0.92, seat + 0.3, 0], [0.12, 0.06, 2 * half], 'red');
  }
  repeat(6, 0.1, seat - 0.12, (y) => {
    // One board is drawn four times around the middle to close the base. Its ends are left out
    // because they meet the boards next to it at the corners.
    for (const yaw of [0, Math.PI / 2, Math.PI, -Math.PI / 2])
      shape.within({ yaw }, () =>
        box(shape, [0, y, half - 0.02], [2 * half, 0.15, 0.05], 'white', { without: ['left', 'right'] }),
      );
  });
  box(shape, [0, seat, 0], [2 * half + 0.06, 0.08, 2 * half + 0.06], 'red');
  // Slats at 1.45, 1.6, 1.75 and 1.9 are each 0.15 high, so they join without gaps.
  repeat(4, seat + 0.2, back - 0.2, (y) =>
    box(shape, [0, y, -half + 0.12], [1.8 * half, 0.15, 0.05], 'white'),
  );
  // The pole starts on the seat at its rear corner, so the parasol's top is at 1.25 + 1.75 = 3 m.
  shape.within({ at: [-half + 0.05, seat, -half + 0.05] }, () =>
    parasol(shape, 1.75, 0.95, ['red', 'yellow']),
  );
}

/** The lifeguards' red and yellow flag. */
export function flagMast(shape: Shape, height: number): void {
  rod(shape, [0, 0, 0], [0, height, 0], [0.05, 0.035], 6, 'white');
  const [length, drop, parts] = [1.5, 0.9, 4];
  // One full wave along the cloth: 0, 0.12, 0, -0.12 and 0 at the five edges of the four parts. It
  // starts at 0, which keeps the cloth in line with the mast.
  const wave = (part: number) => 0.12 * Math.sin(part * 2 * Math.PI);
  for (let n = 0; n < parts; n++) {
    const [a, b] = [n / parts, (n + 1) / parts];
    (['red', 'yellow'] as const).forEach((color, half) => {
      // Red takes the upper half and yellow the lower. For a mast of 4.2 that is 3.65 to 4.1 and
      // 3.2 to 3.65, with a shared edge.
      const [low, high] = [height - 0.1 - ((half + 1) * drop) / 2, height - 0.1 - (half * drop) / 2];
      const cloth = [
        [0.04 + a * length, low, wave(a)],
        [0.04 + b * length, low, wave(b)],
        [0.04 + b * length, high, wave(b)],
        [0.04 + a * length, high, wave(a)],
      ] as const;
      shape.face(cloth, color);
      shape.face(cloth.toReversed(), { color, shade: 0.85 });
    });
  }
}
