import type { CleanUp } from '#core/disposal.ts';

export type UpdateStep =
  | 'development'
  | 'unconfigured'
  | 'idle'
  | 'checking'
  | 'available'
  | 'current'
  | 'downloading'
  | 'ready'
  | 'installing'
  | 'error';

/** The shell's update state, as it sends it to pages. */
export interface UpdateState {
  /** Incremented on every change, so that a page can discard out-of-order states. */
  readonly revision: number;
  readonly state: UpdateStep;
  readonly message: string;
  /** The version on offer. */
  readonly version?: string;
  /** The progress of the download. */
  readonly percent?: number;
  /** Whether this build can update itself online. */
  readonly enabled: boolean;
}

export interface DesktopInfo {
  readonly version: string;
  /** A development build, run from the project's files. */
  readonly development: boolean;
  readonly updates: UpdateState;
}

export interface ScanResult {
  readonly servers: readonly unknown[];
  readonly warnings: readonly string[];
}

/** The part of the desktop bridge that the server browser uses. Older shells lack some of it. */
export interface ServerBridge {
  discoverServers?(): Promise<ScanResult>;
  internetServers?(masterUrl: string): Promise<ScanResult>;
  /** Resolves with a `data:` URL, or an empty string. Plain http is accepted only from the host at `address`. */
  serverBanner?(url: string, address: string): Promise<string>;
  newWindow?(): Promise<unknown>;
}

/** What the desktop shell offers to a game window. */
export interface DesktopBridge extends ServerBridge {
  getInfo(): Promise<DesktopInfo>;
  onUpdate(listener: (state: UpdateState) => void): CleanUp;
  checkUpdates(): Promise<unknown>;
  downloadUpdate(): Promise<unknown>;
  installUpdate(): Promise<unknown>;
  reload(): Promise<unknown>;
  /** Older shells lack it. */
  openStudio?(): Promise<unknown>;
}

/** Undefined outside the desktop shell. */
export function desktopBridge(): DesktopBridge | undefined {
  const { zembrickDesktop, quorvaneDesktop } = globalThis as unknown as Record<
    string,
    DesktopBridge | undefined
  >;
  return zembrickDesktop ?? quorvaneDesktop;
}
