/*
 * Renders the one dialog that `workshop.dialog` names, so no two of them are open together. The
 * tool menu is a native dialog element opened by an effect, while help and the import report use
 * the shared Dialog component. None of them keeps an open flag of its own: closing is asked of the
 * workshop through closeDialog or closeToolMenu, and the next render drops the dialog. The tool
 * menu also hosts the library and properties panels that the page otherwise shows at its sides.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Dialog } from '#client/ui/dialog.tsx';
import { CheckField, SelectField } from '#studio/shared/forms/fields.tsx';
import { Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { moveKeys } from '#studio/shared/page/moveKeys.ts';
import type { PanelProps } from '../mapWorkshop.ts';
import { closeDialog, closeToolMenu } from '../tools/cursor.ts';
import { turnKeys } from '../tools/hints.ts';
import { SNAP_CHOICES, snapDescription } from '../tools/snapping.ts';
import { LibraryPanel } from './libraryPanel.tsx';
import { LightingDialog } from './lightingDialog.tsx';
import { PropertiesPanel } from './propertiesPanel.tsx';

/**
 * Tests the names one after another. With no dialog open, the last comparison gives false, which
 * Preact renders as nothing.
 */
export function OpenDialog({ workshop }: PanelProps) {
  if (workshop.dialog === 'tool-menu') return <ToolMenu workshop={workshop} />;
  if (workshop.dialog === 'lighting') return <LightingDialog workshop={workshop} />;
  if (workshop.dialog === 'help') return <Help workshop={workshop} />;
  return workshop.dialog === 'import-report' && <ImportReport workshop={workshop} />;
}

/**
 * The current tool decides the title and which of the two panels appear; a tool that lists both
 * gets the library first. The snap choice is written to the workshop inside `report`, while the
 * grid checkbox runs the same 'grid' action as the button in the tool rail.
 */
function ToolMenu({ workshop }: PanelProps) {
  const { menuTitle, menuPanels } = workshop.currentTool;
  const element = useRef<HTMLDialogElement>(null);
  // A layout effect runs once the element is in the page but before the browser paints, so the
  // menu is not missing for a frame. The empty dependency list opens it once per mount; later
  // redraws leave the open dialog and its focus alone.
  useLayoutEffect(() => {
    const dialog = element.current;
    // A dialog element stays hidden until it is opened. showModal, unlike the `open` attribute,
    // also adds the backdrop, makes the rest of the page inert and lets Escape raise the cancel
    // event handled below.
    dialog?.showModal();
    // Not a field, which would keep the Tab that closes the menu.
    dialog?.focus();
    // Uses the element captured above, because the ref may already be cleared when the cleanup
    // runs on unmount.
    return () => dialog?.close();
  }, []);
  // Escape makes the browser fire cancel and then close the element by itself. Preventing that
  // leaves the closing to the workshop; otherwise the element would be shut while
  // `workshop.dialog` still said 'tool-menu', and the menu would not open again without a new
  // mount.
  function cancel(event: Event): void {
    event.preventDefault();
    closeToolMenu(workshop);
  }
  return (
    <dialog
      ref={element}
      id="tool-menu"
      class="panel"
      tabIndex={-1}
      aria-labelledby="tool-menu-title"
      onCancel={cancel}
    >
      <header>
        <h1 id="tool-menu-title">Creator Tool · {menuTitle}</h1>
        <ActionButton do="close-tool-menu" />
      </header>
      <div class="placement-settings">
        <SelectField
          id="snap"
          label="Placement snap"
          options={SNAP_CHOICES}
          value={workshop.snap}
          onChange={(snap) => void workshop.report(() => Object.assign(workshop, { snap }))}
        />
        <Note id="snap-description">{snapDescription(workshop)}</Note>
        <CheckField
          id="show-grid"
          label="Show reference grid (visual only)"
          value={workshop.gridVisible}
          onChange={() => void workshop.run('grid')}
        />
      </div>
      <div id="tool-menu-content">
        {menuPanels.includes('library') && <LibraryPanel workshop={workshop} />}
        {menuPanels.includes('properties') && <PropertiesPanel workshop={workshop} />}
      </div>
      {/* The page's status line is behind the backdrop. */}
      <Note live error={workshop.failed}>
        {workshop.status}
      </Note>
    </dialog>
  );
}

/**
 * The turning and moving keys come from turnKeys and moveKeys; the other keys are written out here
 * and need changing by hand when a shortcut changes. The explicit space expressions at line ends
 * are needed, since JSX drops whitespace that contains a line break.
 */
const Help = ({ workshop }: PanelProps) => (
  <Dialog
    id="help"
    class="reading"
    title="Orrindel"
    onClose={() => closeDialog(workshop)}
    actions={<ActionButton do="close-help" class="main" />}
  >
    <p>
      Use the asset library and Spawn mode to build. Spawn and Gravity: wheel up/down raises/lowers the ghost,
      Alt + wheel adjusts 1 cm, {turnKeys()} rotates. The viewport shows the current height offset. Click
      places or commits; right click / Escape resets height without resetting Spawn rotation. Gravity moves a
      selected object to a clicked surface; exact values are in Properties. The Properties tool selects
      objects for their settings. The Terrain tool has soft brushes, textures, flat expansion and local water.
      Tab opens the current tool's settings.
    </p>
    <p>
      <kbd>Tab</kbd> opens the tool settings and <kbd>Esc</kbd> closes them. Right click or Enter world enters
      the world. <kbd>N</kbd> cycles walk, fly and noclip while authoring; <kbd>C</kbd> switches the camera
      view during a playtest. <kbd>G</kbd> opens the inventory, and <kbd>X</kbd> cycles the equipped tool's
      modes. <kbd>{moveKeys()}</kbd> move, the mouse looks and <kbd>Shift</kbd> speeds up. In fly and noclip,{' '}
      <kbd>Space</kbd> moves up and <kbd>C</kbd> moves down (Ctrl is reserved for shortcuts). In walk,{' '}
      <kbd>Space</kbd> jumps and <kbd>F</kbd> uses doors. <kbd>Esc</kbd> frees the cursor. <kbd>1</kbd>,{' '}
      <kbd>2</kbd> and <kbd>3</kbd> choose Spawn, Gravity and Terrain. Shift-click adds to the selection, and
      Group joins it; groups can be nested. A click selects the outermost group, a double-click steps in.{' '}
      <kbd>[</kbd> and <kbd>]</kbd> turn the spawn preview by 15° in Spawn; in Gravity they preview rotation;
      click commits, right click / Escape cancels. Editing has unlimited health and stamina.
    </p>
    <p>
      A playtest runs an installed compatible mode with its normal rules; Stop restores the map. Maps hold
      blocks, hinged doors, spawn markers and the props of installed asset packs. Search the library in the
      Tab menu. An addon's door prop becomes a working door with "Make this a working door"; try it with F
      while walking. Set-up authoring, the import of arbitrary models and portable bundles are still in
      development.
    </p>
  </Dialog>
);

/**
 * Prints the stored report as JSON indented by two spaces, whatever its shape. If the map has no
 * report, JSON.stringify gives undefined and the box stays empty.
 */
const ImportReport = ({ workshop }: PanelProps) => (
  <Dialog
    id="import-report"
    class="reading"
    title="Source map import report"
    onClose={() => closeDialog(workshop)}
    actions={<ActionButton do="close-import-report" class="main" />}
  >
    <p>This is an experimental geometry conversion. Review missing content before using the map.</p>
    {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it. */}
    <pre tabIndex={0}>{JSON.stringify(workshop.document.data.importReport, undefined, 2)}</pre>
  </Dialog>
);
