import type { PropDefinition } from '#content/stock/props.ts';
import type { ColliderDesc, Engine } from './engine.ts';

/** A package's definition may have a missing or invalid dimension. Throwing fails only that prop. */
function measure(value: number | undefined, name: string): number {
  if (value !== undefined && value > 0 && value < Infinity) return value;
  throw new Error(`A prop needs a ${name} above 0`);
}

export function propShape({ ColliderDesc: make }: Engine, def: PropDefinition): ColliderDesc {
  const radius = () => measure(def.radius, 'radius');
  const half = () => measure(def.height, 'height') / 2;
  switch (def.shape) {
    case 'ball':
      return make.ball(radius());
    case 'cylinder':
      return make.cylinder(half(), radius());
    case 'cone':
      return make.cone(half(), radius());
    default: {
      const [x, y, z] = def.size ?? [];
      return make.cuboid(measure(x, 'width') / 2, measure(y, 'height') / 2, measure(z, 'depth') / 2);
    }
  }
}

/** Metres from the centre of an upright prop to the ground. */
export function halfHeight({ shape = 'box', size, radius = 0, height = 0 }: PropDefinition): number {
  if (shape === 'ball') return radius;
  return (shape === 'box' ? (size?.[1] ?? 0) : height) / 2;
}
