// Connects the developer console to the world's command registry.
import { h } from 'preact';
import { APP_VERSION } from '#core/buildVersion.ts';
import { consoleContext } from '#session/console/consoleContext.ts';
import type { ConsoleHost } from '#session/console/consoleHost.ts';
import type { ConsoleResult } from '#session/console/consoleRegistry.ts';
import { ConsoleView } from '../../screens/console/consoleView.tsx';
import { DeveloperConsole } from '../../screens/console/developerConsole.ts';
import { mountView } from '../../ui/store.ts';
import type { GameWindow } from '../gameWindow.ts';
import { addViewHost } from '../pageElement.ts';
import { syncUi } from '../routing/inputMode.ts';
import { CONSOLE_PAUSE, restart } from '../session/rounds.ts';
import { toggleNoclip } from './noclip.ts';

/** These describe this window, also on a server. */
const CLIENT_COMMANDS = ['fps', 'perf', 'netstats'];

export function createDeveloperConsole(game: GameWindow): DeveloperConsole {
  const { world } = game;
  const host = hostCommands(game);
  const localConsoleContext = () => consoleContext(world, { version: APP_VERSION, host });

  function execute(line: string): ConsoleResult | Promise<ConsoleResult> {
    if (line === 'clear') {
      panel.clear();
      return { ok: true, lines: [] };
    }
    if (line === 'history') return { ok: true, lines: panel.history };
    if (world.remote && !CLIENT_COMMANDS.includes(line)) return world.remote.consoleRequest({ line });
    return world.packages.console.execute(line, localConsoleContext(), { mode: world.mode });
  }

  const panel: DeveloperConsole = new DeveloperConsole({
    execute,
    commands: () =>
      world.remote?.consoleRequest({ action: 'list' }).then(({ commands = [] }) => commands) ??
      world.packages.console.list(localConsoleContext()),
    onChange() {
      game.input.reset();
      // `syncUi` syncs the screens only during play, but the console also opens over menus.
      game.screens.sync();
      syncUi(game);
    },
  });
  window.addEventListener('error', ({ message }) => panel.write(message || 'Application error', true));
  window.addEventListener('unhandledrejection', ({ reason }) =>
    panel.write(reason?.message || 'Unhandled application error', true),
  );
  mountView(panel, addViewHost(), () => h(ConsoleView, { panel }));
  return panel;
}

function hostCommands(game: GameWindow): Partial<ConsoleHost> {
  const { world, screens, performanceOverlay, npcInspector } = game;
  return {
    restart() {
      restart(game);
      return 'Session restarted';
    },
    pause() {
      if (screens.pauseOwners().includes(CONSOLE_PAUSE)) screens.releasePause(CONSOLE_PAUSE);
      else if (world.state === 'play' || world.state === 'paused') screens.requestPause(CONSOLE_PAUSE);
      return world.state;
    },
    timescale(scale) {
      game.consoleTimeScale = scale;
      return `Simulation speed ${scale}`;
    },
    noclip: () => toggleNoclip(world),
    auth: () => 'Local play already has developer permission',
    logout: () => 'Local developer permission is owned by this session',
    ai: () => `NPC inspector ${npcInspector.toggle() ? 'on' : 'off'}`,
    fps: () => `Performance overlay ${performanceOverlay.toggle() ? 'on' : 'off'}`,
    perf: () => performanceOverlay.stats.snapshot(),
    netstats() {
      if (!world.remote) return { connection: 'local' };
      const { rtt, rates, prediction } = world.remote;
      return JSON.stringify({ rtt: Math.round(rtt), rates, prediction: prediction.active });
    },
  };
}
