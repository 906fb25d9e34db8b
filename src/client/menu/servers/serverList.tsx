// The server browser's main column: the modes as tiles, or one mode's servers as a table.
import { ChevronRight } from 'lucide';
import { recordKeys } from '#core/plainData.ts';
import { Icon } from '../../ui/icon.tsx';
import type { BrowserProps } from './serverBrowser.ts';
import {
  COLUMNS,
  countText,
  groupByMode,
  isFull,
  type ModeGroup,
  modeGroup,
  pingText,
  type ServerRow,
  sortServers,
  totalPlayers,
} from './serverRows.ts';
import { LockIcon, ServerTags } from './serverTags.tsx';

/** Milliseconds above which a ping is marked. */
const PING = { middling: 60, bad: 110 };

/**
 * Derives everything from the browser's state on each render: the filter is applied first, then
 * the rows are grouped, and sorting comes last and only for an open mode.
 */
export function ServerList({ browser }: BrowserProps) {
  const { openMode, options } = browser;
  const rows = browser.shown();
  // An open mode gets a group even when the filter leaves it no rows, so its label and the way
  // back remain on screen.
  const open = openMode === undefined ? undefined : modeGroup(rows, openMode, options.modeLabel);
  // Wrapping the open group in an array lets `totalPlayers` below count one mode or all of them
  // with the same call.
  const groups = open ? [open] : groupByMode(rows, options.modeLabel);
  const count = open ? countText(open.servers.length, 'server') : countText(groups.length, 'mode');
  // Before the first finished scan an empty list proves nothing, so the text says that the search
  // is still running.
  const noModesText = browser.isSettled ? 'No servers match this filter.' : 'Looking for servers…';
  return (
    <div class="server-main">
      <div class="server-breadcrumb">
        {open && (
          <button type="button" data-action="back-to-modes" onClick={() => browser.back()}>
            ← Back
          </button>
        )}
        <button type="button" class="server-root" disabled={!open} onClick={() => browser.back()}>
          All modes
        </button>
        {open && <strong>/ {open.label}</strong>}
        <small>
          {count} · {totalPlayers(groups)} playing
        </small>
      </div>
      {open && <ColumnHeaders browser={browser} />}
      {/* The key makes a new element for each mode, which starts scrolled to its top. */}
      <div key={openMode} id="serverList" class="server-list">
        {open
          ? sortServers(open.servers, browser.sort).map((row) => (
              <Row key={row.address} browser={browser} row={row} />
            ))
          : groups.map((group) => <ModeTile key={group.mode} browser={browser} group={group} />)}
        {open?.servers.length === 0 && <p>No servers for this mode match the filter.</p>}
        {groups.length === 0 && <p>{noModesText}</p>}
      </div>
    </div>
  );
}

/**
 * A group must hold at least one server. Those from `groupByMode` do, because it takes its modes
 * from the rows themselves.
 */
function ModeTile({ browser, group }: BrowserProps & { readonly group: ModeGroup }) {
  const { mode, label, servers, players } = group;
  // Without a start value `reduce` would throw on an empty list. The strict comparison keeps the
  // earlier row when two have equally many players.
  const top = servers.reduce((best, row) => (row.players > best.players ? row : best));
  // Destructuring takes the first whole code point, so an emoji at the start isn't cut in half.
  // The question mark is for an empty label.
  const [initial = '?'] = label;
  return (
    <button type="button" class="server-mode" data-mode={mode} onClick={() => browser.open(mode)}>
      <span class="server-initial" aria-hidden="true">
        {initial.toUpperCase()}
      </span>
      <span>
        <strong>{label}</strong>
        <small>
          {top.sample ? 'Sample' : 'Top'}: {top.name}
        </small>
      </span>
      <span>
        <strong>{countText(servers.length, 'server')}</strong>
        <small>{players} playing</small>
      </span>
      <Icon icon={ChevronRight} />
    </button>
  );
}

/**
 * The arrow appears on the sorted column alone; another click on that column reverses the
 * direction, as `sortBy` decides.
 */
const ColumnHeaders = ({ browser }: BrowserProps) => (
  <div class="server-columns">
    {recordKeys(COLUMNS).map((key) => (
      <button
        key={key}
        type="button"
        data-sort={key}
        aria-pressed={key === browser.sort.key}
        onClick={() => browser.sortBy(key)}
      >
        {COLUMNS[key].label}
        {key === browser.sort.key && (browser.sort.dir > 0 ? ' ▲' : ' ▼')}
      </button>
    ))}
  </div>
);

/**
 * Both limits are exclusive: 60 is still good, 61 to 110 is middling, and 111 is bad.
 */
function pingGrade({ ping }: ServerRow): string | undefined {
  // An unknown ping is neither good nor bad, so its dash gets no class.
  if (ping === undefined) return undefined;
  return ping > PING.bad ? 'bad' : ping > PING.middling ? 'middling' : 'good';
}

/**
 * A single click selects and a double click joins. `detail` counts the clicks, so the second click
 * of a pair doesn't select, and the double click joins only if the first one selected this same
 * address. Activation by the space bar has a count of 0 and therefore selects.
 */
function Row({ browser, row }: BrowserProps & { readonly row: ServerRow }) {
  const { address, name, owner, players, maxPlayers } = row;
  return (
    <button
      type="button"
      class="server-row"
      data-address={address}
      aria-pressed={address === browser.selected?.address}
      // Both clicks must hit this row: the first may have opened the mode, or the list may have been re-sorted.
      onClick={({ detail }) => detail < 2 && browser.select(row)}
      onDblClick={() => address === browser.selected?.address && browser.join(row)}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return;
        // Stops the click that Enter would otherwise trigger on a button, since the row is
        // selected here already.
        event.preventDefault();
        browser.select(row);
        // Samples and full servers are ignored by `join`, so Enter on them just selects.
        browser.join(row);
      }}
    >
      <span class="server-name" title={name}>
        <span>
          {row.password && <LockIcon />}
          {name}
        </span>
        <ServerTags row={row} />
      </span>
      <span>{owner || '—'}</span>
      <span class={isFull(row) ? 'full' : undefined}>
        {players}/{maxPlayers}
      </span>
      <span class={pingGrade(row)}>{pingText(row)}</span>
    </button>
  );
}
