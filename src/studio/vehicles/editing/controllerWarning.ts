import { declaredIds } from '#content/packages/installedAddons.ts';
import { nearestName } from '#core/nearestName.ts';
import { textOf } from '#core/plainData.ts';
import { BUILTIN_VEHICLE_CONTROLLERS } from '#simulation/controls/vehicleLaws/builtinVehicleControllers.ts';
import type { VehicleDraft } from './vehicleDraft.ts';

/** Warns of a controller that the game would replace by the one of the vehicle's kind. */
export function controllerWarning(draft: VehicleDraft): string | undefined {
  const [id, kind] = [textOf(draft.controller), textOf(draft.kind)];
  if (!id || id === kind) return undefined;
  if (Object.hasOwn(BUILTIN_VEHICLE_CONTROLLERS, id))
    return `"${id}" can't drive a vehicle of the kind "${kind}".`;
  const declared = declaredIds('vehicleControllers');
  if (declared.includes(id)) return undefined;
  const meant = nearestName(id, [kind, ...declared]);
  const advice = meant === undefined ? '' : ` Did you mean "${meant}"?`;
  return `Neither the game nor an installed addon has "${id}".${advice}`;
}
