import type { AimPolicy } from './cameraController.ts';
import type { ControlledWorld } from './inputProfiles.ts';

/** How shots follow a camera; nothing for one that the world doesn't have. */
export function cameraAimPolicy({ packages }: ControlledWorld, id: string): AimPolicy | undefined {
  if (!packages) return id === 'third' ? 'screen' : 'forward';
  try {
    return packages.controls.get('cameras', id).aim;
  } catch {
    return undefined;
  }
}
