import { useLayoutEffect, useRef } from 'preact/hooks';
import { trapTab } from '../../ui/focus.ts';
import { useFieldText } from '../../ui/useFieldText.ts';
import { isAuthLine, MAX_LINE_LENGTH } from './consoleHistory.ts';
import type { DeveloperConsole } from './developerConsole.ts';

interface Props {
  readonly panel: DeveloperConsole;
}

export function ConsoleView({ panel }: Props) {
  function onKeyDown(event: KeyboardEvent): void {
    event.stopPropagation();
    if (event.key === 'Escape') panel.hide();
    else trapTab(event);
  }
  return (
    <section
      id="developerConsole"
      role="dialog"
      aria-modal="true"
      aria-label="Developer console"
      hidden={!panel.open}
      tabIndex={-1}
      onKeyDown={onKeyDown}
    >
      {panel.open && (
        <>
          <header>
            <h2>Console</h2>
            <input
              type="search"
              placeholder="Filter output"
              aria-label="Filter console output"
              value={panel.filter}
              onInput={(event) => panel.setFilter(event.currentTarget.value)}
            />
            <button type="button" onClick={() => panel.clear()}>
              Clear
            </button>
            <button type="button" onClick={() => panel.hide()}>
              Close
            </button>
          </header>
          <Output panel={panel} />
          <Suggestions panel={panel} />
          <CommandLine panel={panel} />
        </>
      )}
    </section>
  );
}

function Output({ panel }: Props) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(
    () => element.current?.scrollTo(0, element.current.scrollHeight),
    [panel.rows, panel.filter, panel.matches.length],
  );
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a scroll container must be reachable by keyboard.
    <div ref={element} class="console-output" role="log" aria-live="polite" tabIndex={0}>
      {panel.visibleRows.map((row) => (
        <p key={row} class={row.error ? 'console-error' : undefined}>
          {row.text}
        </p>
      ))}
    </div>
  );
}

function Suggestions({ panel }: Props) {
  const { matches } = panel;
  return (
    <fieldset class="console-suggestions" aria-label="Command suggestions" hidden={matches.length === 0}>
      {matches.map(({ id, usage, description, allowed, permission }) => (
        <button key={id} type="button" onClick={() => panel.choose(id)}>
          <b>{usage}</b> — {description}
          {!allowed && ` [${permission}]`}
        </button>
      ))}
    </fieldset>
  );
}

function CommandLine({ panel }: Props) {
  const { input } = panel;
  useFieldText(input, panel.line);
  useLayoutEffect(() => input.current?.focus(), [panel.focusRequests]);
  function onKeyDown(event: KeyboardEvent): void {
    const [suggestion] = panel.matches;
    if (event.key === 'ArrowUp' || event.key === 'ArrowDown') panel.recall(event.key === 'ArrowUp' ? -1 : 1);
    else if (event.key === 'Tab' && !event.shiftKey && suggestion) panel.choose(suggestion.id);
    else return;
    event.preventDefault();
  }
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        void panel.submit();
      }}
    >
      <input
        ref={input}
        // The element's types know each `type` only as a literal.
        type={(isAuthLine(panel.line) ? 'password' : 'text') as 'text'}
        placeholder="Type help to begin"
        aria-label="Console command"
        maxLength={MAX_LINE_LENGTH}
        autocomplete="off"
        autocapitalize="off"
        autocorrect="off"
        spellcheck={false}
        onInput={(event) => panel.setLine(event.currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <button type="submit" class="main" disabled={panel.running}>
        Run
      </button>
    </form>
  );
}
