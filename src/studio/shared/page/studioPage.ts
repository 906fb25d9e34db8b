import type { IconNode } from 'lucide';
import { Store } from '#client/ui/store.ts';
import { ownValue } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { Drafts } from './drafts.ts';

export interface Action {
  /** The text of its buttons, unless a button has its own. */
  readonly label: string;
  readonly icon?: IconNode;
  /** Such as "Ctrl Shift Z". Menus show the first; `listenForShortcuts` binds those that begin with "Ctrl". */
  readonly keys?: readonly string[];
  /** Why it can't run now, or a falsy value. Its buttons are disabled and show the reason as their tooltip. */
  why?(): string | false | undefined;
  /** Whether its buttons are marked as the current choice. */
  active?(): boolean;
  run(): unknown;
}

export type ActionTable = Readonly<Record<string, Action>>;

export interface Question {
  readonly text: string;
  /** The label of the button that agrees. */
  readonly agree: string;
  answer(agreed: boolean): void;
}

/** Work that ends sooner never shows as busy, so that controls don't flicker or lose the focus. */
const BUSY_DELAY_MS = 200;
export const BUSY_REASON = 'Wait for the current Studio operation';

/** What every workspace's page has: a status line, an action table with its busy guard, confirmations and drafts. */
export class StudioPage extends Store {
  status: string;
  /** Whether the status line shows a failure. */
  failed = false;
  actions: ActionTable = {};
  /** An operation runs under `safely`. */
  busy = false;
  /** That operation has run long enough to disable controls and show progress. */
  showsBusy = false;
  question: Question | undefined;
  readonly drafts = new Drafts();

  constructor(status = 'Ready') {
    super();
    this.status = status;
  }

  /** Renders the page again, synchronously. */
  redraw(): void {
    this.notify();
  }

  note(text: string, failed = false): void {
    this.status = text;
    this.failed = failed;
    this.notify();
  }

  forgetFailure(): void {
    if (this.failed) this.forgetStatus();
  }

  /** Call it after what the last message doesn't tell of, such as undo. It doesn't redraw. */
  forgetStatus(): void {
    Object.assign(this, { status: 'Ready', failed: false });
  }

  /** Runs an operation, shows its failure in the status line, and redraws. Never rejects. */
  async report(operation: () => unknown): Promise<void> {
    try {
      const result = operation();
      if (result instanceof Promise) await result;
      this.notify();
    } catch (failure) {
      this.note(reasonOf(failure), true);
    }
  }

  /** Like `report`, but one at a time: an operation that arrives while another runs is dropped. */
  async safely(operation: () => unknown): Promise<void> {
    if (this.busy) return;
    await this.report(() => {
      const result = operation();
      return result instanceof Promise ? this.#holdBusy(result) : result;
    });
  }

  /** Runs an action by name, unless it is unknown or disabled. */
  async run(name: string): Promise<void> {
    const action = this.action(name);
    if (action && !action.why?.()) await this.safely(() => action.run());
  }

  action(name: string): Action | undefined {
    return ownValue(this.actions, name);
  }

  /** Why an action's buttons are disabled. */
  why(name: string): string | undefined {
    return this.action(name)?.why?.() || (this.showsBusy ? BUSY_REASON : undefined);
  }

  /** Asks in a modal dialog. */
  confirm(text: string, agree = 'Discard changes'): Promise<boolean> {
    this.question?.answer(false);
    return new Promise((resolve) => {
      const answer = (agreed: boolean): void => {
        this.question = undefined;
        this.notify();
        resolve(agreed);
      };
      this.question = { text, agree, answer };
      this.notify();
    });
  }

  async #holdBusy(work: Promise<unknown>): Promise<void> {
    this.busy = true;
    const timer = setTimeout(() => {
      this.showsBusy = true;
      this.notify();
    }, BUSY_DELAY_MS);
    try {
      await work;
    } finally {
      clearTimeout(timer);
      this.busy = false;
      this.showsBusy = false;
    }
  }
}

/** The actions as functions, for automated checks: `actions.save()`. Failures reach the caller. */
export const callableActions = (page: StudioPage): Readonly<Record<string, () => unknown>> =>
  Object.fromEntries(
    Object.entries(page.actions).map(([name, action]) => {
      const call = (): unknown => {
        const result = action.run();
        page.redraw();
        return result instanceof Promise ? result.finally(() => page.redraw()) : result;
      };
      return [name, call];
    }),
  );
