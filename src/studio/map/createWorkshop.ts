import type { Stage } from '#client/rendering/stage.ts';
import { CreatorTool } from '#content/documents/creatorTool.ts';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { RuntimeEditor } from '#simulation/editing/runtimeEditor.ts';
import type { RuntimeOptions } from '#simulation/editing/studioRuntime.ts';
import { prepareStudioWorld } from '#studio/shared/runtime/prepareStudioWorld.ts';
import { poseOf, type StudioRuntime, setPose } from '#studio/shared/runtime/studioWorld.ts';
import { mapActions } from './actions.ts';
import { blankMap } from './editing/blankMap.ts';
import { edit } from './editing/change.ts';
import { MapWorkshop } from './mapWorkshop.ts';
import { listPlaytestModes } from './playtest/playtest.ts';
import { createMapTools } from './tools/mapTools.ts';
import { followHelpers } from './viewport/followHelpers.ts';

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
    createMapTools,
  });
  created.actions = mapActions(created);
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
