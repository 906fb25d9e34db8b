import type { MapObject } from '#content/documents/mapDocument.ts';

/** A 1 × 2 m door on flat ground at (0, 0), passed along Z. */
export const testDoor = (changes: Partial<MapObject> = {}): MapObject => ({
  id: 'door',
  type: 'door',
  position: [0, 1, 0],
  size: [1, 2, 0.1],
  yaw: 0,
  color: 0x885533,
  ...changes,
});
