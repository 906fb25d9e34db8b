import { trusted } from './content.ts';
import type { PermissionRule } from './platform/platform.ts';

/** What the program's own pages may do beyond drawing: the game has the microphone for its voice chat. */
export const permissionRule =
  (studio: boolean): PermissionRule =>
  ({ page, permission, media = [] }) => {
    if (!trusted(page)) return false;
    if (permission === 'media') return !studio && media.length === 1 && media[0] === 'audio';
    return permission === 'pointerLock' || permission === 'keyboardLock' || permission === 'fullscreen';
  };
