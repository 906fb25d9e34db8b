/** Returns a transform from local offsets (across = x, along = z) of a frame at (x, z, yaw) to world coordinates. */
export function localToWorld(
  x: number,
  z: number,
  yaw: number,
): (across: number, along: number) => { x: number; z: number } {
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  return (across, along) => ({ x: x + across * cos + along * sin, z: z - across * sin + along * cos });
}
