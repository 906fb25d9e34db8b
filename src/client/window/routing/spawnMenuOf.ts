import { SpawnMenu } from '../../screens/spawnMenu/spawnMenu.ts';

interface WorldWithMode {
  readonly world: { readonly mode?: object | undefined };
}

/** The running mode's spawn menu, if it has one. */
export function spawnMenuOf({ world: { mode } }: WorldWithMode): SpawnMenu | undefined {
  return mode && 'spawnMenu' in mode && mode.spawnMenu instanceof SpawnMenu ? mode.spawnMenu : undefined;
}
