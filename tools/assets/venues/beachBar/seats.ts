// Parasols and deck chairs.
import { canopy } from '../../commercial/parasols.ts';
import type { Shape } from '../../geometry/shape.ts';
import { beam, box, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';

type Colors = readonly [ColorName, ColorName];

export function parasol(shape: Shape, height: number, radius: number, colors: Colors): void {
  rod(shape, [0, 0, 0], [0, height, 0], 0.03, 5, 'white');
  // The canopy's depth follows its radius: at height 2.75 and radius 1.4 the lower height is about
  // 2.22. A wider parasol therefore needs a taller pole for the same headroom.
  canopy(shape, 8, radius, [height - radius * 0.38, height], colors);
}

/** It faces +Z, its back is 1 m high. */
function deckChair(shape: Shape, colors: Colors): void {
  const half = 0.31;
  // A side view of the cloth, from the front edge through the sagging seat at 0.26 up to the head.
  const sling: readonly (readonly [y: number, z: number])[] = [
    [0.4, 0.5],
    [0.26, 0.2],
    [0.34, -0.12],
    [1.02, -0.5],
  ];
  const stripes = 5;
  for (let stripe = 0; stripe < stripes; stripe++) {
    // Edges of the stripe across the chair: the first runs from -0.31 to -0.186. Neighbours
    // compute their common edge from the same number, so the cloth has no slits.
    const [a, b] = [stripe, stripe + 1].map((n) => (n / stripes - 0.5) * 2 * half) as [number, number];
    const color = colors[stripe % 2 === 0 ? 0 : 1];
    // Since the first point is sliced off, index `n` in the full `sling` is the point before this
    // one, and the two bound a segment.
    sling.slice(1).forEach(([y1, z1], n) => {
      const [y0, z0] = sling[n] ?? [0, 0];
      const cloth = [
        [a, y0, z0],
        [b, y0, z0],
        [b, y1, z1],
        [a, y1, z1],
      ] as const;
      shape.face(cloth, color);
      shape.face(cloth.toReversed(), { color, shade: 0.6 });
    });
  }
  for (const x of [-half - 0.03, half + 0.03]) {
    // The two beams on each side lean opposite ways and cross. The second pair is set in by a
    // tenth, so it passes inside the first.
    beam(shape, [x, 0, 0.42], [x, 1.04, -0.52], [0.04, 0.06], 'timber');
    beam(shape, [x * 0.9, 0, -0.42], [x * 0.9, 0.42, 0.52], [0.04, 0.06], 'timber');
  }
  for (const [y, z] of [
    [1, -0.51],
    [0.38, 0.5],
  ] as const)
    box(shape, [0, y, z], [2 * half + 0.1, 0.05, 0.05], 'timber');
}

/** A painted windbreak, breast-high, with a deck chair on both sides and a parasol over it. */
export const sunSeats: DrawModel = (shape) => {
  const [width, height] = [2.6, 1.08];
  const planks = 13;
  const each = width / planks;
  // Planks are 0.2 apart and 0.188 wide, which leaves narrow slits. Odd ones are white and 0.05
  // lower; with 13 planks both ends are blue and full height.
  repeat(planks, (each - width) / 2, (width - each) / 2, (x, n) =>
    box(shape, [x, 0, 0], [each - 0.012, height - 0.05 * (n % 2), 0.06], n % 2 ? 'white' : 'blue'),
  );
  // The rails sit on both faces and reach 5 mm into the planks, so no gap opens between them.
  for (const z of [-0.05, 0.05])
    for (const y of [0.22, 0.76]) box(shape, [0, y, z], [width, 0.09, 0.05], 'timber');
  shape.within({ at: [0.62, 0, 0.72] }, () => deckChair(shape, ['orange', 'white']));
  shape.within({ at: [-0.62, 0, -0.72], yaw: Math.PI }, () => deckChair(shape, ['teal', 'white']));
  shape.within({ at: [0, 0, 0.12] }, () => parasol(shape, 2.75, 1.4, ['red', 'white']));
};
