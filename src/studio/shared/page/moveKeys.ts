import { keyName } from '#client/bindings/keyNames.ts';

/** The keys that walk, such as "W A S D", as the user's keyboard prints them. */
export const moveKeys = (): string => ['KeyW', 'KeyA', 'KeyS', 'KeyD'].map(keyName).join(' ');
