// A desktop without a screen: what the shell's tests see of windows, and what they do in a person's place.
import type {
  Desktop,
  DesktopWindow,
  Platform,
  Program,
  Question,
  UpdateClient,
  WindowOptions,
} from './platform.ts';

/**
 * Shows nothing and fetches nothing: it records what the shell does to a window and calls the
 * shell's event handlers as a real one would. `press` and `request` are for the tests, which use
 * them in place of the user and the page.
 */
export class FakeWindow implements DesktopWindow {
  url = '';
  reloads = 0;
  focused = 0;
  fullScreen = false;
  readonly heard: [event: string, value: unknown][] = [];
  readonly options: WindowOptions;
  readonly #gone: (window: FakeWindow) => void;

  constructor(options: WindowOptions, gone: (window: FakeWindow) => void) {
    this.options = options;
    this.#gone = gone;
  }

  async load(url: string): Promise<void> {
    this.url = url;
    this.options.events.loading();
  }
  async reload(): Promise<void> {
    this.reloads++;
    this.options.events.loading();
  }
  send(event: string, value: unknown): void {
    this.heard.push([event, value]);
  }
  async focus(): Promise<void> {
    this.focused++;
  }
  async toggleFullScreen(): Promise<void> {
    this.fullScreen = !this.fullScreen;
  }
  async close(): Promise<void> {
    // Without a `mayClose` handler the window may close. `destroy` skips the question.
    if (this.options.events.mayClose?.() ?? true) await this.destroy();
  }
  async destroy(): Promise<void> {
    // The platform drops the window from its list first, so a `closed` handler that looks at
    // `windows` finds only the remaining ones.
    this.#gone(this);
    this.options.events.closed();
  }

  /** The person presses a key; false when the page would get it. */
  press(key: string, command = false): boolean {
    // The first rule that fits wins. A rule without `command` fires whether or not that key is
    // held, while one with it needs `command` to be true.
    const rule = this.options.keys.find((rule) => rule.key === key && (!rule.command || command));
    rule?.pressed();
    return rule !== undefined;
  }
  /** The page asks the shell for something. */
  async request(name: string, ...values: unknown[]): Promise<unknown> {
    return this.options.events.request({ mainFrame: true, url: this.url }, name, values);
  }
}

/**
 * Records what the shell asks of the platform, and keeps the callbacks it registers so that a test
 * can call them. `lock` and `start` fill in `profile` and `program`; `windows` holds those that
 * are open now.
 */
export class FakePlatform implements Platform {
  packaged = false;
  resources = '/resources';
  appData = '/app-data';
  updater?: UpdateClient;
  /** Profiles that another process holds. */
  readonly taken = new Set<string>();
  profile = '';
  program: Program | undefined;
  windows: FakeWindow[] = [];
  readonly errors: [title: string, message: string][] = [];
  readonly external: string[] = [];
  readonly launched: string[] = [];
  readonly copies: [from: string, to: string][] = [];
  quits = 0;
  /** Questions that are showing, with the way to answer them. */
  readonly questions: { readonly question: Question; readonly answer: (button: number) => void }[] = [];
  /**
   * These three do nothing until the shell has registered its own callbacks through `lock`,
   * `onActivate` and `onQuitRequest`.
   */
  launchAgain: () => void = () => {};
  activate: () => void = () => {};
  askToQuit: () => void = () => {};
  /** Runs before the desktop is there. */
  starting: () => Promise<void> = () => Promise.resolve();

  fetchFile = async (): Promise<Response> => new Response('');

  async lock(profile: string, launched: () => void): Promise<boolean> {
    // The profile and the callback are kept even if the lock is refused.
    this.profile = profile;
    this.launchAgain = launched;
    return !this.taken.has(profile);
  }

  async start(program: Program): Promise<Desktop> {
    // Set before `starting` is awaited, so a test that holds the start back can already see the
    // program.
    this.program = program;
    await this.starting();
    // File dialogs answer at once as if the user had dismissed them.
    const cancelled = () => Promise.resolve(undefined);
    return {
      dialogs: {
        error: async (title, message) => {
          this.errors.push([title, message]);
        },
        ask: (_, question) =>
          new Promise((answer) => {
            // The shell's promise stays pending until a test calls `answer` with the number of a
            // button.
            this.questions.push({ question, answer });
          }),
        openFile: cancelled,
        saveFile: cancelled,
        openFolder: cancelled,
      },
      openWindow: async (options) => {
        const window = new FakeWindow(options, (gone) => {
          // Closing a window puts a new array in place of the old one, so a test should read
          // `windows` afresh instead of keeping it.
          this.windows = this.windows.filter((other) => other !== gone);
        });
        this.windows.push(window);
        return window;
      },
      copyStorage: async (from, to) => {
        this.copies.push([from, to]);
      },
      openExternal: async (url) => {
        this.external.push(url);
      },
      launch: async (argument) => {
        this.launched.push(argument);
      },
      onActivate: (activated) => {
        this.activate = activated;
        return () => {};
      },
      onQuitRequest: (requested) => {
        this.askToQuit = requested;
        return () => {};
      },
      quit: async () => {
        // Quitting is only counted; open windows stay open and get no `closed` event.
        this.quits++;
      },
    };
  }
}
