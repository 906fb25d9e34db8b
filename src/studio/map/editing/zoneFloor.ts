import { CHARACTER } from '#content/stock/character.ts';
import { FOOTING_METRES } from '#game/logic/runtime/zoneOccupancy.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { selectedObject } from './selection.ts';

/** Points checked along each side of a zone. */
const SAMPLES = 9;

/** Says that the selected zone never counts anybody, because nobody can stand or swim in it. */
export function hangingZoneNote(workshop: MapWorkshop): string | undefined {
  const object = selectedObject(workshop);
  const { world } = workshop;
  if (object?.type !== 'zone' || !world) return undefined;
  const { position, size, yaw } = object;
  const [x, y, z] = position;
  const [width, height, depth] = size;
  const bottom = y - height / 2;
  let gap = Infinity;
  for (let sample = 0; sample < SAMPLES ** 2; sample++) {
    const across = ((sample % SAMPLES) / (SAMPLES - 1) - 0.5) * width;
    const along = (Math.floor(sample / SAMPLES) / (SAMPLES - 1) - 0.5) * depth;
    const [sampleX, sampleZ] = [
      x + across * Math.cos(yaw) + along * Math.sin(yaw),
      z - across * Math.sin(yaw) + along * Math.cos(yaw),
    ];
    // Whoever stands there can step up to a higher floor, which may be above the zone.
    const floor = world.landingHeight(sampleX, sampleZ, y + height / 2 - CHARACTER.stepUp);
    const feet = Math.max(floor, world.waveHeight(sampleX, sampleZ) - CHARACTER.swimDepth);
    gap = Math.min(gap, bottom - feet);
    if (gap <= FOOTING_METRES) return undefined;
  }
  return `This zone counts nobody: its floor is ${gap.toFixed(1)} m above the ground. Lower it, or make it taller.`;
}
