// The renderer's tone mapping for a single colour. Fog is mixed into a frame that is already tone mapped,
// so its colour has to go through the same operator to meet the sky's.
import { clamp } from '#core/math.ts';
import {
  ACESFilmicToneMapping,
  AgXToneMapping,
  type Color,
  Matrix3,
  NeutralToneMapping,
  type ToneMapping,
  Vector3,
} from '#scene/three.ts';

const ACES_IN = new Matrix3(0.59719, 0.35458, 0.04823, 0.076, 0.90834, 0.01566, 0.0284, 0.13383, 0.83777);
const ACES_OUT = new Matrix3(
  ...[1.60475, -0.53108, -0.07367],
  ...[-0.10208, 1.10813, -0.00605],
  ...[-0.00327, -0.07276, 1.07602],
);

function aces(color: Vector3): void {
  const curve = (value: number) =>
    (value * (value + 0.0245786) - 0.000090537) / (value * (0.983729 * value + 0.432951) + 0.238081);
  color.divideScalar(0.6).applyMatrix3(ACES_IN);
  color.set(curve(color.x), curve(color.y), curve(color.z)).applyMatrix3(ACES_OUT);
}

const TO_REC2020 = new Matrix3(0.6274, 0.3293, 0.0433, 0.0691, 0.9195, 0.0113, 0.0164, 0.088, 0.8956);
const FROM_REC2020 = new Matrix3(
  1.6605,
  -0.5876,
  -0.0728,
  -0.1246,
  1.1329,
  -0.0083,
  -0.0182,
  -0.1006,
  1.1187,
);
const AGX_IN = new Matrix3(
  ...[0.856627153315983, 0.0951212405381588, 0.0482516061458583],
  ...[0.137318972929847, 0.761241990602591, 0.101439036467562],
  ...[0.11189821299995, 0.0767994186031903, 0.811302368396859],
);
const AGX_OUT = new Matrix3(
  ...[1.1271005818144368, -0.11060664309660323, -0.016493938717834573],
  ...[-0.1413297634984383, 1.157823702216272, -0.016493938717834257],
  ...[-0.14132976349843826, -0.11060664309660294, 1.2519364065950405],
);

function agx(color: Vector3): void {
  const curve = (value: number) => {
    const x = clamp((Math.log2(Math.max(value, 1e-10)) + 12.47393) / (4.026069 + 12.47393), 0, 1);
    return (((((15.5 * x - 40.14) * x + 31.96) * x - 6.868) * x + 0.4298) * x + 0.1191) * x - 0.00232;
  };
  color.applyMatrix3(TO_REC2020).applyMatrix3(AGX_IN);
  color.set(curve(color.x), curve(color.y), curve(color.z)).applyMatrix3(AGX_OUT);
  color.set(Math.max(0, color.x) ** 2.2, Math.max(0, color.y) ** 2.2, Math.max(0, color.z) ** 2.2);
  color.applyMatrix3(FROM_REC2020);
}

function neutral(color: Vector3): void {
  const start = 0.76;
  const least = Math.min(color.x, color.y, color.z);
  color.subScalar(least < 0.08 ? least - 6.25 * least * least : 0.04);
  const peak = Math.max(color.x, color.y, color.z);
  if (peak < start) return;
  const room = 1 - start;
  const newPeak = 1 - (room * room) / (peak + room - start);
  const grey = 1 - 1 / (0.15 * (peak - newPeak) + 1);
  color.multiplyScalar(newPeak / peak).lerp(WHITE.setScalar(newPeak), grey);
}

const WHITE = new Vector3();
const mapped = new Vector3();

/** Tone maps a linear colour, in place. */
export function toneMap(color: Color, operator: ToneMapping, exposure: number): Color {
  mapped.set(color.r, color.g, color.b).multiplyScalar(exposure);
  if (operator === ACESFilmicToneMapping) aces(mapped);
  else if (operator === AgXToneMapping) agx(mapped);
  else if (operator === NeutralToneMapping) neutral(mapped);
  return color.setRGB(clamp(mapped.x, 0, 1), clamp(mapped.y, 0, 1), clamp(mapped.z, 0, 1));
}
