// Loose things as ground. On a client, which doesn't simulate them, they are where they are drawn.
import { assetCollision } from '#content/documents/creatorProps.ts';
import { PROPS, type PropDefinition } from '#content/stock/props.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { type Matrix4, Quaternion } from '#scene/three.ts';
import type { Solid } from '#simulation/map/builtMap.ts';
import { propSolids, solidsOf } from '#simulation/objects/physics/solidEntry.ts';
import type { PlacedObject } from '#simulation/objects/state/objectRecord.ts';
import { SKIN } from './ground.ts';

/** Metres beside a loose thing in which it still carries people. So nobody falls between two tires that touch. */
const EDGE = 0.12;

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

/** The solid parts of the loose things around a point that have a top, as if they were fixed where they are now. */
function* looseSolids(world: LooseWorld, x: number, z: number): Generator<Solid> {
  const isNear = (atX: number, atZ: number, [width, height, depth]: Vector3Tuple): boolean => {
    const reach = width + height + depth;
    return Math.abs(atX - x) < reach && Math.abs(atZ - z) < reach;
  };
  for (const thing of world.objects.placed.values()) {
    const { definition, position } = thing;
    if (definition.physics.mode !== 'dynamic' || !isNear(position[0], position[2], definition.size)) continue;
    if (assetCollision(definition) !== 'wheel') yield* solidsOf(thing)?.solids ?? [];
  }
  for (const { type, matrix } of drawnProps(world)) {
    const def = PROPS[type];
    middle.setFromMatrixPosition(matrix);
    if (!def || !isNear(middle.x, middle.z, propSize(def))) continue;
    yield* propSolids(def, middle.toArray(), turn.setFromRotationMatrix(matrix))?.solids ?? [];
  }
}

/** The highest top of a loose thing between two heights, or else the lower height. */
export function looseHeight(world: LooseWorld, x: number, z: number, from: number, to: number): number {
  let height = from;
  // Most bodies stand on the ground, and need no search.
  if (to <= from + 2 * SKIN) return height;
  for (const { rect, maxY } of looseSolids(world, x, z)) {
    if (maxY > height && maxY <= to && rect.contains(x, z, EDGE)) height = maxY;
  }
  return height;
}
