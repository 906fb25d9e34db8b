import type { BindingPreferences } from '#client/bindings/boundActions.ts';
import type { Object3D } from '#scene/three.ts';
import type { CombatWorld } from '#simulation/combat/combatWorld.ts';
import type { ControlledWorld } from '#simulation/controls/vehicleSelection.ts';
import type { ControlledCharacter, DrivenWorld } from '#simulation/playerInput/characterActions.ts';

/** The world as the client sees it, with preferences and view. */
export interface PlayerWorld extends DrivenWorld, ControlledWorld, Pick<CombatWorld, 'hitscan'> {
  /** A rendered world has a camera, which aims a vehicle's guns. */
  readonly presentation: { readonly headless: boolean; readonly stage?: { readonly camera: Object3D } };
  readonly preferences?: BindingPreferences & { readonly fov?: number };
  /** The camera view, which receives mouse look. */
  readonly view?: {
    /** The delta is in pixels, `sensitivity` in radians per pixel. */
    look(character: ControlledCharacter, dx: number, dy: number, sensitivity: number): void;
    /** Radians to the left from where the character faces to where its camera looks. */
    turnFrom?(character: ControlledCharacter): number;
  };
}
