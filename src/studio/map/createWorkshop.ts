import type { Stage } from '#client/rendering/stage.ts';
import { CreatorTool } from '#content/documents/creatorTool.ts';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { RuntimeEditor } from '#simulation/editing/runtimeEditor.ts';
import type { RuntimeOptions } from '#simulation/editing/studioRuntime.ts';
import { prepareStudioWorld } from '#studio/shared/runtime/prepareStudioWorld.ts';
import { poseOf, type StudioRuntime, type StudioWorld, setPose } from '#studio/shared/runtime/studioWorld.ts';
import { mapActions } from './actions.ts';
import { blankMap } from './editing/blankMap.ts';
import { edit } from './editing/change.ts';
import { applyProperties, isDraftEdited } from './editing/properties.ts';
import { MapWorkshop } from './mapWorkshop.ts';
import { listPlaytestModes } from './playtest/playtest.ts';
import { GravityTool } from './tools/gravityTool.ts';
import { PropertiesTool } from './tools/propertiesTool.ts';
import { SpawnTool } from './tools/spawnTool.ts';
import { TerrainTool } from './tools/terrainTool.ts';
import { ViewportHelpers } from './viewport/viewportHelpers.ts';

/** A workshop over a blank map. It has no world until its editor is initialized. */
export function createWorkshop(stage: Stage): MapWorkshop {
  const created = new MapWorkshop({
    stage,
    createEditor: (workshop) =>
      new RuntimeEditor(blankMap(), {
        authorize: () => true,
        prepare: (document, options) => prepare(workshop, document, options),
      }),
    createTool: (workshop) =>
      new CreatorTool({
        allows: () => !workshop.testing && !workshop.working,
        execute(command) {
          const live = command.action === 'spawn' && ['block', 'prop'].includes(command.object.type);
          return edit(workshop, command, { live });
        },
      }),
    createMapTools: (workshop) => ({
      spawn: new SpawnTool(workshop),
      manipulate: new GravityTool(workshop),
      configure: new PropertiesTool(workshop),
      terrain: new TerrainTool(workshop),
    }),
  });
  created.actions = mapActions(created);
  created.drafts.add({
    label: 'the typed properties',
    isEdited: () => isDraftEdited(created),
    apply: () => applyProperties(created),
  });
  for (const event of ['worldReplaced', 'worldPatched'] as const)
    created.events.on(event, (world) => listPlaytestModes(created, world));
  followHelpers(created);
  return created;
}

/** Builds the next world, and carries the editing character's pose across a playtest. */
async function prepare(
  workshop: MapWorkshop,
  document: MapDocument,
  options: RuntimeOptions,
): Promise<StudioRuntime> {
  const current = workshop.editor.runtime;
  if (options.playtest !== undefined && current?.world.player) {
    workshop.authoringPose = poseOf(current.world.player);
  }
  const next = await prepareStudioWorld(workshop.stage, document, options, current);
  const endsPlaytest = options.playtest === undefined && current?.playtest !== undefined;
  if (endsPlaytest && workshop.authoringPose && next.world.player) {
    setPose(next.world.player, workshop.authoringPose);
  }
  return next;
}

/** Gives every new world its helpers, and keeps them in line with the document and the grid setting. */
function followHelpers(workshop: MapWorkshop): void {
  workshop.events.on('worldReplaced', (world) => rebuildHelpers(workshop, world));
  workshop.events.on('worldPatched', (world) => syncObjectHelpers(workshop, world));
  workshop.subscribe(() => showHelpers(workshop));
}

function rebuildHelpers(workshop: MapWorkshop, world: StudioWorld): void {
  workshop.helpers?.dispose();
  workshop.helpers = new ViewportHelpers();
  world.presentation.root.add(workshop.helpers);
  syncObjectHelpers(workshop, world);
}

function syncObjectHelpers({ helpers, document }: MapWorkshop, { map }: StudioWorld): void {
  helpers?.show(document.data, (x, z) => map.heightAt(x, z));
}

function showHelpers({ helpers, gridVisible, testing }: MapWorkshop): void {
  if (!helpers?.grid) return;
  helpers.grid.visible = gridVisible && !testing;
  helpers.markers.visible = !testing;
}
