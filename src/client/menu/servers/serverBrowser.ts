import { reasonOf } from '#core/reasonOf.ts';
import { readSaved, STORAGE_PREFIX, save } from '../../settings/storage.ts';
import type { ServerBridge } from '../desktop/desktopBridge.ts';
import { SAMPLE_SERVERS } from './sampleServers.ts';
import {
  FILTERS,
  type Filter,
  isFull,
  type ModeLabel,
  type ServerRow,
  type Sort,
  type SortKey,
} from './serverRows.ts';
import { ServerScanner } from './serverScanner.ts';

const SAMPLES_KEY = `${STORAGE_PREFIX}serverBrowser.samples.v1`;

interface ServerBrowserOptions {
  readonly bridge: ServerBridge | undefined;
  readonly masterUrl?: string;
  readonly modeLabel: ModeLabel;
  onJoin(row: ServerRow): void;
  onConnectByAddress(): void;
}

export interface BrowserProps {
  readonly browser: ServerBrowser;
}

/** The server browser's state: the scanned rows, and which of them are shown. It needs no page. */
export class ServerBrowser extends ServerScanner {
  readonly options: ServerBrowserOptions;
  filter: Filter = 'all';
  sort: Sort = { key: 'players', dir: -1 };
  /** The mode whose servers are listed; without one, the modes are. */
  openMode: string | undefined;
  samplesOn = readSaved(SAMPLES_KEY, 0) === 1;
  selected: ServerRow | undefined;

  constructor(options: ServerBrowserOptions) {
    super(options.bridge, options.masterUrl);
    this.options = options;
  }

  /** All rows. The samples stand in for an empty list. */
  servers(): readonly ServerRow[] {
    const showsSamples = this.samplesOn || (this.real.length === 0 && this.isSettled);
    return showsSamples ? [...this.real, ...SAMPLE_SERVERS] : this.real;
  }

  shown(filter = this.filter): ServerRow[] {
    return this.servers().filter(FILTERS[filter].accepts);
  }

  setFilter(filter: Filter): void {
    this.filter = filter;
    this.notify();
  }

  /** Sorts by a column, or reverses the order if it is the sorted one. */
  sortBy(key: SortKey): void {
    const isAscending = key === this.sort.key ? this.sort.dir < 0 : key !== 'players';
    this.sort = { key, dir: isAscending ? 1 : -1 };
    this.notify();
  }

  showSamples(isOn: boolean): void {
    this.samplesOn = isOn;
    save(SAMPLES_KEY, Number(isOn));
    this.notify();
  }

  open(mode: string | undefined): void {
    this.openMode = mode;
    this.select(undefined);
  }

  back(): void {
    this.open(undefined);
  }

  select(row: ServerRow | undefined): void {
    this.selected = row;
    this.notify();
  }

  join(row: ServerRow): void {
    if (!row.sample && !isFull(row)) this.options.onJoin(row);
  }

  async openWindow(): Promise<void> {
    try {
      await this.bridge.newWindow?.();
    } catch (failure) {
      this.status = reasonOf(failure);
      this.notify();
    }
  }

  protected override notify(): void {
    // The selection follows the data.
    this.selected &&= this.servers().find(({ address }) => address === this.selected?.address);
    super.notify();
  }
}
