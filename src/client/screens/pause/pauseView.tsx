import { Gamepad2, LogOut, Maximize, Play } from 'lucide';
import { Fragment } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { trapTab } from '../../ui/focus.ts';
import { Icon } from '../../ui/icon.tsx';
import { Tabs } from '../../ui/tabs.tsx';
import { PAUSE_TABS, type PauseMenu } from './pauseMenu.ts';
import { serverRows } from './serverRows.ts';

interface Props {
  readonly menu: PauseMenu;
}

export const PauseView = ({ menu }: Props) => (
  <div id="pause" class="screen-overlay" hidden={!menu.open}>
    {menu.open && <Card menu={menu} />}
  </div>
);

function Card({ menu }: Props) {
  const card = useRef<HTMLElement>(null);
  // The card rather than a button: a jump key that is still held must not press anything.
  useLayoutEffect(() => card.current?.focus(), []);
  return (
    <section
      ref={card}
      class="panel pause-card"
      role="dialog"
      aria-modal="true"
      aria-label="Paused"
      data-tab={menu.tab}
      tabIndex={-1}
      onKeyDown={trapTab}
    >
      <h1>Paused</h1>
      <Tabs
        class="pause-tabs"
        label="Pause menu"
        tabs={PAUSE_TABS}
        value={menu.tab}
        onChange={(tab) => menu.show(tab)}
      >
        {menu.tab === 'game' && <GameTab menu={menu} />}
        {menu.tab === 'settings' && <div id="pauseSettings">{menu.host.renderSettings()}</div>}
        {menu.tab === 'server' && <ServerTab menu={menu} />}
      </Tabs>
    </section>
  );
}

function GameTab({ menu }: Props) {
  const { host } = menu;
  return (
    <div id="pauseGame">
      <p id="pauseNote">
        {host.remote() ? 'The server keeps playing while this menu is open.' : 'Your session is paused.'}
      </p>
      <button id="resumeBtn" type="button" class="main" onClick={() => host.resume()}>
        <Icon icon={Play} />
        Resume game
      </button>
      <button
        id="fullscreenResumeBtn"
        type="button"
        hidden={!host.fullscreen}
        onClick={() => menu.resumeFullscreen()}
      >
        <Icon icon={Maximize} />
        Resume fullscreen
      </button>
      <p id="fullscreenStatus" role="status">
        {menu.fullscreenStatus}
      </p>
      <div id="pauseModeEntries">
        {menu.entries.map((entry) => {
          const reason = entry.reason ? String(entry.reason) : undefined;
          return (
            <Fragment key={entry.id}>
              <button
                type="button"
                disabled={Boolean(entry.disabled)}
                title={reason}
                onClick={() => menu.choose(entry)}
              >
                <Icon icon={Gamepad2} />
                {entry.key ? `${entry.label} · ${entry.key}` : entry.label}
              </button>
              {entry.disabled && reason ? <small>{reason}</small> : null}
            </Fragment>
          );
        })}
      </div>
      <button id="returnMenuBtn" type="button" onClick={() => host.leave()}>
        <Icon icon={LogOut} />
        {host.remote() ? 'Leave server' : 'Return to Menu'}
      </button>
    </div>
  );
}

const ServerTab = ({ menu: { host } }: Props) => (
  <div id="pauseServer">
    <dl class="pause-server">
      {serverRows(host.world, host.Mode(), host.remote()).map(([label, value], index) => (
        <div key={index}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
    {host.remote() ? (
      <small>Read-only: these are the server's settings (server/server.json on the host).</small>
    ) : (
      <button id="pauseEditSession" type="button" onClick={() => host.editSession()}>
        Change session settings (restarts the round)
      </button>
    )}
  </div>
);
