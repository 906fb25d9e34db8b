// A stroke font of capital letters for signs, on a 2 × 4 grid.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Paint, Shape } from '../geometry/shape.ts';

/** Strokes as x0 y0 x1 y1. */
const LETTERS: Readonly<Record<string, string>> = {
  A: '0004 2024 0424 0222',
  B: '0004 0424 0222 0020 2021 2224',
  C: '0004 0424 0020',
  D: '0004 0414 0010 1423 2321 2110',
  E: '0004 0424 0212 0020',
  F: '0004 0424 0212',
  G: '0004 0424 0020 2022 2212',
  H: '0004 2024 0222',
  I: '0004',
  J: '2024 0020 0001',
  K: '0004 0224 0220',
  L: '0004 0020',
  M: '0004 0412 1224 2024',
  N: '0004 0420 2024',
  O: '0004 0424 2024 0020',
  P: '0004 0424 0222 2224',
  R: '0004 0424 0222 2224 0220',
  S: '0424 0204 0222 2022 0020',
  T: '0424 1014',
  U: '0004 0020 2024',
  V: '0410 1024',
  W: '0004 0012 1220 2024',
  X: '0024 0420',
  Y: '0412 1224 1012',
  Z: '0424 0024 0020',
};

const widthOf = (letter: string): number => (letter === ' ' ? 1 : letter === 'I' ? 0 : 2);

/** Text facing +Z, its bottom centre at `at`. With `upright` the letters are stacked vertically. */
export function lettering(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  word: string,
  height: number,
  paint: Paint,
  { upright = false, thick = 0.2 }: { upright?: boolean; thick?: number } = {},
): void {
  const unit = height / 4;
  const stroke = thick * height;
  const gap = stroke * 1.9;
  const letters = Array.from(word);
  // The sum starts at minus one gap because the last letter has none after it. For HI at height 1
  // and thick 0.2, H is 0.475 wide and the gap 0.38, so the length is 0.855 and the letters start
  // at -0.4275 and 0.4275.
  const length = letters.reduce((sum, letter) => sum + widthOf(letter) * unit * 0.95 + gap, -gap);
  let left = -length / 2;
  letters.forEach((letter, i) => {
    const wide = widthOf(letter) * unit * 0.95;
    // Stacked words read downwards: the last letter stands at y, and each is centred by its own
    // width.
    const at: Vector3Tuple = upright
      ? [x - wide / 2, y + (letters.length - 1 - i) * (height + gap), z]
      : [x + left, y, z];
    left += wide + gap;
    for (const line of (LETTERS[letter] ?? '').split(' ').filter(Boolean)) {
      const [ax = 0, ay = 0, bx = 0, by = 0] = Array.from(line, Number);
      bar(shape, at, [ax * unit * 0.95, ay * unit], [bx * unit * 0.95, by * unit], stroke / 2, paint);
    }
  });
}

/** A flat stroke extended by half its width at both ends. Steep strokes end horizontally, to match their neighbours. */
function bar(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [ax, ay]: readonly [number, number],
  [bx, by]: readonly [number, number],
  half: number,
  paint: Paint,
): void {
  const [dx, dy] = [bx - ax, by - ay];
  const length = Math.hypot(dx, dy);
  // The K's arms span 1.9 by 2 units, which is not steep, so they keep square ends and get no
  // extension.
  const steep = Math.abs(dy) > Math.abs(dx) * 1.1;
  const beyond = steep ? half / Math.abs(dy) : dy === 0 ? half / length : 0;
  // Dividing by dy widens a steep stroke's horizontal cut so that its thickness across the stroke
  // stays 2 * half. The sign of dy also keeps the corners counter-clockwise whichever way the
  // stroke runs. Both ends must differ, or these divisions fail.
  const [sx, sy] = steep ? [(-half * length) / dy, 0] : [(-dy * half) / length, (dx * half) / length];
  const corner = (cx: number, cy: number, end: number, side: number): Vector3Tuple => [
    x + cx + dx * beyond * end + sx * side,
    y + cy + dy * beyond * end + sy * side,
    z,
  ];
  shape.face(
    [corner(ax, ay, -1, -1), corner(bx, by, 1, -1), corner(bx, by, 1, 1), corner(ax, ay, -1, 1)],
    paint,
  );
}
