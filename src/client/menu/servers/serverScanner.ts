// Polls the desktop shell for servers on the LAN and on the master list.
import { reasonOf } from '#core/reasonOf.ts';
import { MASTER_SERVER_URL } from '#session/servers/masterServerUrl.ts';
import {
  isPlaceholderMaster,
  MASTER_OVERRIDE_KEY,
  mergeServerLists,
  type ServerListing,
} from '#session/servers/serverList.ts';
import { Store } from '../../ui/store.ts';
import type { ScanResult, ServerBridge } from '../desktop/desktopBridge.ts';
import { countText } from './serverRows.ts';

const SCAN_INTERVAL_MS = 5000;
const INTERNET_INTERVAL_MS = 15_000;

const NOTHING: ScanResult = { servers: [], warnings: [] };

function configuredMaster(): string {
  try {
    const requested = new URLSearchParams(location.search).get('master');
    return requested || localStorage.getItem(MASTER_OVERRIDE_KEY) || MASTER_SERVER_URL;
  } catch {
    return MASTER_SERVER_URL;
  }
}

export class ServerScanner extends Store {
  readonly bridge: ServerBridge;
  readonly masterUrl: string;
  /** Both lists, merged. */
  real: readonly ServerListing[] = [];
  /** Set after the first finished scan. */
  scanned = false;
  scanning = false;
  disposed = false;
  status: string;
  #internet = NOTHING;
  /** When the internet list was last fetched, successfully or not. */
  #internetAt = 0;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(bridge: ServerBridge = {}, masterUrl = configuredMaster()) {
    super();
    this.bridge = bridge;
    this.masterUrl = masterUrl;
    this.status = this.canDiscover
      ? 'Looking for servers…'
      : 'LAN discovery is available in the desktop app. Use Connect by address.';
  }

  get canDiscover(): boolean {
    return this.bridge.discoverServers !== undefined;
  }

  /** Whether an empty list means that there are no servers. */
  get isSettled(): boolean {
    return this.scanned || !this.canDiscover;
  }

  /** Scans now, and then periodically until `dispose`, except while nobody can see the window. */
  start(): void {
    if (!this.canDiscover) return;
    void this.scan(true);
    this.#timer = setInterval(() => {
      if (!document.hidden) void this.scan();
    }, SCAN_INTERVAL_MS);
  }

  /** @param force fetches the internet list even if it is recent */
  async scan(force = false): Promise<void> {
    if (this.disposed || this.scanning || !this.canDiscover) return;
    this.scanning = true;
    this.notify();
    const { bridge, masterUrl } = this;
    const isInternetDue = force || Date.now() - this.#internetAt > INTERNET_INTERVAL_MS;
    const wantsInternet = isInternetDue && !isPlaceholderMaster(masterUrl);
    const lanScan = bridge
      .discoverServers?.()
      .catch(asWarning((reason) => `Could not refresh LAN servers: ${reason}`));
    const internetScan = wantsInternet
      ? bridge
          .internetServers?.(masterUrl)
          .catch(asWarning((reason) => `Internet server list unavailable (${reason}).`))
      : undefined;
    const lan = (await lanScan) ?? NOTHING;
    if (internetScan && !this.disposed) {
      // Hundreds of internet servers take a while, and slow ones longer.
      this.real = mergeServerLists(lan.servers, this.#internet.servers);
      this.notify();
    }
    const internet = await internetScan;
    this.scanning = false;
    if (this.disposed) return;
    if (internet) {
      this.#internet = internet;
      this.#internetAt = Date.now();
    }
    this.real = mergeServerLists(lan.servers, this.#internet.servers);
    this.scanned = true;
    this.status = [summary(this.real, masterUrl), ...lan.warnings, ...this.#internet.warnings].join(' ');
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    clearInterval(this.#timer);
  }
}

const asWarning =
  (describe: (reason: string) => string) =>
  (failure: unknown): ScanResult => ({ servers: [], warnings: [describe(reasonOf(failure))] });

function summary(rows: readonly ServerListing[], masterUrl: string): string {
  const lanCount = rows.filter(({ source }) => source !== 'internet').length;
  const internet = isPlaceholderMaster(masterUrl)
    ? 'Internet list not configured yet.'
    : `${countText(rows.length - lanCount, 'internet server')}.`;
  const hint = rows.length === 0 ? ' Start Server.cmd, then refresh.' : '';
  return `${countText(lanCount, 'LAN server')}, ${internet}${hint}`;
}
