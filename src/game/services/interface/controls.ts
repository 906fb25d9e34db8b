import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import type { ControlDescription } from '#simulation/controls/controlRegistry.ts';
import type { ChassisKind } from '#simulation/controls/vehicleController.ts';
import { vehicleControllerId } from '#simulation/controls/vehicleSelection.ts';
import { releaseInput } from '#simulation/playerInput/characterActions.ts';
import { type ActionValues, sanitizeControlActions } from '#simulation/playerInput/inputProfiles.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { assignVehicleController } from '#simulation/vehicles/dynamics/assignVehicleController.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** Input profiles, movement controllers and cameras. */
export interface ControlServices {
  /** The input profiles of characters: `read(actor)`, `assign(actor, profile)` and `get(actor)`. */
  readonly input: {
    /** The character's current input, as the actions of its input profile. */
    read(actor: ActorRef): ActionValues;
    /** Changes the character's input profile and releases all held input. */
    assign(actor: ActorRef, profile: string): void;
    get(actor: ActorRef): string;
  };
  /**
   * The movement controllers of characters, by id. `assign(actor, controller)` changes how one moves, in every mode and
   * players too; `get(actor)` returns the id.
   */
  readonly movement: {
    assign(actor: ActorRef, controller: string): void;
    get(actor: ActorRef): string;
  };
  /** The vehicle controllers: `assign(vehicle, controller)`, `get(vehicle)` and `inspect(vehicle)`. */
  readonly vehicles: {
    /** Gives one vehicle or boat another control law, with fresh memory. */
    assign(vehicle: Vehicle | Boat, controller: string): void;
    get(vehicle: Vehicle | Boat): string;
    inspect(vehicle: Vehicle | Boat): { id: string; kind: ChassisKind; controllerState: object };
  };
  /** The cameras that players of the mode can choose from. */
  cameras(): ControlDescription[];
}

export function createControlServices({ world, active, actor, vehicle }: ServiceContext): ControlServices {
  const registry = () => world.packages.controls;
  return Object.freeze<ControlServices>({
    input: Object.freeze<ControlServices['input']>({
      read(who) {
        const character = actor(who);
        return sanitizeControlActions(character, character.input.controlActions ?? {}, {
          ...character.input,
        });
      },
      assign(who, profile) {
        const character = actor(who);
        registry().get('inputs', profile);
        character.inputProfile = profile;
        releaseInput(character.input);
        character.input.prone = false;
        for (const controller of world.controllers) if (controller.c === character) controller.clearInput?.();
      },
      get: (who) => actor(who).inputProfile ?? world.modeClass?.controls?.input ?? 'shooter',
    }),
    movement: Object.freeze<ControlServices['movement']>({
      assign(who, controller) {
        const character = actor(who);
        registry().get('movement', controller);
        character.movementController = controller;
        character.controllerState = {};
      },
      get: (who) => actor(who).movementController ?? world.modeClass?.controls?.movement ?? 'humanoid',
    }),
    vehicles: Object.freeze<ControlServices['vehicles']>({
      assign(value, controller) {
        active();
        assignVehicleController(world, value, controller);
      },
      get: (value) => vehicleControllerId(vehicle(value)),
      inspect(value) {
        const found = vehicle(value);
        const controllerState = controllerMemory(found.controllerState);
        return { id: vehicleControllerId(found), kind: found.kind, controllerState };
      },
    }),
    cameras() {
      active();
      return (world.modeClass?.views ?? ['first']).map((id) => registry().describe('cameras', id));
    },
  });
}
