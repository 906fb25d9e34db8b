// The composition root of the dedicated server.
import { Guard } from '#core/guard.ts';
import { locatedReason } from '#core/packageLocation.ts';
import { createWorld } from '#game/createWorld.ts';
import { loadContent } from '#game/loadContent.node.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import { worldIssues } from '#game/packages/packageIssues.ts';
import { advertiseServer } from '#session/servers/advertiseServer.node.ts';
import { ignoreHangup } from '#session/servers/ignoreHangup.node.ts';
import { isPlaceholderMaster } from '#session/servers/serverList.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import { writeFromChild } from './consoleWriter.ts';
import { openServer } from './gameServer.ts';
import { keepCollectionsOutOfTicks } from './garbageCollection.ts';
import { serverInfo } from './handshake.ts';
import { joinAddresses } from './joinAddresses.ts';
import { logLine } from './log.ts';
import { listPublicly } from './publicListing.ts';
import { normalizeServerConfig, SERVER_DEFAULTS } from './serverConfig.ts';
import { readServerSettings } from './settingsFile.ts';
import { tick } from './tick.ts';
import { startTicker } from './ticker.ts';

const log = (line: string): void => console.log(logLine(line));
const warn = (line: string): void => console.warn(logLine(`Warning: ${line}`));

/** Serves until SIGINT or SIGTERM, and returns the exit code. `root` is a built application folder. */
export async function main(root: string, configPath: string): Promise<number> {
  ignoreHangup();
  const finishLog = process.platform === 'win32' && process.stdout.isTTY ? writeFromChild() : undefined;
  try {
    await serve(root, configPath);
    return 0;
  } catch (failure) {
    console.error(`The server could not start: ${locatedReason(failure)}`);
    return 1;
  } finally {
    await finishLog?.();
  }
}

async function serve(root: string, configPath: string): Promise<void> {
  keepCollectionsOutOfTicks();
  const settings = await readServerSettings(configPath);
  const guard = new Guard((problem) => console.error(logLine(`Problem: ${problem}`)));
  // Package code can reject promises that no hook returns, and throw in its own timers.
  process.on('unhandledRejection', (failure) => guard.report('A promise', failure));
  process.on('uncaughtException', (failure) => guard.report('A callback', failure));
  await loadContent(root, { onProgress: () => {}, onIssue: warn });
  const { config, warnings } = normalizeServerConfig(settings, { maps: MAPS, modes: MODES });
  const isListed = config.public && !isPlaceholderMaster(config.masterServer);
  if (config.public && !isListed)
    warnings.push('"public" has no effect without a "masterServer": there is no official list yet');
  for (const warning of warnings) warn(warning);
  const world = await createWorld(config.map, { guard });
  for (const issue of worldIssues(world.packages)) warn(issue);

  const server = await openServer(world, config, log);
  const { state, port } = server;
  const stopTicker = startTicker(config.tickRate, () => tick(state));
  // An empty one also listens on every network.
  const host = config.host || SERVER_DEFAULTS.host;
  const advertisement = advertiseServer({
    port,
    host,
    info: () => serverInfo(state),
    onWarning: warn,
  });
  const stopped = new Promise((resolve) => process.once('SIGINT', resolve).once('SIGTERM', resolve));
  const addresses = joinAddresses(host, port).join(' or ');
  log(`${config.name} listening on port ${port}. Players join by the address ${addresses}`);
  const { masterServer } = config;
  const leaveList = isListed && listPublicly({ masterServer, host: server.host, port, log });
  await stopped;
  stopTicker();
  advertisement.close();
  await server.close();
  if (leaveList) await leaveList();
  guard.run('The end of the world', () => world.dispose(), undefined);
}
