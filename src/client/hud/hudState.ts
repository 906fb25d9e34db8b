import { CHARACTER } from '#content/stock/character.ts';
import type { HudState } from '#sdk/hud/hudHost.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { armorStatus } from '#simulation/inventory/protection.ts';

export function hudState(character: Character | undefined): HudState {
  if (!character) return { alive: false };
  const { alive, health, maxHealth, stamina, inVehicle, reloading, item } = character;
  const ammo = item.ammo !== undefined && Number.isFinite(item.ammo) ? item.ammo : null;
  return {
    alive,
    health,
    maxHealth,
    stamina,
    maxStamina: CHARACTER.stamina,
    armor: armorStatus(character),
    weapon: {
      name: item.def.name,
      kind: item.def.kind,
      ammo,
      reserve: character.reserveFor(item),
      reloading,
    },
    inVehicle,
  };
}
