import { createRef } from 'preact';
import { clamp } from '#core/math.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { ConsoleCommandInfo, ConsoleResult } from '#session/console/consoleRegistry.ts';
import { Store } from '../../ui/store.ts';
import { type HistoryStorage, isAuthLine, loadHistory, remember, wordsOf } from './consoleHistory.ts';

const MAX_ROWS = 300;
const MAX_ROW_LENGTH = 1000;
const MAX_SUGGESTIONS = 8;
const GREETING =
  'Console ready. Type help. Local commands run with developer permission; servers control their own permissions.';

interface ConsoleRow {
  readonly text: string;
  readonly error: boolean;
}

export interface ConsoleOptions {
  execute(line: string): ConsoleResult | Promise<ConsoleResult>;
  /** Sorted by id. */
  commands(): readonly ConsoleCommandInfo[] | Promise<readonly ConsoleCommandInfo[]>;
  onChange(open: boolean): void;
  readonly storage?: HistoryStorage;
}

/** The developer console's output, command line, suggestions and history. It knows nothing of the commands. */
export class DeveloperConsole extends Store {
  open = false;
  /** Oldest first. */
  rows: readonly ConsoleRow[] = [{ text: GREETING, error: false }];
  history: readonly string[];
  /** The history line in the command field; `history.length` for none. */
  position = 0;
  metadata: readonly ConsoleCommandInfo[] = [];
  /** The text of the command field, and of the filter field. */
  line = '';
  filter = '';
  /** The command field, while it shows. A script changes its text without an event. */
  readonly input = createRef<HTMLInputElement>();
  running = false;
  /** Incremented when the command field should take the focus. */
  focusRequests = 0;
  readonly #options: ConsoleOptions;

  constructor(options: ConsoleOptions) {
    super();
    this.#options = options;
    this.history = loadHistory(options.storage);
  }

  get visibleRows(): readonly ConsoleRow[] {
    const filter = this.filter.toLowerCase();
    return this.rows.filter(({ text }) => text.toLowerCase().includes(filter));
  }

  /** The commands that start with the word being typed. */
  get matches(): readonly ConsoleCommandInfo[] {
    const [prefix = '', ...rest] = wordsOf(this.line);
    if (rest.length > 0 || /\s$/.test(this.line)) return [];
    return this.metadata.filter(({ id }) => id.startsWith(prefix)).slice(0, MAX_SUGGESTIONS);
  }

  write(text: unknown, error = false): void {
    this.rows = [...this.rows, { text: String(text).slice(0, MAX_ROW_LENGTH), error }].slice(-MAX_ROWS);
    this.notify();
  }

  clear(): void {
    this.rows = [];
    this.notify();
  }

  setFilter(text: string): void {
    this.filter = text;
    this.notify();
  }

  setLine(text: string): void {
    this.line = text;
    this.notify();
  }

  /** Reads the command field. */
  complete(): void {
    this.setLine(this.input.current?.value ?? this.line);
  }

  /** Puts a suggested command into the command field. */
  choose(id: string): void {
    this.focusRequests++;
    this.setLine(`${id} `);
  }

  /** Steps back (−1) or forward (+1) through the history. */
  recall(step: number): void {
    this.position = clamp(this.position + step, 0, this.history.length);
    this.setLine(this.history[this.position] ?? '');
  }

  show(): void {
    if (this.open) return;
    this.open = true;
    this.position = this.history.length;
    // Before the view takes the focus, so that the owner can note where to return it.
    this.#options.onChange(true);
    this.notify();
    void this.refresh();
  }

  hide(): void {
    if (!this.open) return;
    this.open = false;
    this.setLine('');
    this.#options.onChange(false);
  }

  toggle(): void {
    if (this.open) this.hide();
    else this.show();
  }

  /** Fetches the command list again. */
  async refresh(): Promise<void> {
    try {
      this.metadata = await this.#options.commands();
      this.notify();
    } catch (failure) {
      this.write(reasonOf(failure), true);
    }
  }

  async submit(): Promise<void> {
    this.complete();
    const line = this.line.trim();
    if (!line || this.running) return;
    this.history = remember(this.history, line, this.#options.storage);
    this.position = this.history.length;
    this.line = '';
    this.running = true;
    this.write(isAuthLine(line) ? '› auth •••••' : `› ${line}`);
    try {
      const { ok, lines, commands } = await this.#options.execute(line);
      for (const text of lines) this.write(text, !ok);
      // A command can change what is allowed.
      if (commands) this.metadata = commands;
      else await this.refresh();
    } catch (failure) {
      this.write(reasonOf(failure), true);
    } finally {
      this.running = false;
      this.focusRequests++;
      this.notify();
    }
  }
}
