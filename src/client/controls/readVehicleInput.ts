// Turns the local player's input into an intent for a character in a vehicle.
import { clamp, wrapAngle } from '#core/math.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { eyeWorld } from '#simulation/characters/pose/eyes.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { synchronous } from '#simulation/controls/synchronous.ts';
import type { Facing, VehicleLookContext } from '#simulation/controls/vehicleController.ts';
import { MAX_VEHICLE_PITCH, pilotLook } from '#simulation/controls/vehicleLaws/lookLaws.ts';
import { vehicleControllerId, vehicleDefinition } from '#simulation/controls/vehicleSelection.ts';
import { AIM_RANGE } from '#simulation/controls/viewLimits.ts';
import { pressedActions } from '#simulation/playerInput/characterActions.ts';
import { hasAction, profileFor } from '#simulation/playerInput/inputProfiles.ts';
import type { BodyAction } from '#simulation/playerInput/intent.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { PlayerWorld } from './playerWorld.ts';
import { type DeviceState, readActions } from './readActions.ts';
import { RADIANS_PER_PIXEL, resetState, type SamplingState } from './readOnFoot.ts';

interface VehicleFrame {
  readonly intent: Required<
    Pick<CharacterInput, 'moveX' | 'moveY' | 'up' | 'down' | 'fire' | 'fire2' | 'controlActions'>
  >;
  readonly actions: readonly BodyAction[];
}

/** The heading of a car that goes head over heels leaps by π. In radians. */
const SOMERSAULT = 2;

const origin = new V();
const direction = new V();
const eye = new V();

const released = (): VehicleFrame => ({
  intent: { moveX: 0, moveY: 0, up: false, down: false, fire: false, fire2: false, controlActions: {} },
  actions: [],
});

/** Also sets the character's view and aim point. The caller clears the latches once it has used the intent. */
export function readVehicleInput(
  character: CharacterState,
  world: PlayerWorld,
  raw: DeviceState,
  state: SamplingState,
): VehicleFrame {
  const vehicle = character.vehicle as Vehicle | undefined;
  if (!vehicle) return released();
  const profile = profileFor(character);
  const key = `${profile.id}:${vehicleControllerId(vehicle)}`;
  if (state.profile !== key) resetState(state, key);
  turnWithCar(character, vehicle, state);
  if ((raw.ui && !raw.screenCapture) || raw.screenCapture?.keyboard) return released();

  const { values, edges } = readActions(profile, raw, world.preferences);
  if (raw.screenCapture?.actions) {
    state.clicked = false;
    state.controlLatch?.clear();
  }
  if (edges.fire) state.clicked = true;
  const controlActions = { ...values };
  for (const [id, isPressed] of Object.entries(edges)) if (isPressed) state.controlLatch?.add(id);
  for (const id of state.controlLatch ?? []) controlActions[id] = true;
  const intent = {
    moveX: Number(values.moveX ?? 0),
    moveY: Number(values.moveY ?? 0),
    up: values.up === true,
    down: values.down === true,
    fire2: values.fire2 === true,
    fire: values.fire === true || (state.clicked === true && hasAction(profile, 'fire')),
    controlActions,
  };
  look(character, vehicle, intent, raw, world);
  aim(character, world);
  return { intent, actions: pressedActions(character, edges) };
}

/**
 * A car that turns takes the view along, so that its driver can do without the mouse. A gunner's aim stays, and so does the
 * view where a package's controller may steer by it.
 */
function turnWithCar(character: CharacterState, vehicle: Vehicle, state: SamplingState): void {
  const { heading } = vehicle;
  const hasGun = vehicle.seats[character.vseat ?? 0]?.weapons.length;
  const turn = state.ride?.vehicle === vehicle ? wrapAngle(heading - state.ride.heading) : 0;
  const isTurned = vehicleControllerId(vehicle) === 'car' && !hasGun && Math.abs(turn) < SOMERSAULT;
  if (isTurned) character.yaw += turn;
  state.ride = { vehicle, heading };
}

/**
 * Runs the controller's look law, with a context that expires afterwards. If it fails, free mouse look applies, so that
 * the occupant can still drive and get out.
 */
function look(
  character: CharacterState,
  vehicle: Vehicle,
  intent: VehicleFrame['intent'],
  raw: DeviceState,
  { guard }: PlayerWorld,
): void {
  let isExpired = false;
  const live = <Value>(value: Value): Value => {
    if (isExpired) throw new Error('Vehicle look context expired');
    return value;
  };
  const context = Object.freeze<VehicleLookContext>({
    get driver() {
      return live({ yaw: character.yaw, pitch: character.pitch });
    },
    get vehicle() {
      const { kind, heading, pos, group } = live(vehicle);
      return { kind, heading, position: pos.toArray(), rotation: group.quaternion.toArray() };
    },
    get definition() {
      return cloneData(live(vehicle.def));
    },
    get input() {
      return cloneData(live(intent));
    },
  });
  const [dx, dy] = raw.screenCapture?.camera ? [0, 0] : [raw.mouseDX, raw.mouseDY];
  const pointer = Object.freeze({ dx, dy, sensitivity: RADIANS_PER_PIXEL * raw.sensitivity });
  const controller = vehicleDefinition(vehicle);
  const freeLook = pilotLook(context, pointer);
  const { yaw, pitch } = guard.run(
    `The vehicle controller ${vehicleControllerId(vehicle)}`,
    () => checkedFacing(controller.look ? controller.look(context, pointer) : freeLook),
    freeLook,
  );
  isExpired = true;
  character.yaw = yaw;
  character.pitch = clamp(pitch, -MAX_VEHICLE_PITCH, MAX_VEHICLE_PITCH);
}

function checkedFacing(facing: Facing): Facing {
  const message = 'Vehicle look must return finite yaw/pitch';
  const { yaw, pitch } = { ...synchronous(facing, message) };
  if (!Number.isFinite(yaw) || !Number.isFinite(pitch)) throw new Error(message);
  return { yaw, pitch };
}

/** Converges the guns on what is under the crosshair, and not on a lamp post between the camera and the vehicle. */
function aim(character: CharacterState, world: PlayerWorld): void {
  const camera = world.presentation.stage?.camera;
  if (!camera) return;
  camera.getWorldPosition(origin);
  camera.getWorldDirection(direction);
  const distance = eyeWorld(character, eye).sub(origin).dot(direction);
  origin.addScaledVector(direction, Math.max(0, distance));
  character.aimPoint ??= new V();
  character.aimPoint.copy(world.hitscan(origin, direction, AIM_RANGE, character).point);
}
