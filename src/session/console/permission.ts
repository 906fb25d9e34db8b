/** Permission levels in ascending order. "developer" applies only on the machine that simulates the world. */
export const PERMISSIONS = ['player', 'admin', 'developer'] as const;
export type Permission = (typeof PERMISSIONS)[number];

/** An unknown value maps to the lowest level. */
export const levelOf = (permission: unknown): number =>
  Math.max(0, PERMISSIONS.indexOf(permission as Permission));
