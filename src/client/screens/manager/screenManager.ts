import type { CleanUp } from '#core/disposal.ts';
import {
  LIFECYCLE_EVENTS,
  type LifecycleEvent,
  type ScreenDefinition,
  type ScreenSettings,
  screenDefinition,
} from './screenDefinition.ts';
import {
  type BackResult,
  describeScreen,
  type FocusTarget,
  guarded,
  isDismissible,
  type OpenOptions,
  restoreFocus,
  type ScreenAdapter,
  type ScreenDescription,
  type ScreenEntry,
  type ScreenHandle,
  type ScreenOwner,
} from './screenEntry.ts';
import { ScreenState } from './screenState.ts';

type Page = Pick<Document, 'activeElement'>;
type Listener = (screens: ScreenManager) => void;

/**
 * The screens of one window, on one stack: the input they capture, Back, pause requests and lifetimes. It touches
 * neither the page nor the world; its owner applies `effective()` and `pauseRequested()` after each change.
 */
export class ScreenManager extends ScreenState {
  readonly #page: Page | undefined;
  readonly #definitions = new Map<string, ScreenDefinition>();
  readonly #adapters = new Map<string, { definition: ScreenDefinition; adapter: ScreenAdapter }>();
  readonly #disposedOwners = new WeakSet<object>();
  /** The adapters whose screens stayed open when Back asked them to close, with what they showed. */
  readonly #refusals = new Map<ScreenAdapter, unknown>();
  #nextKey = 1;

  constructor(page: Page | undefined = globalThis.document, onChange?: Listener) {
    super();
    this.#page = page;
    if (onChange) this.subscribe(onChange);
  }

  /** Replaces an earlier definition with the same id. */
  define(id: string, settings?: ScreenSettings): ScreenDefinition {
    const definition = screenDefinition(id, settings);
    this.#definitions.set(id, definition);
    return definition;
  }

  definition(screen: ScreenDefinition | string): ScreenDefinition {
    const definition =
      typeof screen === 'object' && screen?.id ? screen : this.#definitions.get(String(screen));
    if (!definition) throw new Error(`Unknown screen "${screen}"; define it first`);
    return definition;
  }

  /** Returns undefined if the owner is disposed or the caller's session has ended. */
  open(screen: ScreenDefinition | string, options: OpenOptions = {}): ScreenHandle | undefined {
    const definition = this.definition(screen);
    const { owner, session = this.session } = options;
    if ((typeof owner === 'object' && this.#disposedOwners.has(owner)) || session !== this.session) return;
    const existing = this.stack.find((it) => it.definition.id === definition.id && it.owner === owner);
    if (definition.single && existing) return existing.handle;

    const entry: ScreenEntry = {
      ...options,
      key: this.#nextKey++,
      definition,
      parent: options.parent?.entry,
      session,
      focus: options.focus ?? (this.#page?.activeElement as FocusTarget | null) ?? undefined,
      adopted: options.adopted ?? false,
      closed: false,
      get handle() {
        return handle;
      },
    };
    const handle = this.handleFor(entry);
    this.stack.push(entry);
    if (definition.pause) this.pauseClaims.set(entry, definition.id);
    this.changed();
    return handle;
  }

  handleFor(entry: ScreenEntry): ScreenHandle {
    return Object.freeze({
      entry,
      id: entry.definition.id,
      key: entry.key,
      args: entry.args,
      get open() {
        return !entry.closed;
      },
      close: (reason?: string) => this.closeEntry(entry, reason),
      inspect: () => describeScreen(entry),
    });
  }

  /** An id closes the newest screen with that id. Returns whether a screen closed. */
  close(screen: ScreenHandle | string, reason?: string): boolean {
    const entry =
      typeof screen === 'string' ? this.stack.findLast((it) => it.definition.id === screen) : screen?.entry;
    return this.closeEntry(entry, reason);
  }

  /** Closes a screen and the screens opened from it. */
  closeEntry(entry: ScreenEntry | undefined, reason = 'closed'): boolean {
    if (!entry || !this.stack.includes(entry)) return false;
    return this.batch(() => {
      for (const child of this.stack.filter((it) => it.parent === entry))
        this.closeEntry(child, 'parent-closed');
      // A child's callback may have closed its parent.
      if (entry.closed) return true;
      entry.closed = true;
      this.stack.splice(this.stack.indexOf(entry), 1);
      this.pauseClaims.delete(entry);
      guarded(() => entry.onClose?.(reason));
      // Whoever types in a screen above goes on typing. Overlays take no input.
      const isCovered = this.stack.some(({ key, definition }) => key > entry.key && definition.back);
      if (!isCovered) restoreFocus(entry);
      this.changed();
      return true;
    });
  }

  /** Back or Escape: closes at most the topmost screen that takes part in it. */
  back(): BackResult {
    const entry = this.stack.findLast((it) => it.definition.back);
    if (!entry) return { handled: false };
    const { definition } = entry;
    if (guarded(() => entry.onBack?.()) === true) return { handled: true, screen: definition.id };
    if (!isDismissible(entry.dismissible, definition)) return { handled: false, required: entry.handle };
    this.closeEntry(entry, 'back');
    return { handled: true, closed: definition.id };
  }

  /** Closes the screens whose lifetime ends with the event. Returns their ids, topmost first. */
  transition(event: LifecycleEvent): string[] {
    if (!Object.hasOwn(LIFECYCLE_EVENTS, event)) throw new Error(`Unknown screen transition "${event}"`);
    if (event === 'session-start' || event === 'session-end') this.session++;
    // A screen that only the dead must keep open can be closed after the respawn.
    this.#refusals.clear();
    const ended = this.stack
      .filter((it) => LIFECYCLE_EVENTS[event].includes(it.definition.lifetime))
      .reverse();
    this.batch(() => {
      for (const entry of ended) {
        if (entry.adopted) guarded(() => this.#adapters.get(entry.definition.id)?.adapter.close(event));
        this.closeEntry(entry, event);
      }
    });
    return ended.map((it) => it.definition.id);
  }

  /** Closes the owner's screens and drops its pause claim. An owner object can never open a screen again. */
  disposeOwner(owner: ScreenOwner): void {
    if (typeof owner === 'object') this.#disposedOwners.add(owner);
    this.batch(() => {
      const owned = this.stack.filter((it) => it.owner === owner).reverse();
      for (const entry of owned) this.closeEntry(entry, 'owner-disposed');
      this.releasePause(owner);
    });
  }

  /** Mirrors a screen that has its own implementation. Returns a function that removes the adapter. */
  adopt(screen: ScreenDefinition | string, adapter: ScreenAdapter): CleanUp {
    const definition = this.definition(screen);
    if (typeof adapter?.isOpen !== 'function' || typeof adapter.close !== 'function') {
      throw new Error('An adopted screen needs isOpen() and close(reason)');
    }
    const adoption = { definition, adapter };
    this.#adapters.set(definition.id, adoption);
    this.sync();
    return () => {
      if (this.#adapters.get(definition.id) !== adoption) return;
      this.#adapters.delete(definition.id);
      this.closeEntry(this.#adoptedEntry(definition.id), 'adapter-removed');
    };
  }

  /** Opens and closes the entries of adopted screens to match their adapters. */
  sync(): void {
    this.batch(() => {
      for (const { definition, adapter } of this.#adapters.values()) {
        const isOpen = guarded(() => adapter.isOpen());
        const entry = this.#adoptedEntry(definition.id);
        if (!isOpen) this.closeEntry(entry, 'external');
        else if (!entry) this.#mirror(adapter, definition);
      }
    });
  }

  describe(entry: ScreenEntry): ScreenDescription {
    return describeScreen(entry);
  }

  #adoptedEntry(id: string): ScreenEntry | undefined {
    return this.stack.find((it) => it.adopted && it.definition.id === id);
  }

  /**
   * Opens the entry of an adopted screen. Back closes it through its adapter. If it still shows the same, it counts as
   * required until the next transition, so that a package's screen can't keep the player from the pause menu.
   */
  #mirror(adapter: ScreenAdapter, definition: ScreenDefinition): void {
    this.#refusals.delete(adapter);
    const shown = () => guarded(() => adapter.shown?.());
    const hasRefused = () => this.#refusals.has(adapter) && this.#refusals.get(adapter) === shown();
    const dismissible = () => !hasRefused() && isDismissible(adapter.dismissible, definition);
    const onBack = (): boolean => {
      if (guarded(() => adapter.onBack?.()) === true) return true;
      if (!dismissible()) return false;
      this.#refusals.set(adapter, shown());
      guarded(() => adapter.close('back'));
      this.sync();
      return true;
    };
    this.open(definition, { adopted: true, owner: adapter.owner, dismissible, onBack });
  }
}
