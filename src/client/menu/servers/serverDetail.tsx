/*
 * Shows the selected server beside the list: a banner, its texts and facts, and the join button.
 * Everything is read from the browser's selection, which the browser renews after each scan, so
 * the panel follows the live player count. The keys in the markup replace elements when their
 * value changes: another address gives a section scrolled to its top, and another banner value
 * drops the image loaded for the last one.
 */
import { Fragment } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { isWebAddress } from '#session/servers/serverSummary.ts';
import type { BrowserProps } from './serverBrowser.ts';
import { isFull, pingText, type ServerRow } from './serverRows.ts';
import { LockIcon, ServerTags } from './serverTags.tsx';

/** Its characters can't spell a URL or a second declaration. */
const GRADIENT = /^linear-gradient\([a-z\d#\s,.%()]+\)$/i;
/** The game freezes while it decodes a larger image, however small the file is. */
const MAX_BANNER_PIXELS = 4096 * 4096;
const SOURCES = { lan: 'LAN', internet: 'Internet list', both: 'Internet list and LAN' };

/**
 * An empty label falls through to the raw id. A sample's address is made up, so it isn't shown as
 * one.
 */
const factsOf = (row: ServerRow): [label: string, value: string][] => [
  ['Map', row.mapLabel || row.map],
  ['Mode', row.modeLabel || row.mode],
  ['Players', `${row.players} / ${row.maxPlayers}`],
  ['Ping', pingText(row)],
  ['Password', row.password ? 'Required' : 'None'],
  ['Version', row.version || '—'],
  ['Listed on', row.sample ? 'Sample' : SOURCES[row.source]],
  ['Address', row.sample ? '— (sample listing)' : row.address],
];

export function ServerDetail({ browser, isConnecting }: BrowserProps & { readonly isConnecting: boolean }) {
  const row = browser.selected;
  if (!row) {
    return (
      <div class="server-detail empty">
        <div class="server-banner" />
        <p>Select a server to see its details. Double-click a server to join.</p>
      </div>
    );
  }
  // Covers the two cases in which `browser.join` does nothing, so the button is disabled exactly
  // where a click would have no effect. A full sample reads as a sample.
  const refusal = row.sample ? 'Sample listing' : isFull(row) ? 'Server full' : undefined;
  return (
    <div class="server-detail">
      <Banner key={row.banner} browser={browser} row={row} />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it. */}
      <section key={row.address} aria-label="Server details" tabIndex={0}>
        <div class="server-tags">
          <ServerTags row={row} />
          {row.password && (
            <small class="server-tag">
              <LockIcon />
              PASSWORD
            </small>
          )}
        </div>
        <h3>{row.name}</h3>
        <small>Ran by {row.owner || 'unknown'}</small>
        {row.motd && <q>{row.motd}</q>}
        {row.description && <p>{row.description}</p>}
        <dl>
          {factsOf(row).map(([label, value]) => (
            <Fragment key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </Fragment>
          ))}
        </dl>
      </section>
      <button
        key={refusal}
        type="button"
        class={refusal ? undefined : 'main'}
        disabled={refusal !== undefined || isConnecting}
        title={row.sample ? 'Sample servers are examples and cannot be joined.' : undefined}
        onClick={() => browser.join(row)}
      >
        {refusal ?? (isConnecting ? 'Connecting…' : 'Join server')}
      </button>
    </div>
  );
}

function Banner({ browser: { bridge }, row }: BrowserProps & { readonly row: ServerRow }) {
  const { banner, modeLabel, mode } = row;
  // Until a game server has answered there, the address could be any device's.
  const address = row.ping === undefined ? '' : row.address;
  // Stays empty until an image has passed the size check; until then the gradient or the plain
  // banner shows.
  const [image, setImage] = useState('');
  useEffect(() => {
    // A gradient or an empty banner isn't fetched.
    if (!isWebAddress(banner)) return;
    // It knows its size once it has loaded, but is decoded only when it is shown.
    const loader = new Image();
    // The handler is attached before `src` is set below. The limit is on the product of both
    // sides, 16,777,216 pixels: 8192 × 2048 just passes, 5000 × 4000 doesn't.
    loader.onload = () => {
      if (loader.naturalWidth * loader.naturalHeight <= MAX_BANNER_PIXELS) setImage(loader.src);
    };
    // Without `serverBanner` in the bridge the whole chain is skipped, and a failed fetch is
    // ignored: either way the banner merely stays without an image.
    bridge.serverBanner?.(banner, address).then(
      (url) => {
        loader.src = url;
      },
      () => {},
    );
  }, [bridge, banner, address]);
  // Just text that matches the gradient pattern reaches the style; any other banner value is left
  // out of it.
  return (
    <div class="server-banner" style={GRADIENT.test(banner) ? { backgroundImage: banner } : undefined}>
      {image && <img src={image} alt="" />}
      <strong>{modeLabel || mode}</strong>
    </div>
  );
}
