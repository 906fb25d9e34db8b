import type { Rotation } from './engine.ts';

/** The quaternion of a rotation about the Y axis. */
export const aboutY = (yaw: number): Rotation => ({
  x: 0,
  y: Math.sin(yaw / 2),
  z: 0,
  w: Math.cos(yaw / 2),
});
