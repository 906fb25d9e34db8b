import type { Vector3Tuple } from '#core/vector.ts';
import type { SurfaceEffect } from './models.ts';
import { type OpenTable, openTable } from './openTable.ts';

/** A type of loose rigid body, placed by maps or spawned by players. */
export interface PropDefinition {
  /** Defaults to "box". */
  readonly shape?: 'box' | 'cylinder' | 'cone' | 'ball';
  /** Metres: the full extents [x, y, z] of a box. */
  readonly size?: Vector3Tuple;
  /** Metres, of a cylinder, cone or ball. */
  readonly radius?: number;
  /** Metres: the full height of a cylinder or cone. */
  readonly height?: number;
  /** Kilograms. */
  readonly mass: number;
  /** 0xRRGGBB. */
  readonly color: number;
  /** Floats in the sea instead of sinking slowly. */
  readonly floats?: boolean;
  /** Restitution; defaults to 0.1. */
  readonly bounce?: number;
  /** Defaults to 0.7. */
  readonly friction?: number;
  /** The particles that bullets knock off it; defaults to "wood". */
  readonly effect?: SurfaceEffect;
  /** The label of a package's prop in the spawn catalogue. */
  readonly name?: string;
  /** Spawn menu category and preview image of a package's prop. */
  readonly spawnMenu?: { readonly category?: string; readonly preview?: unknown };
}

const stockProps = {
  crate: { shape: 'box', size: [0.9, 0.9, 0.9], mass: 22, color: 0x9a7448, floats: true },
  pallet: { shape: 'box', size: [1.2, 0.15, 1], mass: 14, color: 0xb08a5a, floats: true },
  bin: { shape: 'box', size: [0.6, 1, 0.6], mass: 14, color: 0x3f6f48, floats: false, effect: 'metal' },
  barrel: {
    shape: 'cylinder',
    radius: 0.32,
    height: 0.95,
    mass: 30,
    color: 0x3d6fb3,
    floats: true,
    effect: 'metal',
  },
  tire: {
    shape: 'cylinder',
    radius: 0.36,
    height: 0.26,
    mass: 9,
    color: 0x26282c,
    floats: true,
    bounce: 0.4,
  },
  cone: { shape: 'cone', radius: 0.22, height: 0.65, mass: 2, color: 0xe87a2a, floats: true },
  trashBag: { shape: 'ball', radius: 0.3, mass: 5, color: 0x222428, floats: true, bounce: 0.05 },
} as const satisfies Record<string, PropDefinition>;

export type StockPropId = keyof typeof stockProps;

/** All prop types by id, in catalogue order; packages add their own. */
export const PROPS: OpenTable<Readonly<Record<StockPropId, PropDefinition>>, PropDefinition> = openTable(
  stockProps,
);
