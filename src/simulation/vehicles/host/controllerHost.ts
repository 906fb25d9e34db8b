// Runs vehicle controllers' callbacks, and switches between controllers.
import type { PlainRecord } from '#core/plainData.ts';
import { controllerMemory } from '../../controls/controllerMemory.ts';
import { synchronous } from '../../controls/synchronous.ts';
import type { VehicleController } from '../../controls/vehicleController.ts';
import { isBuiltinLaw } from '../../controls/vehicleLaws/builtinVehicleControllers.ts';
import {
  assertVehicleController,
  type Chassis,
  vehicleControllerId,
} from '../../controls/vehicleSelection.ts';
import { ControllerCall } from './controllerCall.ts';
import { detachedContext } from './detachedContext.ts';
import type { EntryManager, VehicleEntry } from './vehicleEntry.ts';

const NOT_SYNCHRONOUS = 'Vehicle callbacks must be synchronous';

/** The memory that an assignment prepared, until its controller is activated. */
export const pendingMemories = new WeakMap<object, { readonly id: string; readonly memory: PlainRecord }>();
const calls = new WeakMap<VehicleEntry, ControllerCall>();

/** Validates a controller for a vehicle, which need not exist yet, and returns its initial memory. */
export function prepareVehicleController(chassis: Chassis, id: string): PlainRecord {
  const controller = assertVehicleController(chassis, id);
  return controllerMemory(controller.create ? synchronous(controller.create(), NOT_SYNCHRONOUS) : {});
}

export function stepVehicleController(manager: EntryManager, entry: VehicleEntry, dt: number): void {
  run(manager, entry, resetVehicleController(manager, entry), 'step', dt);
}

export function disposeVehicleController(manager: EntryManager, entry: VehicleEntry): void {
  if (entry.controller === undefined) return;
  run(manager, entry, assertVehicleController(entry.entity, entry.controller), 'dispose', 0);
  entry.controller = undefined;
}

/** Activates the selected controller with fresh memory, unless it is already active. Returns its definition. */
export function resetVehicleController(
  manager: EntryManager,
  entry: VehicleEntry,
  force = false,
): VehicleController {
  const { entity } = entry;
  const id = vehicleControllerId(entity);
  const controller = assertVehicleController(entity, id);
  if (entry.controller === id && !force) return controller;
  const pending = pendingMemories.get(entity);
  const memory = pending?.id === id ? controllerMemory(pending.memory) : prepareVehicleController(entity, id);
  disposeVehicleController(manager, entry);
  entry.controller = id;
  entity.controllerState = memory;
  run(manager, entry, controller, 'activate', 0);
  pendingMemories.delete(entity);
  return controller;
}

/** Runs one callback. If it fails, the vehicle is left as it was and the error is thrown. */
function run(
  manager: EntryManager,
  entry: VehicleEntry,
  controller: VehicleController,
  method: 'step' | 'activate' | 'dispose',
  dt: number,
): void {
  const callback = controller[method];
  if (!callback) return;
  const { entity } = entry;
  let call = calls.get(entry);
  if (!call) {
    call = new ControllerCall(manager, entry);
    calls.set(entry, call);
  }
  const detached = isBuiltinLaw(callback)
    ? undefined
    : detachedContext(call, () => entity.physicsBody !== undefined);
  // Built-in laws only set top-level numbers and flags.
  const saved = detached ? controllerMemory(entity.controllerState) : { ...entity.controllerState };
  // Before a step, the caller has just read it.
  if (method !== 'step') entry.state.read();
  call.begin(dt);
  try {
    synchronous(callback.call(controller, detached?.context ?? call), NOT_SYNCHRONOUS);
    if (detached) entity.controllerState = controllerMemory(entity.controllerState);
    // The callback may have removed its own vehicle through a mode service.
    if (entity.physicsBody) call.commit();
  } catch (failure) {
    entity.controllerState = saved;
    if (entity.physicsBody) call.rollBack();
    throw failure;
  } finally {
    detached?.expire();
  }
}
