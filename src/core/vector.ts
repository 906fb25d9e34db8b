/**
 * The type of every position, velocity and direction: x, y and z in metres with +Y up. It is three.js's own vector, so
 * that scene nodes and the simulation share it.
 */
export { Vector3 as V } from 'three';
