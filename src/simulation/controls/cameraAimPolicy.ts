import type { ControlledWorld } from '../playerInput/inputProfiles.ts';
import type { AimPolicy } from './cameraController.ts';

/** A camera's aim policy; undefined for an unknown camera. */
export function cameraAimPolicy({ packages }: ControlledWorld, id: string): AimPolicy | undefined {
  if (!packages) return id === 'third' ? 'screen' : 'forward';
  try {
    return packages.controls.get('cameras', id).aim;
  } catch {
    return undefined;
  }
}
