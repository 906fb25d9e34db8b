import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Camera } from '#scene/three.ts';
import { esc } from '#sdk/hud/markup.ts';
import { setHidden, setStyle } from '#sdk/hud/pageWrites.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';
import { profileFor } from '#simulation/playerInput/inputProfiles.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { SeatWeapon } from '#simulation/vehicles/base/vehicleState.ts';
import { firstKey } from '../../bindings/keyNames.ts';
import { byId } from '../byId.ts';
import type { HudWorld } from '../hudWorld.ts';
import { drawNote, drawWeapon } from './heldItem.ts';

/** A weapon without a magazine that fires less often than this shows whether it is ready. */
const SLOW_INTERVAL_SECONDS = 1;
const FLIGHT_AIM_METRES = 500;
const KMH_PER_METRE_PER_SECOND = 3.6;

const aim = new V();

/** The seat's weapons and the flight instruments, and the vehicle's warning. */
export function drawVehicle({ preferences }: HudWorld, player: Character): void {
  const { inVehicle, vehicle, vseat = 0 } = player;
  drawNote('warn', (inVehicle && vehicle?.warning) || '');
  if (!inVehicle || !vehicle) return;
  const [main, ...others] = vehicle.seats[vseat]?.weapons ?? [];
  const key = firstKey(profileFor(player), 'fire2', preferences);
  const lines = others.map(
    (it) => `${it.def.secondary && key ? `${key} ` : ''}${it.def.name ?? ''}  ${weaponState(it)}`,
  );
  drawWeapon({
    name: main?.def.name ?? '',
    kind: 'vehicle',
    ammo: main ? mainAmmo(main) : '',
    reloadNote: main && main.reloadT > 0 ? weaponState(main) : '',
    emptyNote: '',
    slots: esc([...lines, ...instruments(vehicle)].join('\n')),
  });
}

const isEndless = ({ def }: SeatWeapon): boolean => !Number.isFinite(def.magazine);

function weaponState(weapon: SeatWeapon): string {
  const { def, ammo, cooldown, reloadT } = weapon;
  if (reloadT > 0) return `Reloading ${Math.ceil(reloadT)}`;
  if (!isEndless(weapon)) return `${ammo} / ${def.magazine}`;
  if (def.interval <= SLOW_INTERVAL_SECONDS) return '∞';
  return cooldown > 0 ? 'Loading' : 'Ready';
}

function mainAmmo(weapon: SeatWeapon): string {
  if (weapon.reloadT > 0) return '...';
  return isEndless(weapon) ? weaponState(weapon) : String(weapon.ammo);
}

/** Metres above the terrain, or above the water that covers it. In a pond, a helicopter may stand on the ground. */
function altitudeOf(vehicle: Vehicle): number {
  const { pos, world } = vehicle;
  const aboveWater = pos.y - waterSurface(world.map, pos.x, pos.z);
  return Math.min(vehicle.altitude(), Math.max(0, aboveWater));
}

function instruments(vehicle: Vehicle): string[] {
  if (vehicle.kind !== 'jet' && vehicle.kind !== 'heli') return [];
  // The no-break spaces keep a value beside its name in a narrow panel.
  const altitude = `Alt\u00a0${Math.round(altitudeOf(vehicle))}\u00a0m`;
  if (vehicle.kind === 'heli') return [altitude];
  const speed = `Speed\u00a0${Math.round(vehicle.speed() * KMH_PER_METRE_PER_SECOND)}\u00a0km/h`;
  return [`${speed}   ${altitude}   Throttle\u00a0${Math.round((vehicle.throttle ?? 0) * 100)}%`];
}

/** Marks the direction in which a jet's pilot wants to fly; the crosshair shows where the nose points. */
export function drawFlightAim({ playing }: HudWorld, player: Character, camera: Camera): void {
  const element = byId('flightAim');
  const { vehicle, yaw, pitch } = player;
  const isFlying = playing && player.inVehicle && vehicle?.kind === 'jet';
  if (isFlying) {
    aim.set(-Math.sin(yaw) * Math.cos(pitch), Math.sin(pitch), -Math.cos(yaw) * Math.cos(pitch));
    aim.multiplyScalar(FLIGHT_AIM_METRES).add(vehicle.pos).project(camera);
    setStyle(element, 'left', `${(50 + 50 * clamp(aim.x, -0.9, 0.9)).toFixed(2)}%`);
    setStyle(element, 'top', `${(50 - 50 * clamp(aim.y, -0.85, 0.85)).toFixed(2)}%`);
  }
  setHidden(element, !isFlying || aim.z >= 1);
}
