// The settings of whoever runs the list. As in a server's, a mistake that can be worked around is a warning.
import { isRecord } from '#core/plainData.ts';
import { quoted } from '#session/chat/message/plainText.ts';
import { serverUrl } from '#session/protocol/serverUrl.ts';
import { hostAndPort } from '#session/servers/masterProtocol.ts';
import { numberSetting, textSetting, unknownSettings } from '#session/servers/settingValues.ts';
import { ipAddress, networkOf } from './addresses.ts';

export interface ListSettings {
  readonly host: string;
  readonly port: number;
  /** Servers, as `host:port`. */
  readonly official: ReadonlySet<string>;
  /** Networks whose servers aren't listed. */
  readonly refused: ReadonlySet<string>;
}

/** For a proxy on this machine alone: the game asks no list without encryption. */
const DEFAULTS = { host: '127.0.0.1', port: 27600, official: [], refused: [] };

export function readListSettings(input: unknown = {}): { settings: ListSettings; warnings: string[] } {
  if (!isRecord(input)) throw new Error('The settings must be a JSON object');
  const warnings = unknownSettings(input, DEFAULTS);
  const addresses = (key: string, read: (text: string) => string | undefined): Set<string> => {
    const given = input[key] ?? [];
    if (!Array.isArray(given)) warnings.push(`"${key}" must be a list of addresses`);
    const found = new Set<string>();
    for (const text of Array.isArray(given) ? given : []) {
      const address = read(String(text));
      if (address === undefined) warnings.push(`"${key}" has ${quoted(text)}, which is no IP address`);
      else found.add(address);
    }
    return found;
  };
  const settings = {
    host: textSetting('host', input.host, 255, warnings) || DEFAULTS.host,
    port: numberSetting('port', input.port, [1, 65535], warnings) ?? DEFAULTS.port,
    official: addresses('official', serverAddress),
    refused: addresses('refused', (text) => {
      const address = ipAddress(text);
      return address && networkOf(address);
    }),
  };
  return { settings, warnings };
}

/** Accepts what players can join by. */
function serverAddress(text: string): string | undefined {
  try {
    const { hostname, port } = new URL(serverUrl(text));
    const address = ipAddress(hostname.replace(/^\[|\]$/g, ''));
    return address && hostAndPort(address, Number(port || 80));
  } catch {
    return undefined;
  }
}
