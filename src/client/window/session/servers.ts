// Joins a dedicated server. A server on another map needs another load of the window.
import { joinPlayerPreferences, preferenceCommands } from '#content/definitions/session/playerFields.ts';
import { canMatch } from '#content/packages/packageDifferences.ts';
import { servedPackages } from '#content/packages/packageSource.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import type { Welcome } from '#session/protocol/messages.ts';
import { serverUrl } from '#session/protocol/serverUrl.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import { checkedText, checkedWelcome } from '../../network/checkMessages.ts';
import { Connection, ContentRefusal } from '../../network/connection.ts';
import { RemoteSession, type SessionHooks } from '../../network/remoteSession.ts';
import { savedPlayerPreferences } from '../../settings/playerPreferences.ts';
import type { GameWindow } from '../gameWindow.ts';
import { pageElement } from '../pageElement.ts';
import { syncUi } from '../routing/inputMode.ts';
import { reloadForJoin, takeJoinRecord } from './joinRecord.ts';
import { savedReconnectToken, saveReconnectToken } from './reconnectTokens.ts';
import { showServerRoundEnd } from './roundEnd.ts';
import { backToMenu, leaveServer, play, resetRoundViews } from './rounds.ts';

const WELCOME_BANNER_MS = 5000;
const NOTICE_BANNER_MS = 3000;
const CANCELLED = 'Join cancelled: another session started while connecting';

export interface JoinRequest {
  readonly address: string;
  readonly name?: string;
  readonly password?: string;
  /** The server's mode, if it is known: the player's saved choices for it go out with the hello. */
  readonly mode?: string | undefined;
}

/** Resolves with the welcome once the window shows the server's round, or with undefined if the window reloads. */
export async function joinServer(
  game: GameWindow,
  request: JoinRequest,
  { mayReload = true } = {},
): Promise<Welcome | undefined> {
  const { world, screens, mainMenu } = game;
  const { address, name = '', password = '' } = request;
  if (world.remote) leaveServer(game, { quiet: true });
  const connection = new Connection(serverUrl(address, location.protocol === 'https:'));
  const prefs = helloPreferences(game, request.mode);
  const { session } = screens;
  const isFromMenu = world.state === 'menu';
  const isOvertaken = (): boolean =>
    session !== screens.session || (isFromMenu && (world.state !== 'menu' || mainMenu.starting));
  // Compiling shaders during play would stall the connection.
  await game.warmUp;
  const hello = { name: name || 'Player', password, prefs, content: world.content };
  const reconnectToken = await savedReconnectToken(connection.url);
  let answer: Welcome;
  try {
    answer = await connection.join({ ...hello, reconnectToken });
  } catch (failure) {
    if (!mayReload || !(failure instanceof ContentRefusal)) throw failure;
    const { packages, map } = failure;
    if (failure.reconnectToken) saveReconnectToken(connection.url, failure.reconnectToken);
    // Whoever only has more than the server joins without the rest.
    if (!(await canMatch(servedPackages(document.baseURI), packages)) || isOvertaken()) throw failure;
    reloadForJoin(map, { address, name, mode: request.mode, packages: Object.keys(packages) });
    return undefined;
  }
  saveReconnectToken(connection.url, checkedText(answer.reconnectToken));
  try {
    if (isOvertaken()) {
      connection.close('Join cancelled');
      throw new Error(CANCELLED);
    }
    const welcome = checkedWelcome(answer);
    const { map, mode } = welcome.session;
    if (!MAPS[map]) throw new Error(`This game doesn't have the server's map (${map})`);
    if (!MODES[mode]) throw new Error(`This game doesn't have the server's mode (${mode})`);
    if (map === world.map.def.id) {
      await enterServer(game, connection, welcome, prefs);
      return welcome;
    }
    if (!mayReload) throw new Error("The server's map could not be loaded");
    connection.close('Loading the map');
    reloadForJoin(map, { address, name, mode, packages: game.serverPackages });
    return undefined;
  } catch (failure) {
    // A cancelled join must not end the session that overtook it.
    if (world.remote?.connection === connection) leaveServer(game);
    else connection.close();
    throw failure;
  }
}

function helloPreferences({ world, mainMenu }: GameWindow, mode = ''): Record<string, unknown> {
  return joinPlayerPreferences(MODES[mode] ?? {}, world.map.def, {
    ...savedPlayerPreferences(mode),
    modelId: mainMenu.playerModel,
  });
}

/** Resolves once the round shows. The menu stays until there is something to see. */
async function enterServer(
  game: GameWindow,
  connection: Connection,
  welcome: Welcome,
  sent: Record<string, unknown>,
): Promise<void> {
  const { world, screens, input, mainMenu } = game;
  screens.transition('session-start');
  game.sound.reset();
  game.chat.clear();
  game.channelSelection.reset();
  mainMenu.sessionStarted = false;
  let onSettled = (): void => {};
  const settled = new Promise<void>((resolve) => {
    onSettled = resolve;
  });
  new RemoteSession(world, connection, welcome, { input, ...sessionHooks(game), onSettled }).begin();
  world.state = 'menu';

  const { mode } = welcome.session;
  for (const { id, command, value } of preferenceCommands(
    MODES[mode] ?? {},
    world.map.def,
    savedPlayerPreferences(mode),
  )) {
    if (value !== sent[id]) world.command(command, value);
  }
  resetRoundViews(game);
  game.voice.connect(connection.url, welcome);
  await settled;
  // If the server has ended the session, the menu says why.
  if (world.remote?.connection !== connection) throw new Error(mainMenu.message || CANCELLED);
  play(game);
  const { name, modeLabel, mapLabel, motd } = welcome.server;
  game.banner.show(
    [name, `${modeLabel} on ${mapLabel}`, motd].filter(Boolean).join(' · '),
    WELCOME_BANNER_MS,
  );
}

function sessionHooks(game: GameWindow): SessionHooks {
  const { world, screens } = game;
  return {
    // As in local play, the chat panel and the packages listen to it.
    onChat: (delivery) =>
      world.viewer && world.events.emit('chat', { participant: world.viewer, ...delivery }),
    onEnded: (message) => showServerRoundEnd(game, message),
    onRound() {
      // The server's own screens ended with their round. To dismiss them now would close those of the new round.
      game.lastStatus = {};
      screens.sync();
      screens.transition('round-start');
      // Who compares the last scores must not meet the next round without keys.
      if (game.communication.page === 'scoreboard') game.communication.close();
      game.input.reset();
      pageElement('end').hidden = true;
      resetRoundViews(game);
      syncUi(game);
    },
    onScreen: (request) =>
      world.viewer && world.events.emit('screen', { participant: world.viewer, ...request }),
    onNotice: (text) => game.banner.show(text, NOTICE_BANNER_MS),
    onSilence: (isSilent) => game.banner.showState(isSilent ? "The server isn't answering" : ''),
    onClosed({ expected, reason }) {
      if (!expected) leaveServer(game, { reason: reason || 'The connection to the server was lost' });
    },
  };
}

/** Continues a join that was carried over a reload, and removes it from the address. */
export async function resumeCarriedJoin(game: GameWindow): Promise<void> {
  const url = new URL(location.href);
  if (!url.searchParams.has('join')) return;
  url.searchParams.delete('join');
  history.replaceState(null, '', url);
  const { address, name, mode } = takeJoinRecord();
  const { mainMenu } = game;
  // The join page says "Connecting…" meanwhile.
  mainMenu.busy = true;
  mainMenu.show('join');
  let error = '';
  try {
    const request = { address: checkedText(address), name: checkedText(name), mode: checkedText(mode) };
    if (address && (await joinServer(game, request, { mayReload: false }))) return;
  } catch (failure) {
    // The player has started a game instead of waiting.
    if (game.world.state !== 'menu' || mainMenu.starting) return;
    error = reasonOf(failure);
  } finally {
    mainMenu.busy = false;
  }
  backToMenu(game);
  mainMenu.error(error);
}
