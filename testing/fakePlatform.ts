// In-memory `Platform` for the shell's tests: records calls and simulates user actions.
import type {
  Desktop,
  DesktopWindow,
  Platform,
  Program,
  Question,
  UpdateClient,
  WindowOptions,
} from '#desktop/platform/platform.ts';

export class FakeWindow implements DesktopWindow {
  url = '';
  reloads = 0;
  focused = 0;
  fullScreen = false;
  readonly sentEvents: [event: string, value: unknown][] = [];
  readonly options: WindowOptions;
  readonly #removed: (window: FakeWindow) => void;

  constructor(options: WindowOptions, removed: (window: FakeWindow) => void) {
    this.options = options;
    this.#removed = removed;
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
    this.sentEvents.push([event, value]);
  }
  async focus(): Promise<void> {
    this.focused++;
  }
  async toggleFullScreen(): Promise<void> {
    this.fullScreen = !this.fullScreen;
  }
  async close(): Promise<void> {
    if (this.options.events.mayClose?.() ?? true) await this.destroy();
  }
  async destroy(): Promise<void> {
    this.#removed(this);
    this.options.events.closed();
  }

  /** Simulates a key press. Returns false if no shortcut handles it. */
  press(key: string, command = false): boolean {
    const rule = this.options.keys.find((rule) => rule.key === key && (!rule.command || command));
    rule?.pressed();
    return rule !== undefined;
  }
  /** Simulates an IPC request from the page. */
  async request(name: string, ...values: unknown[]): Promise<unknown> {
    return this.options.events.request({ mainFrame: true, url: this.url }, name, values);
  }
}

export class FakePlatform implements Platform {
  packaged = false;
  resources = '/resources';
  appData = '/app-data';
  updater?: UpdateClient;
  /** Profiles locked by another process. */
  readonly taken = new Set<string>();
  profile = '';
  program: Program | undefined;
  windows: FakeWindow[] = [];
  readonly errors: [title: string, message: string][] = [];
  readonly external: string[] = [];
  readonly launched: string[] = [];
  readonly copies: [from: string, to: string][] = [];
  quits = 0;
  /** Open question dialogs, each with a callback that presses a button. */
  readonly questions: { readonly question: Question; readonly pressButton: (button: number) => void }[] = [];
  /** What the user chooses in the next file dialogs; without an entry, a dialog is cancelled. */
  readonly chosenPaths: string[] = [];
  launchAgain: () => void = () => {};
  activate: () => void = () => {};
  askToQuit: () => void = () => {};
  /** Hook awaited before `start` resolves. */
  starting: () => Promise<void> = () => Promise.resolve();

  fetchFile = async (): Promise<Response> => new Response('');

  async lock(profile: string, launched: () => void): Promise<boolean> {
    this.profile = profile;
    this.launchAgain = launched;
    return !this.taken.has(profile);
  }

  async start(program: Program): Promise<Desktop> {
    this.program = program;
    await this.starting();
    const choose = async () => this.chosenPaths.shift();
    return {
      dialogs: {
        error: async (title, message) => {
          this.errors.push([title, message]);
        },
        ask: (_, question) =>
          new Promise((pressButton) => {
            this.questions.push({ question, pressButton });
          }),
        openFile: choose,
        saveFile: choose,
        openFolder: choose,
      },
      openWindow: async (options) => {
        const window = new FakeWindow(options, (removed) => {
          this.windows = this.windows.filter((other) => other !== removed);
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
        this.quits++;
      },
    };
  }
}
