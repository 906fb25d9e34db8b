/**
 * The type of every position, velocity and direction: x, y and z in metres with +Y up. It is three.js's own vector, so
 * that scene nodes and the simulation share it.
 */

/** Anything with the coordinates x, y and z. */
export type { Vector3Like } from 'three';
export { Vector3 as V } from 'three';

/** A position, size or direction as plain data: in documents, definitions and messages. */
export type Vector3Tuple = readonly [x: number, y: number, z: number];

/** A `Vector3Tuple` that is written in place. */
export type MutableVector3Tuple = [x: number, y: number, z: number];

/** A tuple computed axis by axis: `perAxis((axis) => a[axis] + b[axis])`. */
export const perAxis = (value: (axis: 0 | 1 | 2) => number): MutableVector3Tuple => [
  value(0),
  value(1),
  value(2),
];
