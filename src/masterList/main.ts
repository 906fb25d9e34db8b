// The composition root of the master list, the program that knows the public servers.
import { reasonOf } from '#core/reasonOf.ts';
import { ignoreHangup } from '#session/servers/ignoreHangup.node.ts';
import { hostAndPort } from '#session/servers/masterProtocol.ts';
import { readSettingsFile } from '#session/servers/settingsFile.node.ts';
import { openMasterList } from './masterList.ts';
import { readListSettings } from './settings.ts';

/** Serves until SIGINT or SIGTERM, and returns the exit code. */
export async function main(configPath?: string): Promise<number> {
  ignoreHangup();
  try {
    const { settings, warnings } = readListSettings(configPath && (await readSettingsFile(configPath)));
    for (const warning of warnings) console.warn(`Warning: ${warning}`);
    const list = await openMasterList(settings);
    console.log(`The list of public servers is at http://${hostAndPort(settings.host, list.port)}/servers`);
    await new Promise((resolve) => process.once('SIGINT', resolve).once('SIGTERM', resolve));
    list.close();
    return 0;
  } catch (failure) {
    console.error(`The server list could not start: ${reasonOf(failure)}`);
    return 1;
  }
}
