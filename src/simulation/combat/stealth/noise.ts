// How much heat shots and other loud events make.
import type { CombatHeat } from '#content/stock/stealth.ts';
import type { CharacterState, HeldItem } from '../../characters/characterState.ts';
import { projectileOf } from '../weapons/emitters.ts';

/** The gun `noise` below which a shot counts as suppressed. */
const LOUD = 0.5;
const PROJECTILE_HEAT_FACTOR = 2;

const noiseOf = (def: HeldItem['def'] | undefined): number | undefined =>
  def?.kind === 'gun' ? def.noise : undefined;

/** Notes a shot on the shooter and returns its heat. Further shots of a burst count less. */
export function recordShot(
  shooter: CharacterState,
  gun: HeldItem['def'] | undefined,
  heat: CombatHeat,
  now: number,
): number {
  const isLoud = (noiseOf(gun) ?? noiseOf(shooter.item.def) ?? 1) >= LOUD;
  const isRepeat = now - shooter.lastHeatShot < heat.repeatWindow;
  const isExplosive = gun?.kind === 'gun' && projectileOf(gun) !== undefined;
  shooter.lastShotAt = now;
  shooter.lastShotLoud = isLoud;
  if (!isRepeat) shooter.lastHeatShot = now;
  return (
    heat.shot *
    (isExplosive ? PROJECTILE_HEAT_FACTOR : 1) *
    (isRepeat ? heat.repeat : 1) *
    (isLoud ? 1 : heat.quiet)
  );
}

export function noiseHeat(kind: string, heat: CombatHeat): number {
  if (kind === 'suppressed') return heat.shot * heat.quiet;
  if (kind === 'shot' || kind === 'hurt' || kind === 'explosion') return heat[kind];
  throw new Error('Unknown noise kind');
}
