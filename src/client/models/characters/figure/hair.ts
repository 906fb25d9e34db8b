/*
 * Builds hair and beards from lofted rings and squashed icosahedra, and adds them to a character's
 * `SkinBuilder`. A style is split into hair that a hat hides and hair that hangs below it;
 * `addHair` picks from these, or puts a fringe under the hat instead. Shapes are modelled with
 * their heights relative to `HEAD_Y`, and `onHead` and `hung` lift them into place while choosing
 * the chain they follow.
 */
import { type BufferGeometry, IcosahedronGeometry } from '#scene/three.ts';
import { MANE, SKULL } from './chains.ts';
import { HEAD_Y } from './head.ts';
import { loft, type Ring } from './loft.ts';
import type { SkinBuilder } from './skinBuilder.ts';

/** Converts to non-indexed geometry, so that hair is flat-shaded. */
const flatShaded = (shape: BufferGeometry): BufferGeometry => {
  // `toNonIndexed` makes a new geometry, so the indexed source is disposed here. The low-detail
  // indices that `loft` recorded belong to that source, so flat-shaded hair keeps its full
  // triangles at a distance.
  const cut = shape.index ? shape.toNonIndexed() : shape;
  if (cut !== shape) shape.dispose();
  return cut;
};
const lump = (width: number, height: number, depth: number): BufferGeometry =>
  flatShaded(new IcosahedronGeometry(1, 1).scale(width, height, depth));

/** Hair above the hairline; `more` is its offset from the skull, in metres. */
function cap(more: number, front = 0.092, back = -0.075): BufferGeometry {
  // `loft` moves the front up and the back down by half the rise, so the lowest ring runs exactly
  // from `front` to `back`. With the defaults, 0.0085 ± 0.0835 gives 0.092 and -0.075.
  const middle = (front + back) / 2;
  const rise = front - back;
  const rings: Ring[] = [
    [middle, 0.109, 0.117, 0.137, 0, rise],
    [middle + 0.03, 0.114 + more * 0.5, 0.121 + more * 0.6, 0.145 + more * 0.6, 0, rise * 0.82],
    [0.075 + more * 0.3, 0.113 + more, 0.12 + more, 0.143 + more, 0, rise * 0.3],
    [0.122 + more * 0.7, 0.097 + more, 0.102 + more, 0.124 + more, 0, 0.01],
    [0.152 + more, 0.068 + more, 0.072 + more, 0.087 + more],
    [0.166 + more, 0.02, 0.02, 0.03],
  ];
  return flatShaded(loft(rings, { sides: 12, square: 2.2, open: 'bottom' }));
}

/** Hair hanging behind and beside the face: from above, a crescent that ends at the temples. */
function curtain(length: number, width: number): BufferGeometry {
  // The front extent is close to zero or negative, which pulls the front wall back towards the
  // rear one. In the lowest ring the front lies at z = -0.055 - 0.02 = -0.075 and the back at
  // -0.135.
  const rings: Ring[] = [
    [-length, width * 0.84, -0.02, 0.08, -0.055],
    [-length + 0.035, width, 0, 0.115, -0.04],
    [-0.13, width * 1.01, 0.005, 0.16, -0.005],
    [-0.06, 0.133, 0.005, 0.2, 0.035],
    [0.01, 0.132, 0.005, 0.2, 0.04],
    [0.07, 0.127, 0.005, 0.19, 0.036],
    [0.115, 0.106, 0.005, 0.165, 0.03],
  ];
  return flatShaded(loft(rings, { sides: 14, square: 2.6 }));
}

interface Style {
  /**
   * Leaves the ears out of the head, and also the fringe that would otherwise show under a hat.
   */
  readonly hidesEars?: boolean;
  /** Hanging hair, which stays visible under a hat. */
  readonly below?: (body: SkinBuilder, color: number) => void;
  /** Hair that a hat hides. */
  readonly above: (body: SkinBuilder, color: number) => void;
}

const hung = (shape: BufferGeometry, body: SkinBuilder, color: number): void => {
  body.follow(MANE).add(shape, color, 0, HEAD_Y);
};
/**
 * The offsets come in the order y, z, x, unlike in `SkinBuilder.add`, so that centred parts can
 * omit x.
 */
const onHead = (
  body: SkinBuilder,
  color: number,
  shape: BufferGeometry,
  y = 0,
  z = 0,
  x = 0,
  rx = 0,
  rz = 0,
) => body.follow(SKULL).add(shape, color, x, HEAD_Y + y, z, rx, 0, rz);

/** The fringe behind and above the ears, shown under a hat or on a bald head. */
const rim = (body: SkinBuilder, color: number): void => {
  // The front wall sits near z = -0.02, inside the skull, so what shows is the back and sides.
  // There the fringe stands out by a few millimetres: 0.1165 wide against about 0.112 for the
  // skull at the same height.
  const shape = loft(
    [
      [-0.06, 0.1, 0.005, 0.115, -0.025],
      [-0.045, 0.11, 0.005, 0.124, -0.025],
      [0.02, 0.1165, 0.005, 0.128, -0.025],
      [0.05, 0.1155, 0.005, 0.125, -0.022],
      [0.055, 0.105, 0.005, 0.118, -0.022],
    ],
    { sides: 18, square: 2.2 },
  );
  onHead(body, color, flatShaded(shape));
};

const STYLES = {
  crop: { above: (body, color) => onHead(body, color, cap(0.009)) },
  quiff: {
    above(body, color) {
      onHead(body, color, cap(0.01));
      onHead(body, color, lump(0.09, 0.042, 0.072), 0.135, 0.062, 0.012, -0.3, -0.1);
    },
  },
  parted: {
    above(body, color) {
      onHead(body, color, cap(0.011));
      onHead(body, color, lump(0.085, 0.035, 0.115), 0.145, 0.02, -0.026, 0, 0.3);
    },
  },
  bob: {
    hidesEars: true,
    below: (body, color) => hung(curtain(0.15, 0.132), body, color),
    // The back edge can stay as high as 0.02 because the curtain covers the head behind it up to
    // 0.115.
    above: (body, color) => onHead(body, color, cap(0.009, 0.1, 0.02)),
  },
  long: {
    hidesEars: true,
    below: (body, color) => hung(curtain(0.28, 0.135), body, color),
    above: (body, color) => onHead(body, color, cap(0.009, 0.1, 0.02)),
  },
  tail: {
    below(body, color) {
      // The top ring reaches forward to z = -0.15 + 0.05 = -0.1, inside the skull, so that the
      // tail joins the head without a gap.
      const tail = loft(
        [
          [-0.2, 0.012, 0.012, 0.012, -0.175],
          [-0.15, 0.032, 0.028, 0.028, -0.18],
          [-0.06, 0.036, 0.032, 0.032, -0.18],
          [0.02, 0.026, 0.026, 0.026, -0.172],
          [0.055, 0.03, 0.05, 0.02, -0.15],
        ],
        { sides: 7 },
      );
      hung(flatShaded(tail), body, color);
    },
    above: (body, color) => onHead(body, color, cap(0.009, 0.098, -0.05)),
  },
  bun: {
    // Counts as hanging hair so that it shows under a hat, yet follows the skull. Its front
    // reaches z = -0.13, just inside the back of the head.
    below: (body, color) => onHead(body, color, lump(0.05, 0.047, 0.045), 0.06, -0.175),
    above: (body, color) => onHead(body, color, cap(0.009, 0.098, -0.06)),
  },
  curls: {
    above(body, color) {
      onHead(body, color, cap(0.011, 0.09, -0.04));
      for (let i = 0; i < 14; i++) {
        // Radians: each curl is turned about 137 degrees from the one before while `up` climbs,
        // which spreads them in a spiral instead of columns.
        const angle = i * 2.4;
        const up = 0.045 + 0.13 * ((i + 0.5) / 14);
        // Narrows the spiral towards the crown like an ellipse: about 0.99 for the second curl,
        // 0.56 for the last. The floor of 0.1 keeps the square root valid if the heights are
        // changed.
        const far = Math.sqrt(Math.max(0.1, 1 - Math.pow((up - 0.03) / 0.17, 2)));
        const size = 0.042 + 0.006 * (i % 3);
        const z = Math.sin(angle) * 0.125 * far - 0.012;
        // Keeps curls off the face. This drops `i` = 1 and 3, which would sit at z = 0.071 and
        // 0.083 below the hairline, so 12 remain.
        if (z > 0.06 && up < 0.09) continue;
        onHead(body, color, lump(size, size * 0.9, size), up, z, Math.cos(angle) * 0.1 * far, angle);
      }
    },
  },
  bald: { above: rim },
} as const satisfies Record<string, Style>;
export type HairStyle = keyof typeof STYLES;

/**
 * Hanging hair is added with or without a hat. A bald head looks the same in both cases, since its
 * `above` is the fringe itself.
 */
export function addHair(body: SkinBuilder, style: HairStyle, color: number, hat: boolean): void {
  // The annotation widens the entry's exact type, which may lack `below` or `hidesEars`, so that
  // both can be read as optional.
  const { above, below, hidesEars }: Style = STYLES[style];
  below?.(body, color);
  if (!hat) above(body, color);
  else if (!hidesEars) rim(body, color);
}

export const hidesEars = (style: HairStyle): boolean => (STYLES[style] as Style).hidesEars === true;

/**
 * Heights are relative to `HEAD_Y`. The negative rise of the full beard's top ring drops its front
 * to -0.035 - 0.07 = -0.105 and lifts its back to 0.035, beside the ears. The goatee's negative
 * back extent puts its rear wall at z = 0.06, which confines it to the chin.
 */
const BEARDS = {
  none: undefined,
  full: [
    [-0.182, 0.045, 0.092, 0.01],
    [-0.168, 0.07, 0.122, 0.04],
    [-0.13, 0.091, 0.13, 0.07],
    [-0.085, 0.102, 0.128, 0.05, 0, -0.05],
    [-0.035, 0.109, 0.12, 0.03, 0, -0.14],
  ],
  goatee: [
    [-0.184, 0.02, 0.1, -0.06],
    [-0.17, 0.036, 0.124, -0.06],
    [-0.14, 0.036, 0.1285, -0.06],
    [-0.126, 0.028, 0.122, -0.06],
  ],
} as const satisfies Record<string, readonly Ring[] | undefined>;
export type Beard = keyof typeof BEARDS;

export function addBeard(body: SkinBuilder, beard: Beard, color: number): void {
  const rings = BEARDS[beard];
  if (!rings) return;
  onHead(body, color, loft(rings, { sides: 14, square: 2.2 }));
  // The moustache, added to every beard except `none`; it sits just above the lips.
  onHead(body, color, lump(0.036, 0.009, 0.014), -0.09, 0.113);
}
