import { isIP } from 'node:net';
import { urlToHttpOptions } from 'node:url';
import { ownValue, textOf } from '#core/plainData.ts';
import { fetchFields } from '#session/servers/fetchFields.node.ts';
import { REGISTER_INTERVAL_MS, type Registration } from '#session/servers/masterProtocol.ts';
import { isLoopbackHost } from '#session/servers/network.node.ts';
import { trimmedText } from '#session/servers/serverSummary.ts';
import { withSystemCertificates } from '#session/servers/systemCertificates.node.ts';

const TIMEOUT_MS = 10_000;
/** A server that stops waits no longer for the list. */
const LAST_TIMEOUT_MS = 2000;

interface PublicServer {
  readonly masterServer: string;
  /** The IP address on which it listens. */
  readonly host: string;
  readonly port: number;
  readonly log: (line: string) => void;
}

/**
 * Keeps the server on the master list, and logs what comes of it. Call the returned function once the port is closed: the
 * list removes no server that still answers.
 */
export function listPublicly({ masterServer, host, port, log }: PublicServer): () => Promise<void> {
  const url = new URL(`/servers/${port}`, masterServer);
  const isWildcard = host === '0.0.0.0' || host === '::';
  // From there, the system reaches no other computer. The list will say that nobody can join.
  const isLocalOnly = isLoopbackHost(host) && !isLoopbackHost(url.hostname);
  const options = {
    ...urlToHttpOptions(url),
    ...(!isWildcard && !isLocalOnly && { localAddress: host }),
  };
  // The list looks for the server at the address from which it is asked. Many players have no IPv6.
  const families = host === '::' ? [4, 6] : [isIP(host)];
  let last = '';
  function report(outcome: string, details = ''): void {
    if (outcome !== last) log(outcome + details);
    last = outcome;
  }

  const reasons: Readonly<Record<Registration['result'], string>> = {
    listed: '',
    unreachable: `: port ${port} can't be reached from outside. See "Ports, firewalls and routers" in docs/MULTIPLAYER.md`,
    refused: ': the list refuses this address',
    crowded: ': too many servers register from this address',
  };
  async function register(): Promise<void> {
    let outcome: [outcome: string, details?: string] | undefined;
    for (const family of families) {
      try {
        const put = () => fetchFields({ ...options, family, method: 'PUT' }, TIMEOUT_MS);
        const { result, address } = await withSystemCertificates(put);
        const reason = ownValue(reasons, textOf(result));
        if (reason === undefined) throw new Error('another program does');
        outcome = [
          `${reason ? 'Not listed' : 'Listed'} on the internet as ${trimmedText(address, 64)}${reason}`,
        ];
        if (result !== 'unreachable') break;
      } catch (failure) {
        const { message, code } = failure as NodeJS.ErrnoException;
        outcome ??= [`The master list ${url.origin} doesn't answer`, ` (${message || code})`];
      }
    }
    if (outcome) report(...outcome);
  }

  void register();
  const timer = setInterval(() => void register(), REGISTER_INTERVAL_MS);
  return async () => {
    clearInterval(timer);
    const requests = families.map((family) =>
      fetchFields({ ...options, family, method: 'DELETE' }, LAST_TIMEOUT_MS),
    );
    await Promise.allSettled(requests);
  };
}
