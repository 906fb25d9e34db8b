/** Turns distances across (own x) and along (own z) a thing that stands at (x, z) into a point of the ground. */
export function ownAxes(
  x: number,
  z: number,
  yaw: number,
): (across: number, along: number) => { x: number; z: number } {
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  return (across, along) => ({ x: x + across * cos + along * sin, z: z - across * sin + along * cos });
}
