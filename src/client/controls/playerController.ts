import {
  act,
  type DrivenPerson,
  isAutomatic,
  isInputLocked,
  restInput,
} from '#simulation/controls/driveBody.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import type { Interaction } from '#simulation/interaction/interactionWorld.ts';
import { input } from '../input/deviceInput.ts';
import type { PlayerWorld } from './playerWorld.ts';
import type { DeviceState } from './readActions.ts';
import { type ReadingState, readOnFoot } from './readOnFoot.ts';

/** Drives the body of the player at this machine by its devices. */
export class PlayerController<Body extends DrivenPerson = DrivenPerson> implements ReadingState {
  readonly c: Body;
  readonly world: PlayerWorld;
  /** What the interact key would do now. */
  interaction: Interaction | undefined;
  profile: string | undefined;
  prone = false;
  readonly #raw: DeviceState;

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

  /** Once a step of the world. */
  update(): void {
    const { c, world } = this;
    const raw = this.#raw;
    restInput(c.input);
    this.interaction = undefined;
    if (!world.playing || !c.alive || c.inVehicle) {
      this.prone = false;
      c.input.prone = false;
      return;
    }
    if (isInputLocked(world, c) || (raw.ui && !raw.screenCapture)) return;

    const { intent, actions, slot, firePressed, toolWheel, toolRotate } = readOnFoot(c, world, raw, this);
    Object.assign(c.input, intent, { toolWheel, toolRotate });
    if (slot !== undefined) c.equipSlot(slot);
    for (const action of actions) act(c, world, action);
    if (firePressed || (intent.fire && isAutomatic(c))) c.attack?.();
    this.interaction = findInteraction(c, world);
  }
}
