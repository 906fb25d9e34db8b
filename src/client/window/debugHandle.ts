import { chatForWorld, type WorldChat } from '#game/world/chat/chatForWorld.ts';
import type { RoundOptions } from '#game/world/rounds/runningMode.ts';
import type { FrameScheduler } from './frame/frameLoop.ts';
import { syncView } from './frame/syncView.ts';
import type { GameWindow } from './gameWindow.ts';
import { backToMenu, leaveServer, start } from './session/rounds.ts';
import { type JoinRequest, joinServer } from './session/servers.ts';

/** The page's global `__qv`, for developer tools and scripts. */
export interface DebuggingHandle
  extends Pick<
    GameWindow,
    | 'world'
    | 'input'
    | 'stage'
    | 'developerConsole'
    | 'screens'
    | 'chat'
    | 'voice'
    | 'inventory'
    | 'touch'
    | 'mainMenu'
  > {
  readonly game: GameWindow;
  readonly audio: GameWindow['sound'];
  readonly communication: GameWindow['communication'] & { readonly messages: GameWindow['chat']['history'] };
  readonly scheduler: FrameScheduler;
  readonly chatService: WorldChat;
  start(options: RoundOptions, session?: boolean): void;
  backToMenu(): void;
  joinServer(request: JoinRequest): Promise<unknown>;
  leaveServer(options?: { readonly reason?: string; readonly quiet?: boolean }): void;
  /** Runs `count` world updates of `dt` seconds each, then syncs the view. */
  step(dt?: number, count?: number): void;
}

export function publishDebugHandle(game: GameWindow, scheduler: FrameScheduler): void {
  const { world, input, stage, developerConsole, screens, chat, inventory, touch, mainMenu } = game;
  const __qv: DebuggingHandle = {
    world,
    input,
    stage,
    developerConsole,
    screens,
    chat,
    inventory,
    touch,
    mainMenu,
    game,
    scheduler,
    audio: game.sound,
    voice: game.voice,
    communication: Object.defineProperty(game.communication, 'messages', {
      get: () => chat.history,
    }) as DebuggingHandle['communication'],
    chatService: chatForWorld(world),
    start: (options, session) => start(game, options, session),
    backToMenu: () => backToMenu(game),
    joinServer: (request) => joinServer(game, request),
    leaveServer: (options) => leaveServer(game, options),
    step(dt = 1 / 60, count = 1) {
      for (let n = 0; n < count; n++) world.update(dt);
      syncView(game);
    },
  };
  Object.assign(globalThis, { __qv });
}
