/*
 * Lays out the map editor: menus, side panels, the viewport with its overlays, and the open
 * dialog. Nearly everything is read from the workshop on render, and `testing` switches the
 * viewport between its editing and playtest controls. The death screen and the text readouts
 * subscribe to stores of their own, so their updates do not need a render of the whole page.
 */
import { input } from '#client/input/deviceInput.ts';
import { DeathView } from '#client/screens/death/deathView.tsx';
import { ElementHost } from '#client/ui/elementHost.tsx';
import { useStore } from '#client/ui/store.ts';
import { CREATOR_MODES } from '#content/documents/creatorTool.ts';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { Frame } from '#studio/shared/page/frame.tsx';
import type { UnsavedState } from '#studio/shared/project/unsavedState.ts';
import { type Viewport, ViewportPane } from '#studio/shared/viewport/viewport.tsx';
import type { MapWorkshop } from '../mapWorkshop.ts';
import type { GameScreens } from '../playtest/gameScreens.tsx';
import { viewportHint, viewportLabel } from '../tools/hints.ts';
import type { Readouts } from '../viewport/readouts.ts';
import { OpenDialog } from './dialogs.tsx';
import { LibraryPanel } from './libraryPanel.tsx';
import { mapMenus } from './menus.tsx';
import { PropertiesPanel } from './propertiesPanel.tsx';

interface Props {
  readonly workshop: MapWorkshop;
  readonly unsaved: UnsavedState;
  readonly viewport: Viewport;
  readonly readouts: Readouts;
  readonly screens: GameScreens;
}

/**
 * Each inner list is one block of buttons in the rail, made of action names. The first name of a
 * block is also its key, so no two blocks may start with the same action.
 */
const TOOL_RAIL = [CREATOR_MODES, ['walk', 'fly', 'noclip'], ['undo', 'redo'], ['grid', 'panels']];

export function MapPage({ workshop, unsaved, viewport, readouts, screens }: Props) {
  const { testing, name } = workshop;
  // The tool menu can show the same panels, and their elements have fixed ids such as "library".
  // Hiding the side panels while the menu is open keeps those ids unique in the page.
  const showsPanels = workshop.sidePanels && workshop.dialog !== 'tool-menu';
  // During a playtest the tool rail and the tool menu button go, and Play becomes Stop. The
  // next-step buttons are hidden while the input is locked. The busy overlay shows only when the
  // workshop is working and not live editing, so live edits do not cover the viewport.
  return (
    <Frame
      title="Map Workshop"
      name={unsaved.dirty ? `● ${name}` : name}
      menus={mapMenus(workshop)}
      statusId="status"
      footer={<Readout id="coordinates" readouts={readouts} text="coordinates" />}
    >
      {showsPanels && <LibraryPanel workshop={workshop} />}
      <ViewportPane viewport={viewport} id="viewport" label="Map viewport">
        <ElementHost element={screens.root} />
        <DeathScreen screens={screens} />
        <span id="crosshair" aria-hidden="true" class={input.locked ? '' : 'idle'}>
          +
        </span>
        <div class="viewport-label top">
          <b id="viewport-label">{viewportLabel(workshop)}</b>
          {testing && <Readout id="test-status" readouts={readouts} text="testStatus" />}
        </div>
        {!testing && (
          <div class="tool-rail" role="toolbar" aria-label="Tools" aria-orientation="vertical">
            {TOOL_RAIL.map((names) => (
              <div key={names[0]} class="viewport-tools">
                {names.map((action) => (
                  <ActionButton key={action} do={action} iconOnly />
                ))}
              </div>
            ))}
          </div>
        )}
        <div class="viewport-tools next-steps" hidden={input.locked}>
          {!testing && <ActionButton do="tool-menu" hint />}
          <ActionButton do="enter" class="main" />
          <ActionButton do={testing ? 'stop' : 'play'} />
        </div>
        <p id="viewport-hint" class="viewport-label bottom">
          {viewportHint(workshop)}
        </p>
        <div id="busy" hidden={!workshop.working || workshop.liveEditing}>
          <span>Building map…</span>
        </div>
      </ViewportPane>
      {showsPanels && <PropertiesPanel workshop={workshop} />}
      <OpenDialog workshop={workshop} />
    </Frame>
  );
}

/**
 * A component of its own because useStore subscribes the component that calls it: a change in the
 * death store redraws this view and not the page.
 */
function DeathScreen({ screens: { death } }: Pick<Props, 'screens'>) {
  useStore(death);
  return <DeathView death={death} showsCause />;
}

/**
 * Shows one text from the readouts. Subscribing here rather than in MapPage keeps a change of
 * coordinates from redrawing the panels and the asset grid.
 */
function Readout({
  id,
  readouts,
  text,
}: Pick<Props, 'readouts'> & { id: string; text: 'coordinates' | 'testStatus' }) {
  useStore(readouts);
  return <span id={id}>{readouts[text]}</span>;
}
