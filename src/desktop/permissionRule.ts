import { trusted } from './content.ts';
import type { PermissionRule } from './platform/platform.ts';

/** Browser permissions of trusted pages. Only the game gets the microphone, for voice chat. */
export const permissionRule =
  (studio: boolean): PermissionRule =>
  ({ page, permission, media = [] }) => {
    if (!trusted(page)) return false;
    if (permission === 'media') return !studio && media.length === 1 && media[0] === 'audio';
    return permission === 'pointerLock' || permission === 'keyboardLock' || permission === 'fullscreen';
  };
