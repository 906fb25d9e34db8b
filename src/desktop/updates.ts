import { EventEmitter } from 'node:events';
import type { UpdateState, UpdateStep } from '#client/menu/desktop/desktopBridge.ts';
import type { UpdateClient, UpdateReport } from './platform/platform.ts';

type CurrentState = Omit<UpdateState, 'enabled'>;

interface UpdateSettings {
  readonly development: boolean;
  readonly configured: boolean;
  readonly updater?: UpdateClient | undefined;
}

const BUSY: ReadonlySet<UpdateStep> = new Set([
  'checking',
  'available',
  'downloading',
  'ready',
  'installing',
]);

/** The auto-update state machine. Each step runs only on request. */
export class DesktopUpdates extends EventEmitter<{ change: [UpdateState] }> {
  readonly updater: UpdateClient | undefined;
  readonly enabled: boolean;
  state: CurrentState;

  constructor({ development, configured, updater }: UpdateSettings) {
    super();
    this.updater = updater;
    this.enabled = !development && configured && updater !== undefined;
    this.state = { revision: 0, ...firstState(development, this.enabled) };
    if (this.enabled) updater?.listen((report) => this.#report(report));
  }

  snapshot(): UpdateState {
    return { ...this.state, enabled: this.enabled };
  }

  async check(): Promise<UpdateState> {
    if (!this.enabled || BUSY.has(this.state.state)) return this.snapshot();
    this.set('checking', 'Checking for updates…');
    try {
      await this.updater?.check();
    } catch {
      this.set('error', 'Could not check for updates. Check your connection and try again.');
    }
    return this.snapshot();
  }

  async download(): Promise<UpdateState> {
    if (!this.enabled || this.state.state !== 'available') return this.snapshot();
    this.set('downloading', 'Downloading update…', { percent: 0 });
    try {
      await this.updater?.download();
    } catch {
      this.set('error', 'Could not download the update. Try checking again.');
    }
    return this.snapshot();
  }

  install(): void {
    if (!this.enabled || this.state.state !== 'ready') return;
    this.set('installing', 'Restarting to install the update…');
    this.updater?.install();
  }

  set(state: UpdateStep, message: string, more: Pick<CurrentState, 'version' | 'percent'> = {}): void {
    this.state = { revision: this.state.revision + 1, state, message, ...more };
    this.emit('change', this.snapshot());
  }

  #report(report: UpdateReport): void {
    const [state, message, more] = reported(report);
    this.set(state, message, more);
  }
}

type Change = readonly [state: UpdateStep, message: string, more?: Pick<CurrentState, 'version' | 'percent'>];

function reported(report: UpdateReport): Change {
  switch (report.kind) {
    case 'checking':
      return ['checking', 'Checking for updates…'];
    case 'current':
      return ['current', 'You have the latest version.'];
    case 'error':
      return ['error', 'Could not complete the update. Check your connection and try again.'];
    case 'available':
      return ['available', `Version ${report.version} is available.`, { version: report.version }];
    case 'progress': {
      const { percent } = report;
      return ['downloading', `Downloading update: ${Math.floor(percent)}%`, { percent }];
    }
    case 'downloaded': {
      const { version } = report;
      return ['ready', `Version ${version} is ready. Restart when you want to install it.`, { version }];
    }
  }
}

function firstState(development: boolean, enabled: boolean): Pick<CurrentState, 'state' | 'message'> {
  if (development) {
    return { state: 'development', message: 'Local testing: F5 reloads the current project files.' };
  }
  return enabled
    ? { state: 'idle', message: 'Ready to check for updates.' }
    : { state: 'unconfigured', message: 'Online updates have not been configured for this build.' };
}
