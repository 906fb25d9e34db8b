import type { AimPolicy } from '#simulation/controls/cameraController.ts';
import type { ControlledWorld } from '../controls/vehicleSelection.ts';

/** A camera's aim policy; undefined for an unknown camera. */
export function cameraAimPolicy({ packages }: ControlledWorld, id: string): AimPolicy | undefined {
  try {
    return packages.controls.get('cameras', id).aim;
  } catch {
    return undefined;
  }
}
