// The window's own screens, and the adapters of those that open and close by themselves.
import { HUD_DOCUMENT_STATUS, shownMenu } from '#content/definitions/ui/hudStatus.ts';
import { recordKeys } from '#core/plainData.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { RemoteMode } from '../../network/remoteMode.ts';
import type { ScreenSettings } from '../../screens/manager/screenDefinition.ts';
import type { ScreenManager } from '../../screens/manager/screenManager.ts';
import type { GameWindow } from '../gameWindow.ts';
import { spawnMenuOf } from './spawnMenuOf.ts';

export const SCREENS = {
  system: 'engine.system',
  console: 'engine.console',
  communication: 'engine.communication',
  inventory: 'engine.inventory',
  spawnMenu: 'engine.spawn-menu',
  death: 'engine.death',
  /** A mode's shop or spawn choice that is driven by its status. */
  legacy: 'engine.package-legacy',
  authoredHud: 'engine.authored-hud',
} as const;

const SETTINGS: Readonly<Record<keyof typeof SCREENS, ScreenSettings>> = {
  system: { preset: 'system', label: 'Pause menu' },
  console: { preset: 'conversation', label: 'Developer console', lifetime: 'persistent' },
  communication: { label: 'Help / players / radio', lifetime: 'session' },
  inventory: { label: 'Inventory', lifetime: 'actor' },
  spawnMenu: { label: 'Spawn menu' },
  death: { preset: 'picker', label: 'Death', lifetime: 'actor' },
  legacy: { label: 'Mode screen' },
  authoredHud: { label: 'HUD screen' },
};

export function defineEngineScreens(screens: ScreenManager): void {
  for (const name of recordKeys(SCREENS)) screens.define(SCREENS[name], SETTINGS[name]);
}

export function adoptEngineScreens(game: GameWindow): void {
  const { screens, inventory, developerConsole, world, hud } = game;
  screens.adopt(SCREENS.console, {
    isOpen: () => developerConsole.open,
    close: () => developerConsole.hide(),
  });
  screens.adopt(SCREENS.inventory, {
    isOpen: () => inventory.open,
    close: () => inventory.hide(),
  });
  screens.adopt(SCREENS.spawnMenu, {
    isOpen: () => spawnMenuOf(game)?.open ?? false,
    close: () => spawnMenuOf(game)?.hide(),
  });
  screens.adopt(SCREENS.communication, {
    isOpen: () => game.communication.open,
    close: () => game.communication.close(),
  });
  screens.adopt(SCREENS.legacy, {
    owner: 'package',
    isOpen: () =>
      !isContinuePending(game) && (hud.panel.wantsCursor || game.lastStatus.shop || isChoiceRequired(game)),
    onBack: () => hud.onAction('pause'),
    dismissible: () => !isChoiceRequired(game),
    close: () => dismissModeUi(game),
  });
  screens.adopt(SCREENS.authoredHud, {
    owner: 'package',
    shown: () => menuOwner(game.lastStatus[HUD_DOCUMENT_STATUS]),
    isOpen() {
      const huds = game.lastStatus[HUD_DOCUMENT_STATUS];
      return Array.isArray(huds) && huds.some((hud) => hud?.cursor) && !isContinuePending(game);
    },
    close: () => void (world.viewer && world.command('hud.dismiss')),
  });
}

/** The package whose choice menu shows. Back leads from one package's menu to the next one's. */
export const menuOwner = (huds: unknown): unknown => Array.isArray(huds) && shownMenu(huds)?.id;

/** Whether the viewer has died and not continued yet. */
export const isContinuePending = ({ hud }: GameWindow): boolean => hud.source.death()?.continued === false;

/** Tells the mode that the viewer has closed its screen. */
export function dismissModeUi({ world: { mode, viewer, guard } }: GameWindow): void {
  if (!viewer || !(mode instanceof GameMode || mode instanceof RemoteMode)) return;
  guard.run('The mode hook onDismissUI', () => mode.onDismissUI(viewer), undefined);
}

interface ModeState extends Pick<GameWindow, 'lastStatus'> {
  readonly world: Pick<GameWindow['world'], 'mode' | 'player'>;
}

/** Whether the mode waits for the player to choose a class or a spawn point. */
export function isChoiceRequired({ lastStatus, world: { mode, player } }: ModeState): boolean {
  if (lastStatus.choosing) return true;
  if (player?.alive || lastStatus.respawnIn == null) return false;
  if (!(mode instanceof GameMode)) return mode instanceof RemoteMode && mode.manualDeployment;
  return mode.manualDeployment ?? (mode.constructor as typeof GameMode).manualDeployment ?? false;
}
