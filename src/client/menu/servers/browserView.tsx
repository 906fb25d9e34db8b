import { useLayoutEffect, useRef } from 'preact/hooks';
import { recordKeys } from '#core/plainData.ts';
import { Checkbox } from '../../ui/checkbox.tsx';
import type { BrowserProps, ServerBrowser } from './serverBrowser.ts';
import { ServerDetail } from './serverDetail.tsx';
import { ServerList } from './serverList.tsx';
import { FILTERS } from './serverRows.ts';

const TEXT_ENTRY = 'input:not([type="checkbox"]), textarea, select';

interface ViewProps extends BrowserProps {
  readonly isConnecting: boolean;
}

export function BrowserView({ browser, isConnecting }: ViewProps) {
  const root = useModeNavigation(browser);
  return (
    <section
      ref={root}
      id="discoveredServers"
      class="server-browser"
      aria-label="Server browser"
      tabIndex={-1}
    >
      <SideColumn browser={browser} isConnecting={isConnecting} />
      <ServerList browser={browser} />
      <ServerDetail browser={browser} isConnecting={isConnecting} />
    </section>
  );
}

/** Moves the focus into an opened mode and back to its tile, and leaves the mode on Escape or Backspace. */
function useModeNavigation(browser: ServerBrowser) {
  const { openMode } = browser;
  const root = useRef<HTMLElement>(null);
  const lastMode = useRef<string>(undefined);
  useLayoutEffect(() => {
    const closedMode = lastMode.current;
    lastMode.current = openMode;
    if (openMode === undefined) {
      if (closedMode === undefined) return;
      const tile = root.current?.querySelector<HTMLElement>(`[data-mode="${CSS.escape(closedMode)}"]`);
      (tile ?? root.current)?.focus();
      return;
    }
    root.current?.focus({ preventScroll: true });
    const onKeyDown = (event: KeyboardEvent): void => {
      if (event.key !== 'Escape' && event.key !== 'Backspace') return;
      if (event.target instanceof Element && event.target.matches(TEXT_ENTRY)) return;
      event.preventDefault();
      event.stopPropagation();
      browser.back();
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, [browser, openMode]);
  return root;
}

const SideColumn = ({ browser, isConnecting }: ViewProps) => (
  <div class="server-side">
    <div class="server-filters">
      <h2>BROWSE</h2>
      {recordKeys(FILTERS).map((filter) => (
        <button
          key={filter}
          type="button"
          data-filter={filter}
          aria-pressed={filter === browser.filter}
          onClick={() => browser.setFilter(filter)}
        >
          {FILTERS[filter].label} <small>{browser.shown(filter).length}</small>
        </button>
      ))}
    </div>
    <div class="server-actions">
      <h2>ACTIONS</h2>
      {/* Not `disabled` during a scan, which would drop the keyboard focus every few seconds. */}
      <button
        type="button"
        data-action="refresh-servers"
        disabled={!browser.canDiscover}
        aria-disabled={browser.scanning}
        onClick={() => void browser.scan(true)}
      >
        ⟳ Refresh
      </button>
      <button
        type="button"
        data-action="connect-address"
        onClick={() => browser.options.onConnectByAddress()}
      >
        Connect by address
      </button>
      {browser.bridge.newWindow && (
        <button type="button" data-action="new-game-window" onClick={() => void browser.openWindow()}>
          Open another window
        </button>
      )}
    </div>
    <label for="sampleServers">
      <Checkbox id="sampleServers" value={browser.samplesOn} onChange={(isOn) => browser.showSamples(isOn)} />
      Show sample servers (dev)
    </label>
    <p role="status">{isConnecting ? 'Connecting…' : browser.status}</p>
  </div>
);
