import { assert, isWithin } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';

export const CONSTRUCTION_ACTIONS = Object.freeze([
  ...(['grab', 'freeze', 'unfreeze'] as const),
  ...(['weld', 'hinge', 'rope', 'wire'] as const),
] as const);
export type ConstructionAction = (typeof CONSTRUCTION_ACTIONS)[number];

/** Hinge axes, in the first object's local space. */
export const AXES: Readonly<Record<'x' | 'y' | 'z', Vector3Tuple>> = {
  x: [1, 0, 0],
  y: [0, 1, 0],
  z: [0, 0, 1],
};

const WIRE_INPUTS = ['power', 'on', 'off', 'toggle'] as const;
export const ROPE_METRES = Object.freeze({ min: 0.1, max: 100 });

export interface ConstructionSettings {
  readonly axis: keyof typeof AXES;
  /** The rope length in metres. */
  readonly length: number;
  /** The input that a wire drives. */
  readonly input: (typeof WIRE_INPUTS)[number];
}

/** Validates an action and its settings, and fills in the defaults. */
export function constructionSettings(
  action: ConstructionAction,
  { axis = 'y', length = 3, input = 'power' }: Partial<ConstructionSettings>,
): ConstructionSettings & { readonly action: ConstructionAction } {
  assert(
    CONSTRUCTION_ACTIONS.includes(action) &&
      Object.keys(AXES).includes(axis) &&
      isWithin(length, ROPE_METRES.min, ROPE_METRES.max) &&
      WIRE_INPUTS.includes(input),
    'Invalid construction settings',
  );
  return { action, axis, length, input };
}
