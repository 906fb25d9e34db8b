// The interface between the shell and its desktop runtime. All shell logic is written against it, so the runtime is
// replaceable. Pages are always identified by their private URLs (`zembrick://game/…`), whatever URLs the runtime uses
// internally.

export interface ContentRequest {
  readonly url: string;
  readonly method: string;
}

/** Handles all requests to the private origins. */
export type ContentHandler = (request: ContentRequest) => Promise<Response>;

/** Returns a local file as a response. Rejects if there is no such file. */
export type FetchFile = (path: string, method: string) => Promise<Response>;

export interface Platform {
  /** True in an installed build, false when the program runs from its unpacked application folder. */
  readonly packaged: boolean;
  /** Where an installed build keeps its content folders. */
  readonly resources: string;
  /** The per-user application data directory. */
  readonly appData: string;
  /** Absent if the build has no update feed. */
  readonly updater?: UpdateClient | undefined;
  readonly fetchFile: FetchFile;
  /**
   * Takes the single-instance lock of a profile. Returns true if acquired: `launched` is then called on every later
   * launch with that profile. Returns false if another process holds it; that process has been notified.
   */
  lock(profile: string, launched: () => void): Promise<boolean>;
  /** Starts the runtime. Pages load once the content handler is installed. */
  start(program: Program): Promise<Desktop>;
}

/** What the runtime needs before it opens the first window. */
export interface Program {
  readonly name: string;
  /** Reverse-domain name by which the operating system groups the windows. */
  readonly id: string;
  readonly profile: string;
  readonly window: WindowAppearance;
  /** Schemes whose host `game` is a private origin. The pages belong to the first. */
  readonly schemes: readonly string[];
  readonly content: ContentHandler;
  readonly permits: PermissionRule;
  /** Opens windows off screen, so that automated runs don't disturb the user. */
  readonly offScreen: boolean;
  /** F12 opens DevTools and is not delivered to the page. */
  readonly developerTools: boolean;
}

export interface PermissionRequest {
  /** URL of the requesting page. */
  readonly page: string;
  readonly permission: 'pointerLock' | 'keyboardLock' | 'fullscreen' | 'media' | 'other';
  /** For `media`: all requested media types. */
  readonly media?: readonly ('audio' | 'video')[];
}

export type PermissionRule = (request: PermissionRequest) => boolean;

export interface Desktop {
  readonly dialogs: Dialogs;
  openWindow(options: WindowOptions): Promise<DesktopWindow>;
  /** Copies local storage from one origin to another, without overwriting existing keys. */
  copyStorage(fromUrl: string, toUrl: string): Promise<void>;
  /** Opens a URL in the system browser. */
  openExternal(url: string): Promise<void>;
  /** Launches another instance of this application as a detached process. */
  launch(argument: string): Promise<void>;
  /** Fires when the user activates the application while it has no window (macOS). Returns an unsubscribe function. */
  onActivate(activated: () => void): () => void;
  /** Fires when the operating system asks the application to quit. Returns an unsubscribe function. */
  onQuitRequest(requested: () => void): () => void;
  quit(): Promise<void>;
}

/** Initial appearance of every window, before its page renders. */
export interface WindowAppearance {
  /** Stays until a script of the page sets another one. */
  readonly title: string;
  /** All sizes are in pixels. */
  readonly width: number;
  readonly height: number;
  readonly minWidth: number;
  readonly minHeight: number;
  /** As `#rrggbb`. */
  readonly background: string;
}

export interface WindowOptions {
  /** Path of the preload script. It runs before the page's code, with `shell` (a `PageIpc`) in scope. */
  readonly bridge: string;
  readonly keys: readonly KeyShortcut[];
  readonly events: WindowEvents;
}

/** A keyboard shortcut handled by the shell and hidden from the page. Key repeat is ignored. */
export interface KeyShortcut {
  /** As in `KeyboardEvent.key`, letters in lower case. */
  readonly key: string;
  /** Requires Ctrl or Command. */
  readonly command?: boolean;
  readonly pressed: () => void;
}

export interface WindowEvents {
  /** Navigation guard; also called for redirects. */
  readonly mayNavigate: (url: string) => boolean;
  /** The page tried to open a popup, which is always blocked. */
  readonly popupRequested: (url: string) => void;
  /** Handles an IPC request from the bridge script. The result or error is sent back to the page. */
  readonly request: (sender: Sender, name: string, values: readonly unknown[]) => unknown;
  /** Called when the user closes the window; return false to keep it open. If absent, the window always closes. */
  readonly mayClose?: () => boolean;
  /** The window starts loading a page. */
  readonly loading: () => void;
  /** The renderer process exited abnormally. */
  readonly crashed: () => void;
  readonly closed: () => void;
}

/** The sender of an IPC request as reported by the runtime, never by the page itself. */
export interface Sender {
  readonly mainFrame: boolean;
  readonly url: string;
}

export interface DesktopWindow {
  load(url: string): Promise<void>;
  /** Bypasses the cache. */
  reload(): Promise<void>;
  /** Sends an event to the page's bridge script. */
  send(event: string, value: unknown): void;
  /** Restores the window if minimised and focuses it. */
  focus(): Promise<void>;
  toggleFullScreen(): Promise<void>;
  /** Closes as if by the user, consulting `mayClose`. */
  close(): Promise<void>;
  /** Closes immediately, without consulting `mayClose`. */
  destroy(): Promise<void>;
}

/** The IPC channel available to a bridge script as `shell`. */
export interface PageIpc {
  request(name: string, ...values: unknown[]): Promise<unknown>;
  /** Returns an unsubscribe function. */
  listen(event: string, listener: (value: unknown) => void): () => void;
}

export interface FileFilter {
  readonly name: string;
  /** Extensions without their dots. */
  readonly extensions: readonly string[];
}

export interface Question {
  readonly message: string;
  readonly detail: string;
  readonly buttons: readonly string[];
  /** Index of the default button, which is also the result when the dialog is dismissed. */
  readonly defaultButton: number;
}

/** Dialogs are modal to their window. File dialogs resolve to an absolute path, or `undefined` if cancelled. */
export interface Dialogs {
  error(title: string, message: string): Promise<void>;
  ask(window: DesktopWindow, question: Question): Promise<number>;
  openFile(window: DesktopWindow, options: FileDialog): Promise<string | undefined>;
  saveFile(window: DesktopWindow, options: FileDialog & { suggested: string }): Promise<string | undefined>;
  /** Also lets the user create a folder. `start` is the folder shown first, if it exists. */
  openFolder(
    window: DesktopWindow,
    options: { title: string; start?: string | undefined },
  ): Promise<string | undefined>;
}

export interface FileDialog {
  readonly title: string;
  readonly filter: FileFilter;
}

/** The auto-updater. It downloads full installers, and only on request. */
export interface UpdateClient {
  listen(report: (report: UpdateReport) => void): void;
  check(): Promise<void>;
  download(): Promise<void>;
  /** Quits, installs the update and restarts the application. */
  install(): void;
}

export type UpdateReport =
  | { readonly kind: 'checking' | 'current' | 'error' }
  | { readonly kind: 'available' | 'downloaded'; readonly version: string }
  | { readonly kind: 'progress'; readonly percent: number };
