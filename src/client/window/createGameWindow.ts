import { h } from 'preact';
import { PerformanceOverlay } from '#client/screens/debug/performanceOverlay.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import { ChannelSelection } from '#session/chat/input/channelSelection.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import { SoundSystem } from '../audio/soundSystem.ts';
import { createViewmodel } from '../camera/heldItem/heldItemView.ts';
import { Hud } from '../hud/hud.ts';
import { input } from '../input/deviceInput.ts';
import { MainMenu } from '../menu/mainMenu.tsx';
import { Banner } from '../screens/banner.ts';
import { NpcInspector } from '../screens/debug/npcInspector.ts';
import { ScreenManager } from '../screens/manager/screenManager.ts';
import { PauseMenu } from '../screens/pause/pauseMenu.ts';
import { PauseView } from '../screens/pause/pauseView.tsx';
import { mountView } from '../ui/store.ts';
import { applyPreferences } from './applyPreferences.ts';
import type { GameWindow } from './gameWindow.ts';
import { addViewHost, pageElement } from './pageElement.ts';
import { createDeathPresentation } from './routing/deathScreen.ts';
import { defineEngineScreens } from './routing/engineScreens.ts';
import { applyScreens } from './routing/inputMode.ts';
import { closeSystemMenu, openSystemMenu } from './routing/systemMenu.ts';
import { createChatPanel } from './services/chat.ts';
import { createDeveloperConsole } from './services/console.ts';
import { createInventoryScreen } from './services/inventory.ts';
import { createTouchControls } from './services/touch.ts';
import { createVoiceChat } from './services/voice.ts';
import { launchSession } from './session/launch.ts';
import { backToMenu, play } from './session/rounds.ts';
import { joinServer } from './session/servers.ts';

interface WindowParts extends Pick<GameWindow, 'stage' | 'presentation' | 'world' | 'serverPackages'> {
  /** The mode that the main menu preselects. */
  readonly menuMode: string | undefined;
}

/** Creates the window's services. Each may use those created before it at once, and all others from its callbacks. */
export function createGameWindow({ menuMode, ...parts }: WindowParts): GameWindow {
  const { stage, world } = parts;
  const state = {
    ...parts,
    input,
    chosenMode: undefined,
    screensReady: false,
    systemScreen: undefined,
    pauseOpenedAt: -Infinity,
    roundEndDismissibleAt: -Infinity,
    deathScreen: undefined,
    lastStatus: {},
    heldScreenRequests: undefined,
    driver: undefined,
    watchedActor: undefined,
    watchedAlive: false,
    radioUser: undefined,
    holdTransmission: false,
    consoleTimeScale: 1,
    warmUp: Promise.resolve(),
  };
  // The services need the state object while it is being filled; the return type checks that it ends up complete.
  const game = state as unknown as GameWindow;
  const core = Object.assign(state, {
    sound: new SoundSystem(world),
    screens: new ScreenManager(document, () => applyScreens(game)),
    banner: new Banner(pageElement('banner')),
    hands: createViewmodel(stage.camera),
    channelSelection: new ChannelSelection(),
    npcInspector: new NpcInspector(document, world),
    performanceOverlay: new PerformanceOverlay(document, {
      drawCalls: () => stage.renderer.info.render.calls,
      characters: () => world.characters.length,
      remote: () => world.remote,
    }),
  });
  defineEngineScreens(core.screens);
  return Object.assign(core, {
    hud: new Hud(world, core.screens),
    developerConsole: createDeveloperConsole(game),
    ...createVoiceChat(game),
    chat: createChatPanel(game),
    inventory: createInventoryScreen(game),
    death: createDeathPresentation(game),
    touch: createTouchControls(game),
    mainMenu: createMainMenu(game, menuMode),
    pauseMenu: createPauseMenu(game),
  });
}

const createMainMenu = (game: GameWindow, mode: string | undefined): MainMenu =>
  new MainMenu(pageElement('menu'), {
    world: game.world,
    modes: MODES,
    maps: MAPS,
    mode,
    isMapRequested: new URLSearchParams(location.search).has('map'),
    onLaunch: (launch) => launchSession(game, launch),
    onJoin: (request) => joinServer(game, request),
    onResume: () => play(game),
    onShow(page) {
      // After a lost connection, the player's maps and modes come back that the server lacked.
      if (page === 'start' && game.serverPackages && !game.world.remote) location.search = 'menu=start';
    },
    applyPreferences: (preferences) => applyPreferences(game, preferences),
  });

function createPauseMenu(game: GameWindow): PauseMenu {
  const { world } = game;
  const menu = new PauseMenu({
    world,
    hud: () => game.hud.panel.current,
    status: () => world.status(),
    remote: () => world.remote?.welcome,
    Mode: () => MODES[world.modeId ?? ''],
    renderSettings: () => game.mainMenu.renderSettings(),
    resume: () => play(game),
    pause: () => openSystemMenu(game),
    closeForEntry: () => closeSystemMenu(game, 'entry'),
    fullscreen: document.fullscreenEnabled ? () => input.fullscreen() : undefined,
    leave: () => backToMenu(game),
    editSession() {
      backToMenu(game);
      game.mainMenu.show('start');
    },
  });
  mountView(menu, addViewHost(), () => h(PauseView, { menu }));
  return menu;
}
