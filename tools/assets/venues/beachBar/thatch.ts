/*
 * Builds a hipped thatched roof from sloping panels laid in overlapping layers. A panel is drawn
 * in its own frame, with its eave at the origin and its top towards -Z; the roof turns that frame
 * four ways and pushes it out to each eave. Random numbers from the shape vary the length, colour
 * and brightness of the bundles. A beam and crossed sticks finish the ridge.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import type { Shape } from '../../geometry/shape.ts';
import { beam, repeat } from '../../geometry/solids.ts';
import type { ColorName } from '../../palette/colors.ts';

/** In metres, like all below. */
const BUNDLE = 0.38;
const THICKNESS = 0.1;
const REEDS: readonly ColorName[] = ['thatch', 'hay', 'thatch', 'straw'];

interface Slope {
  /** The lengths of its eave and its ridge. */
  readonly eave: number;
  readonly ridge: number;
  readonly rise: number;
  readonly run: number;
  readonly layers: number;
}

/** Layers of reed that rise from an eave, centred on the origin, towards -Z. */
export function thatchSlope(shape: Shape, { eave, ridge, rise, run, layers }: Slope): void {
  /** `up` is 0 at the eave and 1 at the ridge; `across` runs from -1 to 1. */
  const point = (up: number, across: number, lift = 0): Vector3Tuple => [
    (across * (eave + (ridge - eave) * up)) / 2,
    rise * up + lift,
    -run * up,
  ];
  // The underside, darker than the reed and wound the other way round from the bundles above it.
  shape.face([point(0, 1), point(0, -1), point(1, -1), point(1, 1)], { color: 'thatch', shade: 0.65 });
  for (let layer = 0; layer < layers; layer++) {
    const [low, high] = [layer / layers, (layer + 1) / layers];
    shape.face([point(low, -1), point(low, 1), point(low, 1, THICKNESS), point(low, -1, THICKNESS)], {
      color: 'thatch',
      shade: 0.35,
    });
    // Counted from the layer's lower width, so bundles stay near 0.38 wide as the slope narrows:
    // an eave of 7.8 gets 21. The minimum of 1 avoids an empty layer.
    const bundles = Math.max(1, Math.round((eave + (ridge - eave) * low) / BUNDLE));
    for (let n = 0; n < bundles; n++) {
      const [from, to] = [(2 * n) / bundles - 1, (2 * (n + 1)) / bundles - 1];
      // Each bundle hangs 0.15 to 0.55 of a layer below its own layer's edge, which overlaps the
      // one beneath and leaves a ragged fringe.
      const end = low - (0.15 + shape.random() * 0.4) / layers;
      const color = REEDS[Math.floor(shape.random() * REEDS.length)] ?? 'thatch';
      const bright = 0.82 + shape.random() * 0.18;
      const reeds = [
        point(end, from, THICKNESS),
        point(end, to, THICKNESS),
        point(high, to),
        point(high, from),
      ];
      const upper = reeds[2]?.[1] ?? 0;
      const lower = reeds[0]?.[1] ?? 0;
      shape.face(reeds, {
        color,
        // Darkens by 0.3 from the lifted tip to the top, where the next layer covers it. The top
        // must lie higher than the tip, or the division fails.
        shade: (_x, y) => bright - (0.3 * (y - lower)) / (upper - lower),
      });
      if (layer === 0) shape.face(reeds.toReversed(), { color, shade: 0.5 });
    }
  }
}

/** A hipped roof over a rectangle; its eaves are at height 0. */
export function thatchRoof(
  shape: Shape,
  [width, depth]: readonly [width: number, depth: number],
  rise: number,
  ridge: number,
  layers: number,
): void {
  // The short sides end in a point, with ridge 0. Their run makes them meet the ridge's ends: a
  // width of 7.8 and a ridge of 3.2 give 2.3.
  const sides = [
    { eave: width, ridge, run: depth / 2, out: depth / 2, yaw: 0 },
    { eave: depth, ridge: 0, run: (width - ridge) / 2, out: width / 2, yaw: Math.PI / 2 },
  ];
  for (const { yaw, out, ...slope } of sides) {
    for (const turn of [0, Math.PI])
      shape.within({ yaw: yaw + turn }, () =>
        shape.within({ at: [0, 0, out] }, () => thatchSlope(shape, { ...slope, rise, layers })),
      );
  }
  beam(shape, [-ridge / 2 - 0.15, rise, 0], [ridge / 2 + 0.15, rise, 0], [0.3, 0.3], 'hay');
  repeat(5, -ridge / 2, ridge / 2, (x) => {
    for (const side of [-1, 1])
      beam(shape, [x, rise - 0.3, side * 0.42], [x, rise + 0.32, side * -0.12], [0.05, 0.05], 'timberDark');
  });
}
