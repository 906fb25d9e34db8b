import type { PerspectiveCamera } from '#scene/three.ts';
import { firstPersonGunPose } from '#simulation/combat/weapons/gunPose.ts';
import { aimFieldOfView } from '#simulation/combat/weapons/gunView.ts';
import { posedProfile } from '../editing/sight.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';

/** Degrees. */
export const HIP_FOV = 72;

/**
 * Places the camera for the workshop's view. In a held view it takes the inverse of the gun's first-person pose, so the
 * gun, which stays in gun space, looks exactly as the player sees it.
 */
export function placePreviewCamera(
  camera: PerspectiveCamera,
  { view, orbit, current }: WeaponWorkshop,
): void {
  let fov = HIP_FOV;
  if (view === 'orbit') orbit.place(camera);
  else {
    const aimT = view === 'ads' ? 1 : 0;
    const def = {
      ...current.definition,
      kind: 'gun',
      weapon: posedProfile(current.definition.weapon),
    } as const;
    const pose = firstPersonGunPose({ item: { def }, aimT, fireAnim: 0, reloadT: 0, moving: false });
    camera.quaternion.copy(pose.quaternion).invert();
    camera.position.copy(pose.position).negate().applyQuaternion(camera.quaternion).divideScalar(pose.scale);
    fov = aimFieldOfView(def, aimT, HIP_FOV) || HIP_FOV;
  }
  if (camera.fov === fov) return;
  camera.fov = fov;
  camera.updateProjectionMatrix();
}
