// Builds gear for a skinned model of any proportions: one rigid mesh for each bone that carries some.
import { V } from '#core/vector.ts';
import { shade, vertexColorMat } from '#scene/materials.ts';
import { Mesh } from '#scene/three.ts';
import { SEAT } from '../figure/chains.ts';
import { darker } from '../figure/colors.ts';
import { type Reshape, SkinBuilder } from '../figure/skinBuilder.ts';
import { addCollar, addHood } from './collars.ts';
import { GEAR, HEADWEAR } from './gear.ts';
import type { FitProfile, GearFit } from './gearFit.ts';
import type { Piece } from './piece.ts';
import { block } from './solids.ts';
import { badge } from './tops.ts';

export const GEAR_BONES = ['Head', 'Torso', 'Hips', 'UpperArmL', 'UpperArmR'] as const;
export type GearBone = (typeof GEAR_BONES)[number];

export interface FittedGear {
  readonly bone: GearBone;
  /** Its pieces. */
  readonly names: readonly string[];
  /** Its origin is the bone's reference position. */
  readonly mesh: Mesh;
}

const profile = (center: V, scale: V): FitProfile => ({ center, scale });

/** The measurements of the stock figure, which the pieces are modelled on. */
const STOCK_FIT: GearFit = {
  head: profile(new V(0, 1.769, 0), new V(0.561, 0.797, 0.646)),
  torso: profile(new V(0, 1.363, 0.003), new V(0.7, 0.505, 0.72)),
  waist: profile(new V(0, 1.169, 0.005), new V(0.578, 0.505, 0.661)),
};

const PROFILE_OF: Partial<Record<GearBone, keyof GearFit>> = { Head: 'head', Torso: 'torso', Hips: 'waist' };

// Arm pieces are modelled around the shoulder joint, because a sleeve would fit only one arm's pose and thickness.
const shoulderPlate: Piece = (body, color = 0x3a3e44) =>
  body.follow(SEAT).add(block(0.17, 0.1, 0.25, 0.03), color, 0, 0.02);
const armband: Piece = (body, color = 0xe8e4da) =>
  body
    .follow(SEAT)
    .add(block(0.14, 0.12, 0.15), color, 0, -0.12)
    .add(block(0.07, 0.025, 0.012, 0.002), 0x2f8f4e, 0, -0.12, 0.08)
    .add(block(0.025, 0.07, 0.012, 0.002), 0x2f8f4e, 0, -0.12, 0.08);

const collar: Piece = (body, color = 0x4f6d8a) => addCollar(body, darker(color, 0.85), 0);

/** The model's tinted shirt stands for the body of a top, so only these details are added. */
const TOP_DETAILS = new Map<string, Piece>([
  ['collar', collar],
  ['jacket', collar],
  ['officerCoat', (body, color) => [collar(body, color), badge(body)]],
  ['hood', (body, color = 0x5a5a62) => addHood(body, color)],
]);

function placesOf(name: string): (readonly [GearBone, Piece])[] {
  if (name === 'shoulderPlates')
    return [
      ['UpperArmL', shoulderPlate],
      ['UpperArmR', shoulderPlate],
    ];
  if (name === 'armband') return [['UpperArmL', armband]];
  const piece = TOP_DETAILS.get(name) ?? GEAR.get(name);
  if (!piece) return [];
  if (HEADWEAR.has(name) || name === 'bandana') return [['Head', piece]];
  return [[name === 'belt' || name === 'policeBelt' ? 'Hips' : 'Torso', piece]];
}

/** Returns the meshes in the order in which their bones are first used. Unknown pieces are skipped. */
export function fittedGear(
  pieces: readonly { readonly name: string; readonly color?: number | undefined }[],
  fit: GearFit,
  references: Readonly<Record<GearBone, { readonly position: V }>>,
): FittedGear[] {
  const placed = pieces.flatMap(({ name, color }) =>
    placesOf(name).map(([bone, piece]) => ({ name, bone, piece, color })),
  );
  return Array.from(new Set(placed.map(({ bone }) => bone)), (bone) => {
    const part = PROFILE_OF[bone];
    const builder = new SkinBuilder(part && refit(STOCK_FIT[part], fit[part], references[bone].position));
    for (const { bone: on, piece, color } of placed) if (on === bone) piece(builder, color);
    const geometry = builder.build().near.deleteAttribute('skinIndex').deleteAttribute('skinWeight');
    const names = placed.filter((one) => one.bone === bone).map(({ name }) => name);
    return { bone, names, mesh: shade(new Mesh(geometry, vertexColorMat)) };
  });
}

const refit =
  (from: FitProfile, to: FitProfile, origin: V): Reshape =>
  (point) => {
    point.sub(from.center).divide(from.scale).multiply(to.scale).add(to.center).sub(origin);
  };
