import { clamp } from '#core/math.ts';
import type { HudState } from '#sdk/hud/hudHost.ts';
import { setClass, setHidden, setStyle, setText } from '#sdk/hud/pageWrites.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { type StaminaPolicy, staminaPolicyFor } from '#simulation/characters/movement/staminaPolicy.ts';
import { byId } from '../byId.ts';
import type { HudWorld } from '../hudWorld.ts';

/** Element ids. */
type Meter = Readonly<Record<'root' | 'number' | 'bar', string>>;

const HEALTH: Meter = { root: 'healthMeter', number: 'hpNum', bar: 'hpBar' };
const ARMOR: Meter = { root: 'armorMeter', number: 'armorNum', bar: 'armorBar' };
const VEHICLE: Meter = { root: 'vehMeter', number: 'vehNum', bar: 'vehBar' };
const STAMINA: Meter = { root: 'stamMeter', number: 'stamNum', bar: 'stamBar' };
const BOAT: Meter = { root: 'boatMeter', number: 'boatNum', bar: 'boatBar' };

/** A meter turns red at this fill level. */
const LOW_FRACTION = 0.3;
const RESTED_STAMINA = 99;

/** A bar's CSS width. */
export const barWidth = (fraction: number): string => `${Math.round(clamp(fraction, 0, 1) * 1000) / 10}%`;

/** In deep water an empty bar means drowning, so it always shows there. On land it only concerns sprinting. */
export const staminaMeterVisible = (
  { state, stamina }: Pick<Character, 'state' | 'stamina'>,
  { enabled }: Pick<StaminaPolicy, 'enabled'>,
): boolean => state === 'swim' || state === 'drown' || (enabled && stamina < RESTED_STAMINA);

export function drawMeters({ modeClass }: HudWorld, player: Character, { armor }: HudState): void {
  const policy = staminaPolicyFor(modeClass);
  const vehicle = player.inVehicle ? player.vehicle : undefined;
  const boat = player.aboard ? player.boat : undefined;
  drawMeter(HEALTH, player.health);
  drawMeter(ARMOR, armor?.max && player.state !== 'dead' ? armor.value : undefined, armor?.max);
  drawMeter(STAMINA, staminaMeterVisible(player, policy) ? player.stamina : undefined);
  drawMeter(VEHICLE, vehicle?.health, vehicle?.maxHealth);
  drawMeter(BOAT, boat?.health, boat?.maxHealth);
  if (vehicle) setText(byId('vehName'), vehicle.def.name);
  setHidden(byId('sprintNote'), !(player.exhausted && !vehicle && policy.enabled));
}

/** A meter without a value is hidden. */
function drawMeter({ root, number, bar }: Meter, value: number | undefined, max = 100): void {
  setHidden(byId(root), value === undefined);
  if (value === undefined) return;
  const shown = Math.ceil(Math.max(0, value));
  setText(byId(number), shown);
  // The bar follows the number, so that a slow change doesn't cost a layout in every frame.
  setStyle(byId(bar), 'width', barWidth(shown / max));
  setClass(byId(root), 'low', value / max <= LOW_FRACTION);
}
