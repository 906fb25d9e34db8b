import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { arrowCyclesText } from '#session/chat/input/wheelOwner.ts';
import { WheelNotches } from '../../input/wheelNotches.ts';
import { useFieldText } from '../../ui/useFieldText.ts';
import type { ChatEntry } from './chatEntry.ts';
import type { ChatPanel } from './chatPanel.ts';

const MAX_MESSAGE_LENGTH = 240;
/** The history follows new messages while it is scrolled to within this distance of its end. */
const FOLLOW_PIXELS = 4;

export function ChatView({ panel }: { readonly panel: ChatPanel }) {
  const { open, note } = panel;
  const entries = open ? panel.history : panel.preview;
  const history = useRef<HTMLDivElement>(null);
  const log = history.current;
  const wasAtEnd = !log || log.scrollHeight - log.scrollTop - log.clientHeight <= FOLLOW_PIXELS;
  useLayoutEffect(() => {
    if (wasAtEnd || !open) history.current?.scrollTo(0, history.current.scrollHeight);
  }, [entries, open]);
  return (
    <section
      id="chat-panel"
      class={open ? 'chat-panel' : 'chat-panel chat-passive'}
      aria-label="Text chat"
      hidden={!open && entries.length === 0}
      onMouseDown={keepFocus}
    >
      <div
        ref={history}
        class="chat-history"
        role="log"
        aria-live="polite"
        tabIndex={open ? 0 : undefined}
        onMouseUp={() => getSelection()?.isCollapsed && panel.show()}
      >
        {entries.length === 0 && <p class="chat-empty">No messages yet. Type one and press Enter.</p>}
        {entries.map((entry) => (
          <Row key={entry} entry={entry} panel={panel} />
        ))}
      </div>
      {open && <SendForm panel={panel} />}
      <p class="chat-note" role="status" hidden={!open || !note}>
        {note}
      </p>
    </section>
  );
}

/** Whoever clicks a button or an edge of the panel types on. */
function keepFocus(event: MouseEvent): void {
  if (!(event.target as Element).closest('input, .chat-history')) event.preventDefault();
}

function Row({ entry, panel }: { readonly entry: ChatEntry; readonly panel: ChatPanel }) {
  const { now, channelLabel } = panel.options;
  // The fade restarts whenever the panel closes; it has to continue from the message's age at that moment.
  const [fade] = useState({ open: true, ageMs: 0 });
  if (fade.open && !panel.open) fade.ageMs = now() - entry.receivedAt;
  fade.open = panel.open;
  return (
    <p
      class={entry.system ? 'chat-row chat-system' : 'chat-row'}
      style={{ animationDelay: `${-fade.ageMs}ms` }}
    >
      <small>{entry.label || channelLabel(entry.channel)}</small> <b>{entry.name}: </b>
      {/* Players write in any language, the game in English. */}
      <bdi dir={entry.system ? 'ltr' : 'auto'}>{entry.text}</bdi>
    </p>
  );
}

function SendForm({ panel }: { readonly panel: ChatPanel }) {
  const { input } = panel;
  const [notches] = useState(() => new WheelNotches());
  const { id, label } = panel.current();
  const cannotCycle = panel.options.destinations().length < 2;
  // At once: where frames are slow, a timer would come after the first letters.
  useLayoutEffect(() => input.current?.focus(), [panel.focusRequests]);
  useFieldText(input, panel.draft);
  // What the server refused is back in the input: Enter sends it again, and typing replaces it.
  useLayoutEffect(() => input.current?.setSelectionRange(0, panel.draft.length), []);

  function onKeyDown(event: KeyboardEvent): void {
    // Holding the key that opened the panel must not submit it.
    if (event.key === 'Enter' && event.repeat) event.preventDefault();
    if (!arrowCyclesText(panel.draft) || (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight')) return;
    event.preventDefault();
    panel.cycle(event.key === 'ArrowLeft' ? -1 : 1);
  }
  const cycleButton = (text: string, name: string, delta: number) => (
    <button
      type="button"
      class="chat-cycle"
      aria-label={name}
      disabled={cannotCycle}
      onClick={() => panel.cycle(delta)}
    >
      {text}
    </button>
  );
  return (
    <form
      class="chat-entry"
      onSubmit={(event) => {
        event.preventDefault();
        void panel.submit();
      }}
      onWheel={(event) => {
        event.preventDefault();
        event.stopPropagation();
        const notch = notches.add(event);
        if (notch !== 0) panel.cycle(notch);
      }}
    >
      {cycleButton('‹', 'Previous chat channel', -1)}
      <span class="chat-destination">{id === undefined ? 'Chat unavailable' : `To: ${label}`}</span>
      {cycleButton('›', 'Next chat channel', 1)}
      <input
        ref={input}
        type="text"
        dir="auto"
        maxLength={MAX_MESSAGE_LENGTH}
        autocomplete="off"
        aria-label="Chat message"
        placeholder="Message, or /help"
        disabled={id === undefined}
        onInput={(event) => panel.setDraft(event.currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <button type="submit" class="main">
        Send
      </button>
    </form>
  );
}
