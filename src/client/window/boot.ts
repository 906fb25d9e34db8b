// The composition root of the game window.
import { contentOf } from '#game/contentOf.ts';
import { createWorld } from '#game/createWorld.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import { resolveModeId } from '#game/world/rounds/resolveModeId.ts';
import { NO_ROOM } from '#simulation/interaction/lootOffers.ts';
import { PlayerView } from '../camera/playerView.ts';
import { PlayerController } from '../controls/playerController.ts';
import { savedLauncherMode } from '../menu/launcherRecord.ts';
import { BrowserPresentation } from '../presentation/browserPresentation.ts';
import { contextLossNotice } from '../rendering/contextLossNotice.ts';
import { createStage } from '../rendering/createStage.ts';
import { savedPreferences } from '../settings/clientPreferences.ts';
import { createGameWindow } from './createGameWindow.ts';
import { publishDebugHandle } from './debugHandle.ts';
import { type FrameScheduler, runFrames, yieldToTasks } from './frame/frameLoop.ts';
import { afterStep, step } from './frame/step.ts';
import { warmUpShaders } from './frame/warmUpShaders.ts';
import type { ClientWorld, GameWindow } from './gameWindow.ts';
import { pageElement } from './pageElement.ts';
import { connectDevices } from './routing/deviceRouting.ts';
import { adoptEngineScreens } from './routing/engineScreens.ts';
import { onScreenRequest } from './routing/screenRequests.ts';
import { backgroundModes, startBackgroundRound } from './session/backgroundRound.ts';
import { resumeCarriedLaunch } from './session/launch.ts';
import { provocation } from './session/provocation.ts';
import { showRoundEnd } from './session/roundEnd.ts';
import { dismissRoundEnd } from './session/rounds.ts';
import { resumeCarriedJoin } from './session/servers.ts';

type ShowProgress = (text: string) => void;

/** Builds the world, sets up a round behind the main menu, and starts the frame loop. */
export async function boot(
  showProgress: ShowProgress,
  serverPackages: GameWindow['serverPackages'],
): Promise<void> {
  const address = new URLSearchParams(location.search);
  const named = address.get('mode');
  const addressMode = named === null ? undefined : resolveModeId(named, MODES);
  // Antialiasing can only be chosen when the stage is created.
  const stage = createStage(pageElement('game'), savedPreferences());
  let game: GameWindow;
  try {
    const presentation = new BrowserPresentation(stage);
    const world = await createClientWorld(address.get('map') ?? undefined, presentation, showProgress);
    performance.mark('world-created');
    const savedMode = savedLauncherMode();
    const modes = backgroundModes(world, [addressMode, savedMode]);
    const menuMode = addressMode === undefined ? (savedMode ?? modes[0]) : modes[0];
    game = createGameWindow({ stage, presentation, world, menuMode, serverPackages });
    connectWorld(game);
    startBackgroundRound(game, modes);
  } catch (failure) {
    stage.dispose();
    throw failure;
  }
  document.body.append(contextLossNotice(stage.renderer.domElement, 'press F5 twice to reload the game'));
  adoptEngineScreens(game);
  connectDevices(game);
  game.screensReady = true;

  const scheduler: FrameScheduler = {
    requestFrame: yieldToTasks(
      (frame) => requestAnimationFrame(frame),
      () => game.world.state !== 'menu',
    ),
  };
  runFrames(
    { step: (dt) => step(game, dt), after: (frameMs, workMs) => afterStep(game, frameMs, workMs) },
    (frame) => scheduler.requestFrame(frame),
  );
  warmUpShaders(game);
  publishDebugHandle(game, scheduler);
  if (address.has('launch')) showProgress('Compiling shaders...');
  else {
    if (address.get('menu') === 'start') game.mainMenu.show('start');
    game.mainMenu.open();
  }
  await resumeCarriedLaunch(game);
  await resumeCarriedJoin(game);
}

async function createClientWorld(
  mapId: string | undefined,
  presentation: BrowserPresentation,
  onProgress: ShowProgress,
): Promise<ClientWorld> {
  const created = await createWorld(mapId, { presentation, onProgress });
  if (Object.keys(MODES).length === 0) {
    throw new Error('No game modes could be initialized. Check package diagnostics.');
  }
  const packages = created.packages as PackageManager;
  const content = created.guard.run('The content fingerprint', contentOf, '');
  const preferences = savedPreferences();
  const { stage, ocean } = presentation;
  const fields = { stage, ocean, availableModes: created.modes, packages, content, preferences };
  const world = Object.assign(created, fields, { remote: undefined });
  return Object.assign(world, { view: new PlayerView(world) });
}

function connectWorld(game: GameWindow): void {
  const { world } = game;
  world.drivePlayer = (character) => {
    const controller = new PlayerController(character, world);
    game.driver = controller;
    return controller;
  };
  world.resetView = () => world.view.reset();
  world.events.on('screen', (request) => onScreenRequest(game, request));
  world.onEnd = () => showRoundEnd(game);
  world.onProvoked = (character, attacker) => {
    const announcement = provocation(world, character, attacker);
    if (announcement) game.banner.show(...announcement);
  };
  world.onNoRoom = () => game.banner.show(NO_ROOM);
  pageElement('end').addEventListener('click', ({ target }) =>
    dismissRoundEnd(game, { again: target === pageElement('againBtn') }),
  );
}
