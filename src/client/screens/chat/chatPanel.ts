import { createRef } from 'preact';
import { reasonOf } from '#core/reasonOf.ts';
import type { CommandHelp } from '#session/chat/chatService.ts';
import type { ChannelChoice, ChannelOffer, ChannelSelection } from '#session/chat/input/channelSelection.ts';
import { Store } from '../../ui/store.ts';
import type { ScreenDefinition } from '../manager/screenDefinition.ts';
import type { ScreenHandle } from '../manager/screenEntry.ts';
import type { ScreenManager } from '../manager/screenManager.ts';
import { type ChatEntry, chatEntry } from './chatEntry.ts';

const SCREEN_ID = 'engine.chat';
const MAX_MESSAGES = 80;
const PREVIEW_MESSAGES = 5;
const PREVIEW_MS = 8000;

export interface SendReply {
  readonly ok: boolean;
  readonly error?: string;
  readonly help?: readonly CommandHelp[];
}

export interface ChatOptions {
  readonly screens: ScreenManager;
  /** The channels that the player may write to now. */
  destinations(): readonly ChannelOffer[];
  readonly selection: ChannelSelection;
  send(channelId: string, text: string): SendReply | Promise<SendReply>;
  onOpen?(): void;
  channelLabel?(id: string): string;
  /** A monotonic clock in milliseconds. */
  now?(): number;
  canPreview?(): boolean;
}

/** The text chat. Open, it is a conversation screen; closed, it previews recent messages without taking any input. */
export class ChatPanel extends Store {
  /** Oldest first. */
  history: readonly ChatEntry[] = [];
  /** The messages shown while the panel is closed. */
  preview: readonly ChatEntry[] = [];
  /** The input's text. */
  draft = '';
  /** The input, while it shows. A script changes its text without an event. */
  readonly input = createRef<HTMLInputElement>();
  note = '';
  /** Incremented when the input should take the focus. */
  focusRequests = 0;
  readonly options: Required<ChatOptions>;
  readonly #definition: ScreenDefinition;
  #handle: ScreenHandle | undefined;
  /** The opening of the panel that waits for a reply. */
  #waiting: ScreenHandle | undefined;

  constructor(options: ChatOptions) {
    super();
    this.options = {
      onOpen: () => {},
      channelLabel: (id) => id,
      now: () => performance.now(),
      canPreview: () => true,
      ...options,
    };
    this.#definition = options.screens.define(SCREEN_ID, { preset: 'conversation', label: 'Text chat' });
  }

  get open(): boolean {
    return this.#handle?.open ?? false;
  }

  show(): ScreenHandle | undefined {
    this.focusRequests++;
    if (this.open) {
      this.notify();
      return this.#handle;
    }
    const onClose = (): void => {
      this.#handle = undefined;
      this.draft = '';
      this.update();
      this.notify();
    };
    this.#handle = this.options.screens.open(this.#definition, { owner: SCREEN_ID, onClose });
    if (!this.#handle) return undefined;
    this.note = '';
    this.refreshDestination();
    this.options.onOpen();
    return this.#handle;
  }

  hide(reason = 'closed'): void {
    this.#handle?.close(reason);
  }

  setDraft(text: string): void {
    this.draft = text;
    this.notify();
  }

  setNote(text: string): void {
    this.note = text;
    this.notify();
  }

  current(): ChannelChoice {
    return this.options.selection.resolve('text', this.options.destinations());
  }

  refreshDestination(): ChannelChoice {
    const current = this.current();
    this.setNote(current.reason || this.note);
    return current;
  }

  /** Selects the previous or next destination, and returns its id. */
  cycle(delta: number): string | undefined {
    if (!this.open) return undefined;
    this.options.selection.cycle('text', this.options.destinations(), delta);
    return this.refreshDestination().id;
  }

  async submit(): Promise<void> {
    this.setDraft(this.input.current?.value ?? this.draft);
    const text = this.draft.trim();
    if (!text) return this.hide('empty');
    const { id, reason } = this.current();
    if (id === undefined) return this.setNote(reason);
    const handle = this.#handle;
    if (this.#waiting === handle) return;
    const { ok, error, help } = await this.#send(id, text);
    // A late reply must not wipe or close a panel that was opened again meanwhile.
    if (handle !== this.#handle) {
      if (ok === false) this.#keepUnsent(id, text, error);
      return;
    }
    if (help) {
      this.draft = '';
      const lines = help.map(({ command, label }) => `${command} — ${label}`);
      this.setNote(lines.join(' · ') || 'No commands here yet.');
    } else if (ok === false) this.setNote(error || 'Message not sent');
    else this.hide('sent');
  }

  /** Adds a delivered message. Returns undefined for an empty or duplicate one. */
  message(delivery: unknown): ChatEntry | undefined {
    const entry = chatEntry(delivery, this.options.now());
    if (!entry || (entry.id !== undefined && this.history.some(({ id }) => id === entry.id)))
      return undefined;
    this.#setHistory([...this.history, entry].slice(-MAX_MESSAGES));
    return entry;
  }

  clear(): void {
    this.#setHistory([]);
  }

  /** Expires the preview. Call it every frame. */
  update(): void {
    if (this.open) return;
    const oldest = this.options.now() - PREVIEW_MS;
    const recent = this.options.canPreview()
      ? this.history.slice(-PREVIEW_MESSAGES).filter(({ receivedAt }) => receivedAt > oldest)
      : [];
    if (recent.length === this.preview.length && recent.every((entry, n) => entry === this.preview[n]))
      return;
    this.preview = recent;
    this.notify();
  }

  #setHistory(history: readonly ChatEntry[]): void {
    this.history = history;
    if (this.open) this.notify();
    else this.update();
  }

  async #send(channelId: string, text: string): Promise<SendReply> {
    const handle = this.#handle;
    this.#waiting = handle;
    try {
      const reply = this.options.send(channelId, text);
      // Whoever runs on needs the keys before a server replies. Commands may have something to show.
      if (reply instanceof Promise && !text.startsWith('/')) this.hide('sent');
      return await reply;
    } catch (failure) {
      return { ok: false, error: reasonOf(failure) };
    } finally {
      if (this.#waiting === handle) this.#waiting = undefined;
    }
  }

  /** Tells a player who has closed the panel, without taking the keys again. */
  #keepUnsent(channel: string, text: string, error = 'No answer'): void {
    if (!this.options.canPreview()) return;
    if (!this.open) this.draft = text;
    this.message({ channel, text: error, sender: { kind: 'system', name: 'Not sent' } });
  }
}
