import { validateAssembly } from './assemblyCheck.ts';
import type { Triple } from './mapDocument.ts';

export interface Box {
  readonly min: Triple;
  readonly max: Triple;
  readonly size: Triple;
}

/** The smallest box along the assembly's own axes that holds the turned boxes of all its parts. */
export function assemblyBounds(assembly: unknown): Box {
  const min: Triple = [Infinity, Infinity, Infinity];
  const max: Triple = [-Infinity, -Infinity, -Infinity];
  for (const { definition, position, rotation } of validateAssembly(assembly).parts) {
    const reach = turnedReach(definition.size, rotation);
    for (const axis of [0, 1, 2] as const) {
      min[axis] = Math.min(min[axis], position[axis] - reach[axis]);
      max[axis] = Math.max(max[axis], position[axis] + reach[axis]);
    }
  }
  return { min, max, size: [max[0] - min[0], max[1] - min[1], max[2] - min[2]] };
}

/** How far a box reaches from its centre along the three axes of its surroundings. */
function turnedReach([w, h, d]: readonly [number, number, number], [x, y, z]: Triple): Triple {
  const [sx, sy, sz] = [Math.sin(x), Math.sin(y), Math.sin(z)];
  const [cx, cy, cz] = [Math.cos(x), Math.cos(y), Math.cos(z)];
  // The rows of the rotation about X, Y and Z.
  const reach = (alongX: number, alongY: number, alongZ: number): number =>
    (Math.abs(alongX) * w + Math.abs(alongY) * h + Math.abs(alongZ) * d) / 2;
  return [
    reach(cy * cz, cy * sz, sy),
    reach(cx * sz + sx * sy * cz, cx * cz - sx * sy * sz, sx * cy),
    reach(sx * sz - cx * sy * cz, sx * cz + cx * sy * sz, cx * cy),
  ];
}
