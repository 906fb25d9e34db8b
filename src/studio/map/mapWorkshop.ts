// The state of the Map Workshop. The other modules are functions that take it as their first argument, and components
// that draw it: after writing to a field, call `redraw`.
import type { Stage } from '#client/rendering/stage.ts';
import type { InventoryScreen } from '#client/screens/inventory/inventoryScreen.ts';
import type { CreatorMode, CreatorTool } from '#content/documents/creatorTool.ts';
import type { EditorActions } from '#content/documents/editorCommand.ts';
import type { MapDocument, MapObject, Shared } from '#content/documents/mapDocument.ts';
import { Events } from '#core/events.ts';
import type { MovementMode } from '#game/sandbox/workflow/authoringMotion.ts';
import { Vector2 } from '#scene/three.ts';
import type { RuntimeEditor } from '#simulation/editing/runtimeEditor.ts';
import { BUSY_REASON, StudioPage } from '#studio/shared/page/studioPage.ts';
import type { Pose, StudioRuntime, StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { MapTool, MapTools } from './tools/mapTool.ts';
import { NO_FILTER } from './view/libraryFilter.ts';
import type { ViewportHelpers } from './viewport/viewportHelpers.ts';

export const UNTITLED = 'Untitled.zbm';

export type PlacedObject = Shared<MapObject>;

/** The fields of the terrain settings that act on the whole map. Lengths are in metres. */
export interface LandFields {
  textureScale: number;
  edge: 'all' | 'west' | 'east' | 'north' | 'south';
  distance: number;
  /** The size fields as typed; they show the map's size again once the document changes. */
  typedSize?: { readonly width: number; readonly length: number; readonly document: Shared<MapDocument> };
}

export interface PanelProps {
  readonly workshop: MapWorkshop;
}

export interface PlaytestMode {
  readonly id: string;
  readonly label: string;
  /** What it needs and the map lacks. */
  readonly missing: readonly string[];
}

interface WorkshopEvents {
  /** An operation has left another world active. */
  worldReplaced: StudioWorld;
  /** An operation has ended with the same world, which it may have patched. */
  worldPatched: StudioWorld;
}

/** Hands the tools' commands to the editor. */
type MapCreatorTool = CreatorTool<Pick<EditorActions, CreatorMode>, Promise<unknown>>;

interface WorkshopParts {
  readonly stage: Stage;
  readonly createEditor: (workshop: MapWorkshop) => RuntimeEditor<StudioRuntime>;
  readonly createTool: (workshop: MapWorkshop) => MapCreatorTool;
  readonly createMapTools: (workshop: MapWorkshop) => MapTools;
}

export class MapWorkshop extends StudioPage {
  readonly stage: Stage;
  readonly editor: RuntimeEditor<StudioRuntime>;
  /** Has the current mode, and executes the tools' commands where the mode is allowed. */
  readonly tool: MapCreatorTool;
  readonly tools: MapTools;
  readonly events = new Events<WorkshopEvents>();

  /** The file name shown for the document. */
  name = UNTITLED;
  /** An operation of `change` runs; during a live one, the world is still stepped and drawn. */
  uiBusy = false;
  liveEditing = false;
  movement: MovementMode = 'noclip';
  /** Where the editing character stood when the playtest started. */
  authoringPose: Pose | undefined;
  playtestModes: readonly PlaytestMode[] = [];
  /** The id of the mode chosen for playtests; empty if none can run. */
  playtestMode = '';

  /** The id of the clicked object. */
  selected: string | undefined;
  /** The group that the selection acts on as a whole. */
  scope: string | undefined;
  /** The units added with Shift, in that order. */
  readonly picks = new Set<string>();
  /** The fields of the Rotate and Scale sections. */
  rotateDegrees = 90;
  scaleFactor = 1.5;

  libraryFilter = NO_FILTER;
  /** "auto", or a step in metres. */
  snap = 'auto';
  /** The mouse position in the viewport, −1 to 1 with y up. */
  readonly pointer = new Vector2();

  readonly land: LandFields = { textureScale: 4, edge: 'all', distance: 16 };

  gridVisible = true;
  /**
   * The editing aids in the active world's scene: the grid, the markers' wireframes and the named previews. Picking
   * tests the document's boxes directly, so no other object needs a proxy mesh.
   */
  helpers: ViewportHelpers | undefined;
  sidePanels = false;
  /** Made for the first world, and moved to each later one. */
  inventory: InventoryScreen | undefined;
  /** The open modal dialog. */
  dialog: 'tool-menu' | 'help' | 'lighting' | 'import-report' | undefined;
  /** Start the actions that wait for the running operation. */
  readonly #waiting: (() => void)[] = [];

  constructor({ stage, createEditor, createTool, createMapTools }: WorkshopParts) {
    super('Starting Studio…');
    this.stage = stage;
    this.editor = createEditor(this);
    this.tool = createTool(this);
    this.tools = createMapTools(this);
  }

  /** Immutable: every edit replaces it, and shares what it did not touch. */
  get document(): Shared<MapDocument> {
    return this.editor.document;
  }

  get currentTool(): MapTool {
    return this.tools[this.tool.mode];
  }

  /** Undefined until the first world is built. */
  get world(): StudioWorld | undefined {
    return this.editor.runtime?.world;
  }

  get testing(): boolean {
    return this.editor.testing;
  }

  /** Whether an operation runs. */
  get working(): boolean {
    return this.uiBusy || this.editor.busy;
  }

  /** Also logs the failure. */
  override report(operation: () => unknown): Promise<void> {
    return super.report(async () => {
      try {
        await operation();
      } catch (failure) {
        console.warn(failure);
        throw failure;
      }
    });
  }

  /** Without the enabling rules and the page's busy guard: the action's own checks, and `change`, say why not. */
  override run(name: string): Promise<void> {
    return this.report(() => this.action(name)?.run());
  }

  /** Like `run`, but an action that comes during an operation waits for its turn, so that no key press is lost. */
  async runInTurn(name: string): Promise<void> {
    const { testing } = this;
    if (this.working || this.#waiting.length > 0)
      await new Promise<void>((start) => this.#waiting.push(start));
    // A key that was pressed before a playtest began is not meant for it.
    if (testing === this.testing || !super.why(name)) await this.run(name);
    this.startWaiting();
  }

  /** Starts the next waiting action, after whoever awaits the operation that has just ended. */
  startWaiting(): void {
    setTimeout(() => {
      if (!this.working) this.#waiting.shift()?.();
    });
  }

  override why(name: string): string | undefined {
    return this.working ? BUSY_REASON : super.why(name);
  }
}
