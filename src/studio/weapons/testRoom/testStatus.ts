import type { World } from '#game/world/world.ts';
import { weaponTestMode } from '#studio/shared/testRoom/weaponTestMode.ts';

export interface WeaponTestStatus {
  readonly weapon: string;
  /** Rounds: loaded, in a full magazine, and in the pockets. */
  readonly ammo: number;
  readonly magazine: number;
  readonly reserve: number;
  readonly reloading: boolean;
  /** From 0 at the hip to 1 when fully aimed. */
  readonly aim: number;
  readonly dummyHealth: number;
}

const AIMED = 0.85;

export function weaponTestStatus(world: World): WeaponTestStatus {
  const { player } = world;
  const gun = player?.item.def.kind === 'gun' ? player.item.def : undefined;
  return {
    weapon: player?.item.def.name ?? '',
    ammo: player?.item.ammo ?? 0,
    magazine: gun?.magazine ?? 0,
    reserve: player && gun ? player.reserveFor(player.item) : 0,
    reloading: (player?.reloadT ?? 0) > 0,
    aim: Math.round((player?.aimT ?? 0) * 100) / 100,
    dummyHealth: Math.max(0, Math.ceil(weaponTestMode(world).dummy?.health ?? 0)),
  };
}

export function weaponTestStatusText(status: WeaponTestStatus): string {
  const { weapon, ammo, magazine, reserve, reloading, aim, dummyHealth } = status;
  return [
    weapon,
    `${ammo}/${magazine} loaded, ${reserve} spare${reloading ? ' (reloading)' : ''}`,
    aim > AIMED ? 'aiming' : aim > 0 ? 'raising sights' : 'hip',
    `dummy ${dummyHealth} HP`,
  ].join(' | ');
}
