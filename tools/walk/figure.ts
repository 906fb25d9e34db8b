/** Metres ahead of and above the feet. */
type Point = readonly [ahead: number, up: number];

/**
 * The origin is the position handed to `figure`. Standing poses have their feet there, while
 * swimming and drowning ones reach below it.
 */
interface Pose {
  readonly head: Point;
  readonly neck: Point;
  readonly hips: Point;
  readonly feet: readonly [Point, Point];
  readonly hands: readonly [Point, Point];
}

/**
 * `stride` is half the distance between the feet, and `heel` lifts the rear one: running puts them
 * 0.84 m apart with the rear foot 0.25 m up.
 */
const upright = (stride: number, heel = 0): Pose => ({
  head: [0.05, 1.78],
  neck: [0.03, 1.54],
  hips: [0, 0.95],
  feet: [
    [stride, 0],
    [-stride, heel],
  ],
  hands: [
    [stride + 0.08, 1.02],
    [-stride - 0.08, 1.02],
  ],
});

const lying: Pose = {
  head: [0.85, 0.24],
  neck: [0.6, 0.2],
  hips: [0, 0.16],
  feet: [
    [-0.85, 0.1],
    [-0.8, 0.2],
  ],
  hands: [
    [0.95, 0.06],
    [0.7, 0.04],
  ],
};

const swimming: Pose = {
  head: [0.5, 0.12],
  neck: [0.3, -0.05],
  hips: [-0.25, -0.3],
  feet: [
    [-0.95, -0.4],
    [-0.9, -0.62],
  ],
  hands: [
    [0.8, -0.1],
    [0.1, -0.5],
  ],
};

/**
 * The keys are the movement states that the samples carry. Another state falls back to standing
 * with closed feet.
 */
const POSES: Readonly<Record<string, Pose>> = {
  stand: upright(0.07),
  walk: upright(0.28),
  run: upright(0.42, 0.25),
  air: upright(0.35, 0.35),
  crouch: {
    head: [0.12, 1.2],
    neck: [0.04, 0.98],
    hips: [-0.18, 0.45],
    feet: [
      [0.2, 0],
      [-0.25, 0],
    ],
    hands: [
      [0.5, 0.8],
      [0.35, 0.7],
    ],
  },
  prone: lying,
  dead: lying,
  swim: swimming,
  tire: swimming,
  drown: {
    head: [0, -0.5],
    neck: [0, -0.75],
    hips: [0, -1.3],
    feet: [
      [0.12, -2.1],
      [-0.12, -2.1],
    ],
    hands: [
      [0.4, -0.15],
      [-0.4, -0.15],
    ],
  },
};

/** In metres. */
const HEAD_RADIUS = 0.17;
const LIMB_WIDTH = 0.13;
/**
 * Added to the full width, so half of it, 0.035 m, shows on each side.
 */
const OUTLINE_WIDTH = 0.07;

/** SVG stick figure in side view, posed for a movement state, with its feet at the given pixel position. */
export function figure(
  activity: string,
  [x, y]: readonly [number, number],
  scale: number,
  color: string,
  ink: string,
): string {
  const { head, neck, hips, feet, hands } = POSES[activity] ?? upright(0);
  // Up is subtracted because SVG's y grows downwards. At 50 pixels per metre and a position of
  // 100, 200, the point 0.05, 1.78 lands on 102.5, 111.0.
  const place = ([ahead, up]: Point): string =>
    `${(x + ahead * scale).toFixed(1)} ${(y - up * scale).toFixed(1)}`;
  const bones = [[neck, hips], ...feet.map((foot) => [hips, foot]), ...hands.map((hand) => [neck, hand])];
  const body = bones.map((bone) => `M${bone.map((point) => place(point as Point)).join('L')}`).join('');
  // The head is a line of no length: its round caps alone make a dot as wide as the stroke.
  const draw = (width: number, fill: string): string =>
    `<path d="${body}" fill="none" stroke="${fill}" stroke-width="${((LIMB_WIDTH + width) * scale).toFixed(1)}"
      stroke-linecap="round"/>
    <path d="M${place(head)}h0" stroke="${fill}" stroke-width="${((HEAD_RADIUS * 2 + width) * scale).toFixed(1)}"
      stroke-linecap="round"/>`;
  // The wider ink figure must come first. Colour then covers its inside, also where limbs cross,
  // and leaves one outline around the whole.
  return draw(OUTLINE_WIDTH, ink) + draw(0, color);
}
