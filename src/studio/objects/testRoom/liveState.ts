import type { ObjectSnapshot } from '#simulation/objects/state/objectRecord.ts';

/** Such as "Health: 35 · Fixed · Timer: fuse 1.2s". `time` is the world's. */
export function liveStateText(object: ObjectSnapshot | undefined, time: number): string {
  if (!object) return 'Tested object removed. Return to editing and test again, or select a remaining part.';
  const { health, released, frozen, timers, lastError } = object;
  const running = timers.map(({ name, endsAt }) => `${name} ${Math.max(0, endsAt - time).toFixed(1)}s`);
  return [
    health === null ? 'Not damageable' : `Health: ${Number(health.toFixed(1))}`,
    released ? 'Broken loose' : frozen ? 'Fixed' : 'Movable',
    running.length > 0 && `Timer: ${running.join(', ')}`,
    lastError && `Rule error: ${lastError.reason}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
