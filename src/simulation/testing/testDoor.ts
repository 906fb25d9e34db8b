import type { MapObject } from '#content/documents/mapDocument.ts';

/** A door of 1 × 2 m that stands on level ground at (0, 0) and is passed along Z. */
export const testDoor = (changes: Partial<MapObject> = {}): MapObject => ({
  id: 'door',
  type: 'door',
  position: [0, 1, 0],
  size: [1, 2, 0.1],
  yaw: 0,
  color: 0x885533,
  ...changes,
});
