import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { esc } from '#sdk/hud/markup.ts';
import { setHidden, setHtml } from '#sdk/hud/pageWrites.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { VehicleHint } from '#simulation/controls/vehicleController.ts';
import {
  type Chassis,
  controlledVehicle,
  vehicleControllerId,
  vehicleDefinition,
} from '#simulation/controls/vehicleSelection.ts';
import { profileFor } from '#simulation/playerInput/inputProfiles.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { type BindingPreferences, boundActions } from '../../bindings/boundActions.ts';
import { firstKey, hintKeys, keyName } from '../../bindings/keyNames.ts';
import { byId } from '../byId.ts';
import type { HudWorld } from '../hudWorld.ts';

/**
 * The row of key hints in a vehicle and at a boat's helm. It is rebuilt only when the seat, the controller or the bindings
 * change.
 */
export class VehicleHints {
  #key = '';
  #preferences: BindingPreferences | undefined;

  update({ playing, preferences }: HudWorld, player: Character): void {
    const craft = playing ? controlledVehicle<Vehicle, Boat>(player) : undefined;
    if (!craft) {
      setHidden(byId('vehHint'), true);
      this.#key = '';
      return;
    }
    const { vseat = 0 } = player;
    const [grounded, hasFreeSeat] = isBoat(craft) ? [] : [craft.grounded, !!craft.freeSeat()];
    const key = `${vehicleControllerId(craft)} ${vseat} ${hasFreeSeat} ${grounded}`;
    if (key === this.#key && preferences === this.#preferences) return;
    this.#key = key;
    this.#preferences = preferences;
    const profile = withFirstKeys(profileFor(player), preferences);
    const hints = isBoat(craft) ? drivingHints(craft, profile) : seatHints(craft, vseat, profile);
    const caps = hints.map(
      ({ keys, label }) => `<span><kbd class="k">${esc(keys)}</kbd>${esc(label)}</span>`,
    );
    setHtml(byId('vehHint'), caps.join(''));
    setHidden(byId('vehHint'), caps.length === 0);
  }
}

const isBoat = (craft: Vehicle | Boat): craft is Boat => craft.kind === 'boat';

function drivingHints(craft: Chassis, profile: InputProfile, grounded = false): VehicleHint[] {
  const { hints = [], groundedHint } = vehicleDefinition(craft);
  const shown = grounded && groundedHint ? [groundedHint, ...hints] : hints;
  return shown.map((hint) => ({
    keys: forwardFirst(hintKeys(hint, profile), profile),
    label: hint.label,
  }));
}

/** Whoever sits in a boat reads in the prompt how to stand up. */
function seatHints(vehicle: Vehicle, seat: number, profile: InputProfile): VehicleHint[] {
  const shown = seat > 0 ? [] : drivingHints(vehicle, profile, vehicle.grounded);
  const switchSeat = vehicle.freeSeat() && firstKey(profile, 'switchSeat');
  if (switchSeat) shown.push({ keys: switchSeat, label: 'Change seat' });
  const leave = firstKey(profile, 'interact');
  if (leave) shown.push({ keys: leave, label: 'Get out (when stopped)' });
  return shown;
}

/** "S / W" becomes "W / S", which matches labels such as "Accelerate / brake". */
function forwardFirst(keys: string, profile: InputProfile): string {
  const { moveY } = profile.actions;
  if (moveY?.type !== 'axis') return keys;
  const [back = '', forward = ''] = [moveY.negative, moveY.positive].map(([code = '']) => keyName(code));
  return back && forward ? keys.replace(`${back} / ${forward}`, () => `${forward} / ${back}`) : keys;
}

/** The player's bindings without their alternative keys, which wouldn't fit on a key cap. */
function withFirstKeys(profile: InputProfile, preferences: BindingPreferences): InputProfile {
  const actions = boundActions(profile, preferences).map((action) => [
    action.id,
    action.type === 'button'
      ? { ...action, keys: action.keys.slice(0, 1) }
      : { ...action, negative: action.negative.slice(0, 1), positive: action.positive.slice(0, 1) },
  ]);
  return { ...profile, actions: Object.fromEntries(actions) };
}
