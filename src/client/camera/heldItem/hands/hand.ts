// A hand that holds something. It closes around a bar of any width: the grip of a gun, the handle of a
// knife, a stone.
import { V } from '#core/vector.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import { type BufferGeometry, Matrix4 } from '#scene/three.ts';
import { type Cut, limb } from './limb.ts';

type Point = readonly [x: number, y: number, z: number];

/** Places are metres in the space of what is held. */
export interface Hold {
  readonly side: 'left' | 'right';
  /** The middle of the bar. */
  readonly at: Point;
  /** Along the bar, to where the thumb is. */
  readonly thumb: Point;
  /** From the bar to the wrist. */
  readonly wrist: Point;
  /** Towards this the wrist bends. */
  readonly elbow: Point;
  /** Half of what the bar measures: across the wrist's direction, and along it. */
  readonly bar: readonly [across: number, along: number];
  /** The index finger reaches for a trigger, so far in front of the bar. */
  readonly trigger?: number;
  /** Of the size of a hand. */
  readonly scale?: number;
}

/** Millimetres: how far up the bar each finger is, its length and its radius. The index finger is the first. */
const FINGERS = [
  [31, 88, 10],
  [10.5, 98, 10.3],
  [-10, 93, 9.8],
  [-29, 76, 8.8],
] as const;
/** Millimetres: half of what a wrist measures. */
const WRIST = { across: 27, thick: 19 };
const THUMB = { height: 30, length: 66, radius: 11 };
/** Radians around the bar, from where the wrist is. */
const KNUCKLES = 0.9;
const THUMB_ROOT = 0.25;
/** 0xRRGGBB. */
export const SKIN = 0xd6a273;

/** Where something goes that follows the surface of the bar: angles count from the wrist, by the back of the hand. */
class Around {
  readonly #across: number;
  readonly #along: number;

  constructor([across, along]: Hold['bar'], off: number) {
    this.#across = across + off;
    this.#along = along + off;
  }

  at(angle: number, height: number): V {
    return new V(Math.sin(angle) * this.#across, height, Math.cos(angle) * this.#along);
  }

  /** The angle that so many millimetres lead to. */
  after(angle: number, way: number): number {
    const step = Math.sign(way) * 0.02;
    let end = angle;
    for (let left = Math.abs(way); left > 0 && Math.abs(end - angle) < 5; end += step) {
      left -= 0.02 * Math.hypot(Math.cos(end) * this.#across, Math.sin(end) * this.#along);
    }
    return end;
  }
}

/** Shares of a finger's way around the bar, how thick it is there, and how it drops. */
const FINGER_SHAPE = [
  [-0.08, 1, 0],
  [0.46, 0.98, 1.5],
  [0.76, 0.9, 2.5],
  [0.94, 0.82, 3],
  [1, 0.5, 3],
] as const;
const THUMB_SHAPE = [
  [-0.45, 1.5, 30],
  [0, 1.35, 8],
  [0.45, 1.05, -2],
  [0.9, 0.9, -3],
  [1, 0.55, -3],
] as const;

const round = (at: V, radius: number): Cut => ({ at, across: radius, thick: radius });

function finger(bar: Hold['bar'], height: number, length: number, radius: number): Cut[] {
  const around = new Around(bar, radius * 0.92);
  return FINGER_SHAPE.map(([share, size, drop]) =>
    round(around.at(around.after(KNUCKLES, length * share), height - drop), radius * size),
  );
}

function thumb(bar: Hold['bar']): Cut[] {
  const { height, length, radius } = THUMB;
  const around = new Around(bar, radius);
  return THUMB_SHAPE.map(([share, size, drop]) =>
    round(around.at(around.after(THUMB_ROOT, -length * share), height - drop), radius * size),
  );
}

/** The index finger, straight along the gun, its tip on the trigger. */
function pointing(bar: Hold['bar'], reach: number): Cut[] {
  const [across, along] = bar;
  const [height, , radius] = FINGERS[0];
  const root = new Around(bar, radius).at(KNUCKLES, height);
  return [
    round(root.clone().setZ(root.z + 8), radius),
    round(new V(across + radius, height, -along * 0.6), radius * 0.98),
    round(new V(across + radius * 0.6, height - 2, -along - reach * 0.6), radius * 0.9),
    round(new V(across * 0.3, height - 4, -along - reach), radius * 0.82),
    round(new V(-across * 0.2, height - 4, -along - reach), radius * 0.5),
  ];
}

/** From the knuckles to the wrist, which bends towards the elbow, and a little into the forearm. */
function palm(bar: Hold['bar'], elbow: V): Cut[] {
  const knuckles = new Around(bar, 12).at(KNUCKLES - 0.1, 1);
  const wrist = new V(knuckles.x * 0.55, -4, bar[1] + 74);
  const bend = elbow.clone().sub(wrist).normalize();
  wrist.x += bend.x * 20;
  wrist.y += bend.y * 42;
  const cut = (at: V, across: number, thick: number): Cut => ({ at, across, thick });
  return [
    cut(knuckles.clone().add(new V(1, 0, -9)), 37, 8),
    cut(knuckles, 41, 12),
    cut(knuckles.clone().lerp(wrist, 0.5), 38, 17),
    cut(knuckles.clone().lerp(wrist, 0.88), 29, 18),
    cut(wrist, WRIST.across, WRIST.thick),
    cut(wrist.clone().addScaledVector(bend, 14), WRIST.across * 0.8, WRIST.thick * 0.8),
  ];
}

export interface Hand {
  readonly geometry: BufferGeometry;
  /** Where the forearm begins, and the direction across the wrist. */
  readonly wrist: V;
  readonly across: V;
}

/** The skin of a hand, in the space of what it holds. */
export function closedHand(hold: Hold): Hand {
  const { side, at, bar, elbow, trigger, scale = 1 } = hold;
  const unit = 0.001 * scale;
  const up = new V(...hold.thumb).normalize();
  const out = up
    .clone()
    .cross(new V(...hold.wrist))
    .normalize();
  const back = out.clone().cross(up);
  const place = new Matrix4()
    .makeBasis(out, up, back)
    .scale(new V(unit, unit, unit))
    .setPosition(...at);
  // The left hand is the right one in a mirror.
  const mirror = side === 'left' ? -1 : 1;
  const inHand = new V(...elbow).applyMatrix4(place.clone().invert());
  inHand.x *= mirror;
  const [across, along] = bar;
  const size = [across / unit, along / unit] as const;
  const fingers = FINGERS.map(([height, length, radius], i) =>
    i === 0 && trigger !== undefined ? pointing(size, trigger / unit) : finger(size, height, length, radius),
  );
  const parts = new PartBuilder();
  const placed = ({ at: { x, y, z }, across: wide, thick }: Cut): Cut => ({
    at: new V(x * mirror, y, z).applyMatrix4(place),
    across: wide * unit,
    thick: thick * unit,
  });
  const skin = palm(size, inHand).map(placed);
  for (const cuts of [...fingers, thumb(size)]) parts.add(limb(cuts.map(placed), up), SKIN);
  parts.add(limb(skin, up), SKIN);
  return { geometry: parts.build().geometry, wrist: skin.at(-2)?.at ?? new V(...at), across: up };
}

/** Shares of a forearm from the wrist to the elbow, and its size there. */
const FOREARM = [
  [-0.02, 0.9, 0.9],
  [0.02, 1, 1],
  [0.14, 1.04, 1.1],
  [0.42, 1.38, 1.7],
  [0.7, 1.56, 2.05],
  [1, 1.5, 2.1],
] as const;

/** The skin of a forearm that is one metre long, from the wrist towards z; x is across the wrist. */
export function forearm(scale = 1): BufferGeometry {
  const cuts = FOREARM.map(([share, across, thick]) => ({
    at: new V(0, 0, share),
    across: across * WRIST.across * 0.001 * scale,
    thick: thick * WRIST.thick * 0.001 * scale,
  }));
  return new PartBuilder().add(limb(cuts, new V(1, 0, 0)), SKIN).build().geometry;
}
