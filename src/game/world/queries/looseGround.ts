// Loose things as ground. On a client, which doesn't simulate them, they are where they are drawn.
import { assetCollision, type SolidBox } from '#content/documents/creatorProps.ts';
import { PROPS, type PropDefinition } from '#content/stock/props.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { type Matrix4, Quaternion } from '#scene/three.ts';
import { propBox } from '#simulation/objects/physics/frozenProps.ts';
import { LOOSE_EDGE, solidPartsOf, wholeBox } from '#simulation/objects/physics/solidEntry.ts';
import { AXES, type Axes, axesOf, axisAbove } from '#simulation/objects/physics/uprightBoxes.ts';
import type { PlacedObject } from '#simulation/objects/state/objectRecord.ts';
import { orientation } from '#simulation/objects/state/pose.ts';
import { SKIN } from './ground.ts';

/** A loose prop, where it is drawn. */
export interface DrawnProp {
  readonly type: string;
  readonly matrix: Matrix4;
}

interface PropWorld {
  /** Undefined if physics did not start. */
  readonly physics?: { readonly props: Iterable<DrawnProp> } | undefined;
  /** Set on a client. */
  readonly remote?: { props(): Iterable<DrawnProp> } | undefined;
}

interface LooseWorld extends PropWorld {
  readonly objects: { readonly placed: ReadonlyMap<number, PlacedObject> };
}

/** All props, also on a client. */
export const drawnProps = ({ physics, remote }: PropWorld): Iterable<DrawnProp> =>
  remote?.props() ?? physics?.props ?? [];

/** The largest box within the prop. Cones and balls have no top, and so none. */
export function propSize({
  shape,
  size,
  radius = 0,
  height = 0,
}: Partial<PropDefinition> = {}): Vector3Tuple {
  const width = shape === 'cylinder' ? radius * Math.SQRT2 : 0;
  return size ?? [width, height, width];
}

const middle = new V();
const turn = new Quaternion();
const axes: Axes = [new V(), new V(), new V()];

/** The highest top of a loose thing between two heights, or else the lower height. */
export function looseHeight(world: LooseWorld, x: number, z: number, from: number, to: number): number {
  let height = from;
  // Most bodies stand on the ground, and need no search.
  if (to <= from + 2 * SKIN) return height;
  const isNear = (size: Vector3Tuple): boolean =>
    Math.max(Math.abs(middle.x - x), Math.abs(middle.z - z)) < size[0] + size[1] + size[2];
  const raise = (size: Vector3Tuple, rotation: Quaternion, parts: readonly SolidBox[]): void => {
    axesOf(rotation, axes);
    for (const part of parts) {
      const top = middle.y + topOver(part, size, x - middle.x, z - middle.z);
      if (top > height && top <= to) height = top;
    }
  };
  for (const { definition, position, rotation } of world.objects.placed.values()) {
    const { physics, size } = definition;
    middle.fromArray(position);
    if (physics.mode !== 'dynamic' || !physics.collision || !isNear(size)) continue;
    if (assetCollision(definition) !== 'wheel')
      raise(size, orientation(rotation, turn), solidPartsOf(definition));
  }
  for (const { type, matrix } of drawnProps(world)) {
    const def = PROPS[type];
    middle.setFromMatrixPosition(matrix);
    if (!def || def.shape === 'cone' || !isNear(propSize(def))) continue;
    const box = propBox(def, turn.setFromRotationMatrix(matrix));
    raise(box.size, box.turn, [wholeBox(box.size)]);
  }
  return height;
}

/**
 * How far above the middle of a thing, with these `axes`, a vertical line leaves a part of it. −Infinity if the line is too
 * far beside the part.
 */
function topOver(part: SolidBox, size: Vector3Tuple, dx: number, dz: number): number {
  const extent = [part.width, part.high - part.low, part.depth] as const;
  const offset = [part.x, (part.low + part.high - size[1]) / 2, part.z] as const;
  const above = axisAbove(extent, axes);
  let bottom = -Infinity;
  let top = Infinity;
  for (const axis of AXES) {
    const { x, y, z } = axes[axis];
    const reach = extent[axis] / 2 + (axis === above ? 0 : LOOSE_EDGE);
    const toMiddle = offset[axis] - x * dx - z * dz;
    const [one, other] = [(toMiddle - reach) / y, (toMiddle + reach) / y];
    bottom = Math.max(bottom, Math.min(one, other));
    top = Math.min(top, Math.max(one, other));
  }
  return bottom <= top ? top : -Infinity;
}
