/*
 * Sets up the page around two stores built together from the menu: a form that passes joins on,
 * and a browser that scans for servers and lists them. The browser reports a chosen row, or the
 * wish to type an address, through callbacks that call the form; the form gets no reference to the
 * browser. The component subscribes to both stores, so a change in either renders the page again.
 */
import { useLayoutEffect, useState } from 'preact/hooks';
import { useStore } from '../../ui/store.ts';
import { desktopBridge } from '../desktop/desktopBridge.ts';
import type { MenuProps, MenuState } from '../menuState.ts';
import { canResume } from '../navigation.ts';
import { Heading, Note, Section } from '../pageParts.tsx';
import { AddressForm } from './addressForm.tsx';
import { BrowserView } from './browserView.tsx';
import { JoinForm } from './joinForm.ts';
import { ServerBrowser } from './serverBrowser.ts';

const HOW_TO_JOIN =
  'Pick a game mode, choose a server and double-click to join. Start Server.cmd to host your own.';

function createPageState(menu: MenuState): { form: JoinForm; browser: ServerBrowser } {
  const form = new JoinForm(menu);
  // Servers choose the mode ids.
  const labels = new Map(Object.entries(menu.modes).map(([id, Mode]) => [id, Mode?.label]));
  const browser = new ServerBrowser({
    bridge: desktopBridge(),
    // An id without an installed mode gives undefined, and the list then falls back to the label
    // in the server's row, or to the id itself.
    modeLabel: (mode) => labels.get(mode),
    onJoin: (row) => void form.joinListed(row),
    onConnectByAddress: () => form.toggle(),
  });
  return { form, browser };
}

/** The Find Servers page. It scans for as long as it is mounted. */
export function JoinPage({ menu }: MenuProps) {
  // The initializer runs once per mount, so form and browser keep their state across renders.
  const [{ form, browser }] = useState(() => createPageState(menu));
  useStore(form);
  useStore(browser);
  useLayoutEffect(() => {
    // Disposal is final: a disposed browser ignores every later scan, so a new mount has to bring
    // a new browser.
    browser.start();
    return () => browser.dispose();
  }, [browser]);
  return (
    <div class="join-page">
      <Heading
        title="Join a server"
        text={canResume(menu) ? `${HOW_TO_JOIN} The paused session ends when you join.` : HOW_TO_JOIN}
      />
      <BrowserView browser={browser} isConnecting={form.isConnecting} />
      <AddressForm form={form} />
      {form.recent.length > 0 && (
        <Section title="Recent servers">
          <div class="launcher-row">
            {form.recent.map((address) => (
              <button key={address} type="button" onClick={() => form.pickRecent(address)}>
                {address}
              </button>
            ))}
          </div>
        </Section>
      )}
      <Note>
        {'Hosting: run "Start Server" in the game folder (settings in server/server.json). '}
        {
          "Players on your network use this computer's address; over the internet, forward the port on your router. "
        }
        See docs/MULTIPLAYER.md.
      </Note>
    </div>
  );
}
