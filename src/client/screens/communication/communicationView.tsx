import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import type { CommunicationPanel } from './communicationPanel.ts';

const REFRESH_MS = 1000;

interface Props {
  readonly panel: CommunicationPanel;
}

export const CommunicationView = ({ panel }: Props) => (panel.open ? <OpenDialog panel={panel} /> : null);

function OpenDialog({ panel }: Props) {
  const dialog = useRef<HTMLDialogElement>(null);
  const { page } = panel;
  useLayoutEffect(() => {
    const element = dialog.current;
    element?.showModal();
    return () => element?.close();
  }, []);
  return (
    <dialog
      ref={dialog}
      class="panel zb-blog-dialog communication-panel"
      aria-label="Communication and controls"
      // Escape goes through the screen manager, which closes one screen per press.
      onCancel={(event) => event.preventDefault()}
      onClose={({ currentTarget }) => currentTarget.isConnected && panel.close()}
    >
      <button type="button" onClick={() => panel.close()}>
        Close
      </button>
      {page === 'radio' && <Channels panel={panel} />}
      {page === 'help' && <Controls panel={panel} />}
      {page === 'scoreboard' && <Players panel={panel} />}
    </dialog>
  );
}

function Channels({ panel }: Props) {
  const { channels, channel } = panel.voice.state();
  return (
    <>
      <h1>Radio channels</h1>
      <div class="communication-channels">
        {channels.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            class={id === channel ? 'main' : ''}
            onClick={() => panel.chooseChannel(id)}
          >
            {id === channel ? `✓ ${label}` : label}
          </button>
        ))}
        {channels.length === 0 && <p>This mode has no radio channels.</p>}
      </div>
      <p>
        Equip the radio and hold primary action to transmit. Nearby speech uses your proximity-talk binding.
      </p>
    </>
  );
}

const Controls = ({ panel }: Props) => (
  <>
    <h1>Your controls</h1>
    <ul class="communication-controls">
      {panel.controls().map(({ keys, label }, index) => (
        <li key={index}>
          <b>{keys}</b> — {label}
        </li>
      ))}
    </ul>
    <p>
      Scroll cycles equipment except when a tool uses it for object distance. Customize bindings in Settings.
    </p>
  </>
);

function Players({ panel }: Props) {
  const [, redraw] = useState(0);
  // The round goes on behind the dialog.
  useEffect(() => {
    const timer = setInterval(() => redraw((count) => count + 1), REFRESH_MS);
    return () => clearInterval(timer);
  }, []);
  return (
    <>
      <h1>Players</h1>
      {panel.score && <p class="communication-score">{panel.score}</p>}
      <ul>
        {panel.players().map(({ id, name, score, ping }) => (
          <li key={id}>
            {name}
            {score && <span> · {score}</span>}
            {ping !== undefined && <span> · {Math.round(ping)} ms</span>}
          </li>
        ))}
      </ul>
    </>
  );
}
