import { Crosshair, Trash2, Undo2, Upload } from 'lucide';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { keyName } from '../../bindings/keyNames.ts';
import { trapTab } from '../../ui/focus.ts';
import { Icon } from '../../ui/icon.tsx';
import { ContentGrid } from '../contentGrid/contentGrid.tsx';
import type { GridMetrics } from '../contentGrid/gridLayout.ts';
import { Filters, SpawnOptionsRow } from './filterRows.tsx';
import { GravitySettings } from './gravitySettings.tsx';
import type { SpawnMenu } from './spawnMenu.ts';
import type { ViewProps } from './viewProps.ts';

const GRID: GridMetrics = { minTileWidth: 155, tileHeight: 180, headingHeight: 32, gap: 8 };
const SERVER_POLL_MS = 100;

/** Stays mounted while the menu is closed, so that it keeps its pictures and scroll position. */
export function SpawnMenuView(props: ViewProps) {
  const { menu, content } = props;
  const { isGravity } = content;
  const card = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    // On a touch screen, focusing the search would cover the tiles with the keyboard.
    const first = document.body.matches('.touch-game') ? '.spawn-close' : '[name="action"], [name="search"]';
    const control = menu.open && card.current?.querySelector<HTMLElement>(first);
    if (!control) return;
    control.focus();
    // What is typed next replaces the last search.
    if (control instanceof HTMLInputElement) control.select();
  }, [menu.open, isGravity]);
  useLayoutEffect(() => {
    if (!menu.open || !menu.world.remote) return;
    const timer = setInterval(() => menu.refresh(), SERVER_POLL_MS);
    return () => clearInterval(timer);
  }, [menu.open]);
  return (
    <div id="spawn-menu" class="screen-overlay" hidden={!menu.open}>
      <div ref={card} class="panel" role="dialog" aria-labelledby="spawn-title" onKeyDown={trapTab}>
        <header>
          <h1 id="spawn-title">{isGravity ? 'Gravity tool' : 'Spawn menu'}</h1>
          <p>
            {isGravity
              ? 'Choose how to move or connect your objects below.'
              : 'Choose an item, then aim and click to place it.'}
          </p>
          <button type="button" class="spawn-close" onClick={() => menu.close()}>
            Close · {content.closeKeys}
          </button>
        </header>
        {!isGravity && <Filters {...props} />}
        {!isGravity && <SpawnOptionsRow {...props} />}
        {isGravity && <GravitySettings {...props} />}
        <ContentGrid
          label="Content"
          hidden={isGravity}
          groups={content.groups}
          metrics={GRID}
          empty="No matching content. Clear filters to show all packs and categories."
          selected={content.status.selected}
          filterKey={JSON.stringify([menu.pack, menu.search, ...menu.categories])}
          tooltip={({ description, label }) => description || label}
          onChoose={({ id }) => menu.choose(id)}
        >
          {({ label, category }) => (
            <>
              <span class="spawn-label">{label}</span>
              <small>{category}</small>
            </>
          )}
        </ContentGrid>
        <Footer {...props} />
      </div>
    </div>
  );
}

const Footer = ({ menu, content: { isGravity, message, status } }: ViewProps) => (
  <footer>
    <button type="button" class="main" hidden={isGravity} onClick={() => menu.run('free.place')}>
      <Icon icon={Crosshair} />
      Place selected at crosshair
    </button>
    <button type="button" onClick={() => menu.run('free.undo')}>
      <Icon icon={Undo2} />
      Undo · {keyName('KeyZ')}
    </button>
    <CleanUpButtons menu={menu} spawned={status.spawned} />
    {!isGravity && <ImportButton menu={menu} />}
    <p role="status">{message}</p>
  </footer>
);

function CleanUpButtons({
  menu,
  spawned,
}: {
  readonly menu: SpawnMenu;
  readonly spawned?: number | undefined;
}) {
  if (!menu.asksToCleanUp) {
    return (
      <button type="button" onClick={() => menu.cleanUp()}>
        <Icon icon={Trash2} />
        Clean up my spawns
      </button>
    );
  }
  return (
    <>
      {/* First, where the second click of a double click lands. */}
      <button key="keep" type="button" onClick={() => menu.keepSpawns()}>
        Keep my spawns
      </button>
      <button key="remove" type="button" onClick={() => menu.cleanUp()}>
        <Icon icon={Trash2} />
        {`Remove all my spawns (${spawned})`}
      </button>
    </>
  );
}

function ImportButton({ menu }: { readonly menu: SpawnMenu }) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <button type="button" class="spawn-import" onClick={() => chooser.current?.click()}>
        <Icon icon={Upload} />
        Import character GLB
      </button>
      <input
        ref={chooser}
        type="file"
        accept=".glb"
        hidden
        onChange={({ currentTarget }) => {
          const file = currentTarget.files?.[0];
          // Lets the player choose the same file again.
          currentTarget.value = '';
          if (file) void menu.importModel(file);
        }}
      />
    </>
  );
}
