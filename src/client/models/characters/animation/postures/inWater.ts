import { smoothstep } from '#core/math.ts';
import { bothSides, type Posture } from '../posture.ts';

/** Treading water: upright and neck-deep, the hands scull and the legs circle. */
export function treading(posture: Posture, time: number): void {
  posture.y = 0.015 * Math.sin(time * 2.6);
  posture.pitch = 0.12;
  posture.nod = -0.12;
  bothSides(posture, (side, out) => {
    const beat = time * 5 + (out > 0 ? 0 : Math.PI);
    side.lift = 0.95 + 0.12 * Math.sin(time * 4.2);
    side.spread = 0.5 + 0.3 * Math.sin(time * 4.2);
    side.inward = 0.3 + 0.35 * Math.cos(time * 4.2);
    side.elbow = 0.6;
    side.footX = out * (0.17 + 0.07 * Math.sin(beat));
    side.footY = 0.24 + 0.09 * Math.cos(beat);
    side.footZ = 0.04 + 0.14 * Math.sin(beat);
    side.point = 0.7;
  });
  posture.knees = 0.6;
}

const STROKES_PER_SECOND = 0.75;

/** Breaststroke with the head up. */
export function swimming(posture: Posture, time: number): void {
  const stroke = (time * STROKES_PER_SECOND) % 1;
  /** The hands part and press back, then come together under the chest and shoot ahead. */
  const pull = smoothstep(0.18, 0.5, stroke) * (1 - smoothstep(0.72, 0.95, stroke));
  const tuck = smoothstep(0.42, 0.6, stroke) * (1 - smoothstep(0.68, 0.92, stroke));
  /** The heels come up and kick. */
  const draw = smoothstep(0.42, 0.68, stroke) * (1 - smoothstep(0.72, 0.9, stroke));
  posture.y = 0.18 + 0.05 * tuck;
  posture.z = -0.42;
  posture.pitch = 1.2 - 0.18 * tuck;
  posture.bend = -0.1 - 0.1 * tuck;
  posture.nod = -0.95;
  bothSides(posture, (side, out) => {
    side.lift = 2.75 - 1.5 * pull;
    side.spread = 0.08 + 0.75 * pull * (1 - tuck);
    side.inward = 0.9 * tuck;
    side.elbow = 0.15 + 0.5 * pull + 1.2 * tuck;
    side.fist = 0;
    side.footX = out * (0.08 + 0.2 * draw);
    side.footY = 0.8 + 0.1 * draw;
    side.footZ = -1.18 + 0.42 * draw;
    side.point = 1.5 - 0.7 * draw;
  });
  posture.knees = 0.9;
}

/** A limp body floating in water. */
export function lifeless(posture: Posture, time: number): void {
  const drift = Math.sin(time * 0.8);
  posture.y = -0.1;
  posture.pitch = 0.55;
  posture.roll = 0.08 * drift;
  posture.bend = 0.35;
  posture.nod = 0.5;
  posture.cock = 0.15;
  bothSides(posture, (side, out) => {
    side.lift = 0.75 + 0.1 * drift * out;
    side.spread = 0.55;
    side.elbow = 0.55;
    side.footX = out * 0.14;
    side.footY = 0.14 + 0.04 * drift * out;
    side.footZ = -0.3 - 0.08 * out;
    side.point = 1;
  });
}
