import { type ControlDescription, ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import { restInput } from '#simulation/controls/driveBody.ts';
import { type ActionValues, sanitizeControlActions } from '#simulation/controls/inputProfiles.ts';
import type { Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

/** How people are steered, and the cameras they can look through. */
export interface ControlServices {
  readonly input: {
    /** What somebody presses now, by the actions of their input profile. */
    read(actor: Somebody): ActionValues;
    /** Changes somebody's input profile, and has them let go of everything. */
    assign(actor: Somebody, profile: string): void;
    get(actor: Somebody): string;
  };
  readonly movement: {
    assign(actor: Somebody, controller: string): void;
    get(actor: Somebody): string;
  };
  /** Those that players of the mode choose from. */
  cameras(): ControlDescription[];
}

export function controlFamily({ world, active, actor }: ServiceContext): ControlServices {
  // Without packages there are only those of the program.
  const registry = () => world.packages?.controls ?? new ControlRegistry();
  return Object.freeze<ControlServices>({
    input: Object.freeze<ControlServices['input']>({
      read(who) {
        const person = actor(who);
        return sanitizeControlActions(person, { ...person.input, ...person.input.controlActions });
      },
      assign(who, profile) {
        const person = actor(who);
        registry().get('inputs', profile);
        person.inputProfile = profile;
        restInput(person.input);
        person.input.prone = false;
        for (const controller of world.controllers) if (controller.c === person) controller.clearInput?.();
      },
      get: (who) => actor(who).inputProfile ?? world.modeClass?.controls?.input ?? 'shooter',
    }),
    movement: Object.freeze<ControlServices['movement']>({
      assign(who, controller) {
        const person = actor(who);
        registry().get('movement', controller);
        person.movementController = controller;
        person.controllerState = {};
      },
      get: (who) => actor(who).movementController ?? world.modeClass?.controls?.movement ?? 'humanoid',
    }),
    cameras() {
      active();
      return (world.modeClass?.views ?? ['first']).map((id) => registry().describe('cameras', id));
    },
  });
}
