// What the shell asks of the desktop runtime it stands on. All of the shell's logic is written against this, so
// that another runtime can stand in; pages are always named by their private addresses (`zembrick://game/…`),
// whatever the runtime's browser calls them.

export interface ContentRequest {
  readonly url: string;
  readonly method: string;
}

/** Answers every request to the private origins. */
export type ContentHandler = (request: ContentRequest) => Promise<Response>;

/** Streams a local file as a response with a status and a body; fails when there is no such file. */
export type FetchFile = (path: string, method: string) => Promise<Response>;

export interface Platform {
  /** True in an installed build, false when the program runs from its unpacked application folder. */
  readonly packaged: boolean;
  /** Where an installed build keeps its content folders. */
  readonly resources: string;
  /** The folder in which this user's programs keep their data. */
  readonly appData: string;
  /** Absent where the runtime can't replace the program by a newer one. */
  readonly updater?: UpdateClient;
  readonly fetchFile: FetchFile;
  /**
   * Takes the one lock of a profile folder. True when this process holds it from now on: `launched` then runs at
   * every later launch with the same profile. False when another process holds it and has been told of this launch.
   */
  lock(profile: string, launched: () => void): Promise<boolean>;
  /** Brings the runtime up; pages load once the content handler is in place. */
  start(program: Program): Promise<Desktop>;
}

/** What the runtime has to know of the program before its first window. */
export interface Program {
  readonly name: string;
  /** Reverse-domain name by which the operating system groups the windows. */
  readonly id: string;
  readonly profile: string;
  readonly window: WindowLook;
  /** Schemes whose host `game` is a private origin. */
  readonly schemes: readonly string[];
  readonly content: ContentHandler;
  readonly permits: PermissionRule;
  /** Windows open off the screen, out of the way of whoever works there. */
  readonly offScreen: boolean;
  /** F12 opens them, and the page never sees that key. */
  readonly developerTools: boolean;
}

export interface PermissionRequest {
  /** Address of the page that asks. */
  readonly page: string;
  readonly permission: 'pointerLock' | 'keyboardLock' | 'fullscreen' | 'media' | 'other';
  /** For `media`: every kind that is asked for at once. */
  readonly media?: readonly ('audio' | 'video')[];
}

export type PermissionRule = (request: PermissionRequest) => boolean;

export interface Desktop {
  readonly dialogs: Dialogs;
  openWindow(options: WindowOptions): Promise<DesktopWindow>;
  /** Moves what pages have saved under one origin to another, where a key has no value yet. */
  copyStorage(fromUrl: string, toUrl: string): Promise<void>;
  /** Opens an address in the person's own browser. */
  openExternal(url: string): Promise<void>;
  /** Starts this program again as a process of its own that may outlive this one. */
  launch(argument: string): Promise<void>;
  /** Runs when the person turns to the program while it has no window (macOS). Returns its clean-up. */
  onActivate(activated: () => void): () => void;
  /** Runs when the operating system asks the whole program to end. Returns its clean-up. */
  onQuitRequest(requested: () => void): () => void;
  quit(): Promise<void>;
}

/** How every window of the program looks before its page draws. */
export interface WindowLook {
  readonly title: string;
  /** Pixels, like the sizes below. */
  readonly width: number;
  readonly height: number;
  readonly minWidth: number;
  readonly minHeight: number;
  /** As `#rrggbb`. */
  readonly background: string;
}

export interface WindowOptions {
  /** Path of a script that runs before the page's own code and finds the free variable `shell`, a `PageLink`. */
  readonly bridge: string;
  readonly keys: readonly KeyRule[];
  readonly events: WindowEvents;
}

/** A key that the shell takes: the page never sees it. Held keys that repeat run nothing. */
export interface KeyRule {
  /** As in `KeyboardEvent.key`, letters in lower case. */
  readonly key: string;
  /** Only with Ctrl or the Command key. */
  readonly command?: boolean;
  readonly pressed: () => void;
}

export interface WindowEvents {
  /** Whether the page may go to this address; asked for redirects too. */
  readonly mayNavigate: (url: string) => boolean;
  /** The page wanted a new window, which is always refused. */
  readonly wantedWindow: (url: string) => void;
  /** A request or a message of the bridge script; what it returns or fails with goes back to the page. */
  readonly request: (sender: Sender, name: string, values: readonly unknown[]) => unknown;
  /** The person closes the window; false keeps it open. Without it, nothing holds the window up. */
  readonly mayClose?: () => boolean;
  /** The window begins to load a page anew. */
  readonly loading: () => void;
  /** The page's process ended for another reason than a clean exit. */
  readonly crashed: () => void;
  readonly closed: () => void;
}

/** Who speaks, as the runtime knows it: never a claim of the page. */
export interface Sender {
  readonly mainFrame: boolean;
  readonly url: string;
}

export interface DesktopWindow {
  load(url: string): Promise<void>;
  /** Past every cache. */
  reload(): Promise<void>;
  /** Sends an event to the page's bridge script. */
  send(event: string, value: unknown): void;
  /** Restores the window where it is minimised and gives it the keyboard. */
  focus(): Promise<void>;
  toggleFullScreen(): Promise<void>;
  /** As if the person closed it: `mayClose` is asked. */
  close(): Promise<void>;
  /** Closes at once, without asking `mayClose`. */
  destroy(): Promise<void>;
}

/** What a bridge script finds as `shell`. */
export interface PageLink {
  request(name: string, ...values: unknown[]): Promise<unknown>;
  /** Returns its clean-up. */
  listen(event: string, heard: (value: unknown) => void): () => void;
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
  /** Index of the default answer, which is also the answer when the question is dismissed. */
  readonly standard: number;
}

/** Dialogs are modal to their window; a cancelled file dialog answers `undefined`, else with an absolute path. */
export interface Dialogs {
  error(title: string, message: string): Promise<void>;
  ask(window: DesktopWindow, question: Question): Promise<number>;
  openFile(window: DesktopWindow, options: FileDialog): Promise<string | undefined>;
  saveFile(window: DesktopWindow, options: FileDialog & { suggested: string }): Promise<string | undefined>;
  /** The person can make a new folder there too. */
  openFolder(window: DesktopWindow, options: { title: string }): Promise<string | undefined>;
}

export interface FileDialog {
  readonly title: string;
  readonly filter: FileFilter;
}

/** The runtime's own updater. It downloads whole installers, and nothing without being asked. */
export interface UpdateClient {
  listen(report: (report: UpdateReport) => void): void;
  check(): Promise<void>;
  download(): Promise<void>;
  /** Ends the program, installs visibly and starts the program again. */
  install(): void;
}

export type UpdateReport =
  | { readonly kind: 'checking' | 'current' | 'error' }
  | { readonly kind: 'available' | 'downloaded'; readonly version: string }
  | { readonly kind: 'progress'; readonly percent: number };
