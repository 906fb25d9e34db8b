// Procedural hand mesh, closed around a bar of any width: a gun grip, a knife handle, a stone.
import { V, type Vector3Tuple } from '#core/vector.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import { type BufferGeometry, Matrix4 } from '#scene/three.ts';
import { type CrossSection, limb } from './limb.ts';

/** Positions are in metres, in the held item's space. */
export interface Hold {
  readonly side: 'left' | 'right';
  /** The centre of the bar. */
  readonly at: Vector3Tuple;
  /** Direction along the bar, towards the thumb. */
  readonly thumb: Vector3Tuple;
  /** Direction from the bar to the wrist. */
  readonly wrist: Vector3Tuple;
  /** The point that the wrist bends towards. */
  readonly elbow: Vector3Tuple;
  /** Half extents of the bar: across the wrist direction and along it. */
  readonly bar: readonly [across: number, along: number];
  /** Distance of the trigger in front of the bar; the index finger reaches for it. */
  readonly trigger?: number;
  /** Defaults to `HAND_SCALE`. */
  readonly scale?: number;
}

/** In millimetres: each finger's height on the bar, length and radius, index finger first. */
const FINGERS = [
  [31, 88, 10.8],
  [10.5, 98, 11.2],
  [-10, 93, 10.8],
  [-29, 76, 9.8],
] as const;
/** Half extents of the wrist, in millimetres. */
const WRIST = { across: 31, thick: 25 };
const THUMB = { height: 30, length: 66, radius: 12.5 };
/** Angles around the bar in radians, measured from the wrist. */
const KNUCKLES = 0.9;
const THUMB_ROOT = 0.25;
/** Slightly larger than life, like the rest of the figure. */
export const HAND_SCALE = 1.15;
export const SKIN = 0xd6a273;
/** The vertex colour of what the material colours alone. */
export const WHITE = 0xffffff;

/** An ellipse offset from the bar's surface. Angles run from the wrist over the back of the hand. */
class BarContour {
  readonly #across: number;
  readonly #along: number;

  constructor([across, along]: Hold['bar'], off: number) {
    this.#across = across + off;
    this.#along = along + off;
  }

  at(angle: number, height: number): V {
    return new V(Math.sin(angle) * this.#across, height, Math.cos(angle) * this.#along);
  }

  /** The angle reached after an arc length in millimetres. */
  after(angle: number, arcLength: number): number {
    const step = Math.sign(arcLength) * 0.02;
    let end = angle;
    for (let left = Math.abs(arcLength); left > 0 && Math.abs(end - angle) < 5; end += step) {
      left -= 0.02 * Math.hypot(Math.cos(end) * this.#across, Math.sin(end) * this.#along);
    }
    return end;
  }
}

/** Per section: fraction of the finger's length, radius factor, and drop in millimetres. */
const FINGER_SHAPE = [
  [-0.08, 1, 0],
  [0.46, 0.98, 1.5],
  [0.76, 0.9, 2.5],
  [0.94, 0.82, 3],
  [1, 0.5, 3],
] as const;
const THUMB_SHAPE = [
  [-0.45, 1.7, 30],
  [0, 1.45, 8],
  [0.45, 1.05, -2],
  [0.9, 0.9, -3],
  [1, 0.55, -3],
] as const;

const round = (at: V, radius: number): CrossSection => ({ at, across: radius, thick: radius });

function finger(bar: Hold['bar'], height: number, length: number, radius: number): CrossSection[] {
  const around = new BarContour(bar, radius * 0.92);
  return FINGER_SHAPE.map(([fraction, size, drop]) =>
    round(around.at(around.after(KNUCKLES, length * fraction), height - drop), radius * size),
  );
}

function thumb(bar: Hold['bar']): CrossSection[] {
  const { height, length, radius } = THUMB;
  const around = new BarContour(bar, radius);
  return THUMB_SHAPE.map(([fraction, size, drop]) =>
    round(around.at(around.after(THUMB_ROOT, -length * fraction), height - drop), radius * size),
  );
}

/** The index finger, extended along the gun with its tip on the trigger. */
function pointing(bar: Hold['bar'], reach: number): CrossSection[] {
  const [across, along] = bar;
  const [height, , radius] = FINGERS[0];
  const root = new BarContour(bar, radius).at(KNUCKLES, height);
  return [
    round(root.clone().setZ(root.z + 8), radius),
    round(new V(across + radius, height, -along * 0.6), radius * 0.98),
    round(new V(across + radius * 0.6, height - 2, -along - reach * 0.6), radius * 0.9),
    round(new V(across * 0.3, height - 4, -along - reach), radius * 0.82),
    round(new V(-across * 0.2, height - 4, -along - reach), radius * 0.5),
  ];
}

/** Sections from the knuckles to the wrist, which bends towards the elbow and overlaps the forearm. */
function palm(bar: Hold['bar'], elbow: V): CrossSection[] {
  const knuckles = new BarContour(bar, 12).at(KNUCKLES - 0.1, 1);
  const wrist = new V(knuckles.x * 0.55, -4, bar[1] + 56);
  const bend = elbow.clone().sub(wrist).normalize();
  wrist.x += bend.x * 20;
  wrist.y += bend.y * 30;
  const section = (at: V, across: number, thick: number): CrossSection => ({ at, across, thick });
  return [
    section(knuckles.clone().add(new V(1, 0, -9)), 37, 8),
    section(knuckles, 42, 14),
    section(knuckles.clone().lerp(wrist, 0.5), 42, 22),
    section(knuckles.clone().lerp(wrist, 0.88), 33, 24),
    section(wrist, WRIST.across, WRIST.thick),
    section(wrist.clone().addScaledVector(bend, 14), WRIST.across * 0.8, WRIST.thick * 0.8),
  ];
}

export interface Hand {
  readonly geometry: BufferGeometry;
  /** The start of the forearm, and the direction across the wrist. */
  readonly wrist: V;
  readonly across: V;
}

/** Builds the hand geometry in the held item's space. */
export function closedHand(hold: Hold): Hand {
  const { side, at, bar, elbow, trigger, scale = HAND_SCALE } = hold;
  const unit = 0.001 * scale;
  const up = new V(...hold.thumb).normalize();
  const out = up
    .clone()
    .cross(new V(...hold.wrist))
    .normalize();
  const back = out.clone().cross(up);
  const transform = new Matrix4()
    .makeBasis(out, up, back)
    .scale(new V(unit, unit, unit))
    .setPosition(...at);
  // The left hand is the right hand mirrored.
  const mirror = side === 'left' ? -1 : 1;
  const inHand = new V(...elbow).applyMatrix4(transform.clone().invert());
  inHand.x *= mirror;
  const [across, along] = bar;
  const size = [across / unit, along / unit] as const;
  const fingers = FINGERS.map(([height, length, radius], i) =>
    i === 0 && trigger !== undefined ? pointing(size, trigger / unit) : finger(size, height, length, radius),
  );
  const parts = new PartBuilder();
  const placed = ({ at: { x, y, z }, across: wide, thick }: CrossSection): CrossSection => ({
    at: new V(x * mirror, y, z).applyMatrix4(transform),
    across: wide * unit,
    thick: thick * unit,
  });
  const skin = palm(size, inHand).map(placed);
  for (const sections of [...fingers, thumb(size)]) parts.add(limb(sections.map(placed), up), WHITE);
  parts.add(limb(skin, up), WHITE);
  return { geometry: parts.build().geometry, wrist: skin.at(-2)?.at ?? new V(...at), across: up };
}
