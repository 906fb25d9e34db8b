import type { DrivenPerson, DrivenWorld } from '#simulation/controls/driveBody.ts';
import type { ControlledWorld } from '#simulation/controls/inputProfiles.ts';
import type { BindingChoices } from './boundActions.ts';

/** The world that a window shows, with what the window adds to it. */
export interface PlayerWorld extends DrivenWorld, ControlledWorld {
  readonly preferences?: BindingChoices & { readonly fov?: number };
  /** The cameras, which the mouse turns. */
  readonly view?: {
    /** Pixels, and radians for each. */
    look(person: DrivenPerson, dx: number, dy: number, sensitivity: number): void;
  };
}
