import { SpawnMenu } from '../../screens/spawnMenu/spawnMenu.ts';
import type { GameWindow } from '../gameWindow.ts';

/** The running mode's spawn menu, if it has one. */
export function spawnMenuOf({ world: { mode } }: GameWindow): SpawnMenu | undefined {
  return mode && 'spawnMenu' in mode && mode.spawnMenu instanceof SpawnMenu ? mode.spawnMenu : undefined;
}
