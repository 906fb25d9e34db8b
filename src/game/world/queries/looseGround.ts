// Loose things as ground. On a client, which doesn't simulate them, they are where they are drawn.
import { assetCollision, type SolidBox } from '#content/documents/creatorProps.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { PROPS, type PropDefinition } from '#content/stock/props.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { type Matrix4, Quaternion } from '#scene/three.ts';
import { HEADROOM_PROBES } from '#simulation/map/staticMesh/ceilingOver.ts';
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

export interface LooseWorld extends PropWorld {
  readonly time: number;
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

interface LooseBox {
  readonly size: Vector3Tuple;
  readonly axes: Axes;
  readonly parts: readonly SolidBox[];
}

interface LooseThing {
  readonly middle: V;
  /** How far from there its top may be, in metres. */
  readonly reach: number;
  /** Only made for things that a body is close to. */
  box?: LooseBox;
  makeBox(): LooseBox;
}

/** The things with a top at a world time. In a pile, bodies search for them many times in a step. */
const known = new WeakMap<LooseWorld, { readonly time: number; readonly things: readonly LooseThing[] }>();

/** Call it after things have moved while the world's time stands still. */
export const forgetLooseThings = (world: LooseWorld): void => void known.delete(world);

function thingsIn(world: LooseWorld): readonly LooseThing[] {
  const last = known.get(world);
  if (last?.time === world.time) return last.things;
  const things: LooseThing[] = [];
  const add = (middle: V, [width, height, depth]: Vector3Tuple, makeBox: () => LooseBox): void => {
    things.push({ middle, reach: Math.hypot(width, height, depth) / 2 + LOOSE_EDGE, makeBox });
  };
  for (const { definition, position, rotation } of world.objects.placed.values()) {
    const { size, physics } = definition;
    if (physics.mode !== 'dynamic' || !physics.collision || assetCollision(definition) === 'wheel') continue;
    add(new V(...position), size, () => ({
      size,
      axes: axesOf(orientation(rotation)),
      parts: solidPartsOf(definition),
    }));
  }
  for (const { type, matrix } of drawnProps(world)) {
    const def = PROPS[type];
    const size = propSize(def);
    if (!def || size[0] === 0) continue;
    add(new V().setFromMatrixPosition(matrix), size, () => {
      const box = propBox(def, new Quaternion().setFromRotationMatrix(matrix));
      return { size: box.size, axes: axesOf(box.turn), parts: [wholeBox(box.size)] };
    });
  }
  known.set(world, { time: world.time, things });
  return things;
}

/** The highest top of a loose thing between two heights, or else the lower height. */
export function looseHeight(world: LooseWorld, x: number, z: number, from: number, to: number): number {
  let height = from;
  // Most bodies stand on the ground, and need no search.
  if (to <= from + 2 * SKIN) return height;
  for (const thing of thingsIn(world)) {
    const { middle, reach } = thing;
    if (Math.abs(middle.x - x) > reach || Math.abs(middle.z - z) > reach) continue;
    if (middle.y + reach < height || middle.y - reach > to) continue;
    thing.box ??= thing.makeBox();
    for (const part of thing.box.parts) {
      const span = spanIn(part, thing.box, x - middle.x, z - middle.z, LOOSE_EDGE);
      const top = middle.y + (span?.[1] ?? -Infinity);
      if (top > height && top <= to) height = top;
    }
  }
  return height;
}

/**
 * Whether a loose thing is over a body between two heights. What begins at most a step above them stands beside the body,
 * which pushes it away or steps onto it, unless it is over the body's middle.
 */
export function isUnderLoose(
  world: LooseWorld,
  { x, z }: V,
  radius: number,
  from: number,
  to: number,
): boolean {
  return thingsIn(world).some((thing) => {
    const { middle, reach } = thing;
    const dx = x - middle.x;
    const dz = z - middle.z;
    if (Math.abs(dx) > reach + radius || Math.abs(dz) > reach + radius) return false;
    if (middle.y + reach < from || middle.y - reach > to) return false;
    thing.box ??= thing.makeBox();
    const { box } = thing;
    return HEADROOM_PROBES.some(([side, ahead], n) =>
      box.parts.some((part) => {
        const span = spanIn(part, box, dx + side * radius, dz + ahead * radius);
        if (!span || middle.y + span[0] >= to) return false;
        return middle.y + (n === 0 ? span[1] : span[0] - CHARACTER.stepUp) > from;
      }),
    );
  });
}

/**
 * How far above the middle of a thing a vertical line enters and leaves a part of it, which is wider by `edge`. Undefined
 * if the line is beside the part.
 */
function spanIn(
  part: SolidBox,
  { size, axes }: LooseBox,
  dx: number,
  dz: number,
  edge = 0,
): readonly [bottom: number, top: number] | undefined {
  const extent = [part.width, part.high - part.low, part.depth] as const;
  const offset = [part.x, (part.low + part.high - size[1]) / 2, part.z] as const;
  const above = axisAbove(extent, axes);
  let bottom = -Infinity;
  let top = Infinity;
  for (const axis of AXES) {
    const { x, y, z } = axes[axis];
    const reach = extent[axis] / 2 + (axis === above ? 0 : edge);
    const toMiddle = offset[axis] - x * dx - z * dz;
    const [one, other] = [(toMiddle - reach) / y, (toMiddle + reach) / y];
    bottom = Math.max(bottom, Math.min(one, other));
    top = Math.min(top, Math.max(one, other));
  }
  return bottom <= top ? [bottom, top] : undefined;
}
