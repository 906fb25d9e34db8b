import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import type { Interaction } from '#simulation/interaction/interactionWorld.ts';
import {
  act,
  type ControlledCharacter,
  isInputLocked,
  pullTrigger,
  releaseInput,
} from '#simulation/playerInput/characterActions.ts';
import { input } from '../input/deviceInput.ts';
import type { PlayerWorld } from './playerWorld.ts';
import type { DeviceState } from './readActions.ts';
import { readOnFoot, type SamplingState } from './readOnFoot.ts';
import { readVehicleInput } from './readVehicleInput.ts';

/** Drives the local player's character from device input. */
export class PlayerController<Body extends ControlledCharacter = ControlledCharacter>
  implements SamplingState
{
  readonly c: Body;
  readonly world: PlayerWorld;
  /** The interaction currently offered by the interact key. */
  interaction: Interaction | undefined;
  profile: string | undefined;
  prone = false;
  clicked = false;
  readonly #raw: DeviceState;
  #isPulledEarly = false;

  constructor(character: Body, world: PlayerWorld, raw: DeviceState = input) {
    this.c = character;
    this.world = world;
    this.#raw = raw;
  }

  clearInput(): void {
    this.prone = false;
    this.profile = undefined;
    this.interaction = undefined;
  }

  /** Call once per world step. */
  update(): void {
    const { c, world } = this;
    const raw = this.#raw;
    const wasPulledEarly = this.#isPulledEarly;
    this.#isPulledEarly = false;
    releaseInput(c.input);
    this.interaction = undefined;
    if (!world.playing || !c.alive || c.inVehicle) {
      this.prone = false;
      c.input.prone = false;
      if (world.playing && c.inVehicle) this.vehicle(c);
      return;
    }
    if (isInputLocked(world, c) || (raw.ui && !raw.screenCapture)) return;

    const { intent, actions, slot, firePressed, toolWheel, toolRotate } = readOnFoot(c, world, raw, this);
    Object.assign(c.input, intent, { toolWheel, toolRotate });
    if (slot !== undefined) c.equipSlot(slot);
    for (const action of actions) act(c, world, action);
    this.#isPulledEarly = pullTrigger(c, firePressed || wasPulledEarly, intent.fire);
    this.interaction = findInteraction(c, world);
  }

  /** Reads one step's input for a character in a vehicle. */
  vehicle(character: Body): void {
    const { world } = this;
    const { vehicle } = character;
    if (!vehicle) return;
    const { intent, actions } = readVehicleInput(character, world, this.#raw, this);
    Object.assign(character.input, intent);
    this.clicked = false;
    if (vehicle.canExit()) this.interaction = { label: 'Get out', run: () => vehicle.exit(character) };
    for (const action of actions) act(character, world, action);
  }
}
