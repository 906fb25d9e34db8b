import type { GameMode } from '#game/modes/gameMode.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { World } from '#game/world/world.ts';
import type { RemoteSession } from '../network/remoteSession.ts';
import type { ClientPreferences } from '../settings/clientPreferences.ts';

/** The world that a HUD presents. */
export type HudWorld = World & {
  readonly preferences: ClientPreferences;
  readonly packages: PackageManager;
  readonly remote: RemoteSession | undefined;
};

/** A mode's class. The stand-in for a server's mode names it in `definition`. */
export const classOfMode = (mode: object | undefined): Partial<typeof GameMode> =>
  mode ? ((mode as { definition?: object }).definition ?? mode.constructor) : {};
