/** Who may run a command, the lowest right first. Developers sit at the machine that simulates the world. */
export const PERMISSIONS = ['player', 'admin', 'developer'] as const;
export type Permission = (typeof PERMISSIONS)[number];

/** What is no permission gives the lowest one. */
export const levelOf = (permission: unknown): number =>
  Math.max(0, PERMISSIONS.indexOf(permission as Permission));
