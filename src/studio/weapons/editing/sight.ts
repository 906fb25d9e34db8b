import { sightAlignedAds } from '#content/definitions/weapons/weaponBlock.ts';
import {
  DEFAULT_EYE_RELIEF,
  EYE_RELIEF_RANGE,
  sightForAds,
} from '#content/definitions/weapons/weaponDefinition.ts';
import type { WeaponProfile } from '#content/projects/weapons/weaponProject.ts';
import { DOT_HEIGHT } from '#content/stock/attachmentSlots.ts';
import { assert, isWithin } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';

export const NO_SIGHT = 'Add a sight point first';

/** A draft's profile with the defaults that the pose formulas need. */
export function posedProfile(profile: WeaponProfile): WeaponProfile {
  const { scale = 1, sight } = profile;
  return {
    ...profile,
    scale,
    sight: sight && { ...sight, eyeRelief: sight.eyeRelief ?? DEFAULT_EYE_RELIEF },
  };
}

/** The trigger hand's position relative to the eye when fully aimed: derived from the sight, if there is one. */
export function aimedPosition(profile: WeaponProfile): Vector3Tuple {
  const posed = posedProfile(profile);
  return posed.sight ? sightAlignedAds(posed, posed.sight) : posed.ads;
}

/**
 * Puts the sight where a red dot on the sight mount has its dot, or else where it leaves the aimed view unchanged. It
 * keeps its eye relief.
 */
export function placeSight(workshop: WeaponWorkshop): void {
  workshop.changeProfile((profile) => {
    const mount = profile.sockets.optic;
    const eyeRelief = profile.sight?.eyeRelief ?? DEFAULT_EYE_RELIEF;
    if (mount) {
      const [x, y, z] = mount.position;
      profile.sight = { position: [x, y + DOT_HEIGHT, z], eyeRelief };
    } else profile.sight = sightForAds(posedProfile(profile));
  });
  workshop.pointKey = 'sight';
}

export function addSight(workshop: WeaponWorkshop): void {
  placeSight(workshop);
  workshop.page.note(
    workshop.profile.sockets.optic
      ? 'Sight point placed on the sight mount. Preview aiming to check it.'
      : 'Sight point added where the current aim puts the screen centre. Click the model rear sight to move it.',
  );
}

/** The aimed view stays where it is. */
export function removeSight(workshop: WeaponWorkshop): void {
  workshop.changeProfile((profile) => {
    profile.ads = aimedPosition(profile);
    delete profile.sight;
  });
  if (workshop.pointKey === 'sight') workshop.pointKey = 'primary';
}

export function setEyeRelief(workshop: WeaponWorkshop, eyeRelief: number): void {
  if (!workshop.profile.sight) return;
  assert(isWithin(eyeRelief, ...EYE_RELIEF_RANGE), 'Sight distance must be between 0.02 and 2 meters');
  workshop.changeProfile(({ sight }) => sight && Object.assign(sight, { eyeRelief }));
}
