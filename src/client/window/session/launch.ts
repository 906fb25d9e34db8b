// Starts what the player set up in the main menu. Another map needs another load of the window, and so do packages that
// were left out for a server.
import { packagePlan } from '#content/packages/packagePlan.ts';
import { locatedReason } from '#core/packageLocation.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import { type LaunchRecord, readLaunchRecord } from '../../menu/launcherRecord.ts';
import { nextPaint } from '../../ui/nextPaint.ts';
import { warmUpShaders } from '../frame/warmUpShaders.ts';
import type { GameWindow } from '../gameWindow.ts';
import { backToMenu, start } from './rounds.ts';

/** Waits for `ready`: the window stays responsive meanwhile, unlike during a first frame that compiles every shader. */
export async function launchSession(
  game: GameWindow,
  launch: LaunchRecord,
  ready = game.warmUp,
): Promise<void> {
  const { map, mode, settings, playerPreferences, playerModel } = launch;
  const Mode = MODES[mode];
  if (!MAPS[map] || !Mode) throw new Error('Unknown mode or map');
  // What sounded when the last session was paused would go on until the new one starts.
  game.sound.reset();
  // Still inside the click, which a reload or the wait below would outlast.
  void game.sound.unlock();
  const { systems } = packagePlan(game.world.packages, Mode, launch.systems);
  if (map !== game.world.map.def.id || game.serverPackages) {
    location.search = String(
      new URLSearchParams({ map, mode, launch: JSON.stringify({ ...launch, systems }) }),
    );
    return;
  }
  const { session } = game.screens;
  await ready;
  // The menu says "Starting…" meanwhile.
  await nextPaint();
  if (session !== game.screens.session) return;
  start(game, { mode, settings, systems, playerPreferences, playerModel });
  // For the new round's own characters and objects.
  warmUpShaders(game);
}

/**
 * Continues a launch that the address carried over a reload, and removes it from the address. The loading card stays
 * until the round starts.
 */
export async function resumeCarriedLaunch(game: GameWindow): Promise<void> {
  const address = new URL(location.href);
  const carried = address.searchParams.get('launch');
  if (carried === null) return;
  address.searchParams.delete('launch');
  history.replaceState(null, '', address);
  try {
    const launch = readLaunchRecord(JSON.parse(carried));
    if (launch.map !== game.world.map.def.id) throw new Error('Session map does not match the loaded map');
    // Drivers that compile in the background have this extension. Software rendering hasn't: there, the warm-up takes
    // longer than a first frame that compiles what it shows.
    const isWorthWaiting = game.stage.renderer.extensions.has('KHR_parallel_shader_compile');
    await launchSession(game, launch, isWorthWaiting ? game.warmUp : Promise.resolve());
  } catch (failure) {
    backToMenu(game);
    game.mainMenu.error(`Could not start the saved session: ${locatedReason(failure)}`);
  }
}
