import { arc } from '../meshBuilder/solids.ts';
import type { Bodywork } from './bodywork.ts';

interface Track {
  readonly x: number;
  readonly width: number;
  readonly bottom: number;
  readonly top: number;
  readonly length: number;
}

const BELT_THICKNESS = 0.125;
const LINK_PITCH = 0.3;

/** A hollow track belt with cleats, centred on z = 0. */
export function trackBelt(body: Bodywork, color: number, { x, width, bottom, top, length }: Track): void {
  const [y, radius] = [(bottom + top) / 2, (top - bottom) / 2];
  const end = length / 2 - radius;
  const loop = (r: number) => [
    ...arc([end, y], r, -Math.PI / 2, Math.PI / 2, 6),
    ...arc([-end, y], r, Math.PI / 2, Math.PI * 1.5, 6),
  ];
  body.plate(color, width - 0.04, loop(radius - 0.025), x, [loop(radius - BELT_THICKNESS)]);
  const cleat = (z: number, angle: number): void => {
    const reach = radius - 0.03;
    body.box(
      color,
      [width, 0.06, 0.1],
      [x, y + Math.cos(angle) * reach, z + Math.sin(angle) * reach],
      [angle, 0, 0],
    );
  };
  for (let z = LINK_PITCH - end; z < end; z += LINK_PITCH) cleat(z, Math.PI);
  for (let step = 0; step <= 6; step++) {
    cleat(end, (step * Math.PI) / 6);
    cleat(-end, (-step * Math.PI) / 6);
  }
}
