// Builds the worlds of the Studio: the Map Workshop's map, its playtests, and the other workshops' test rooms.
import { PlayerView } from '#client/camera/playerView.ts';
import { PlayerController } from '#client/controls/playerController.ts';
import { BrowserPresentation } from '#client/presentation/browserPresentation.ts';
import { awaitDoorVisuals } from '#client/presentation/visuals/doorVisual.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { savedPreferences } from '#client/settings/clientPreferences.ts';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { Disposal } from '#core/disposal.ts';
import { Guard } from '#core/guard.ts';
import { createOnMap } from '#game/createWorld.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import type { RuntimeOptions } from '#simulation/editing/studioRuntime.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import { documentSpots } from '#simulation/map/document/documentSpots.ts';
import { buildMap } from '#simulation/map/mapCatalogue.ts';
import { AuthoringController } from './authoringController.ts';
import { authoringDefinition } from './authoringMap.ts';
import { AUTHORING_MODE, AuthoringMode } from './authoringMode.ts';
import { authoringPatches } from './authoringPatches.ts';
import { poseOf, type ScreenRequest, type StudioRuntime, type StudioWorld, setPose } from './studioWorld.ts';

/** The camera's clipping planes, in metres; a workshop's preview may have left others. */
const CLIPPING = { near: 0.05, far: 1500 };

/**
 * Builds an inactive world for a map document: running the mode `options.playtest`, or else for authoring. The stage
 * keeps showing what it shows until `activate`.
 */
export async function prepareStudioWorld(
  stage: Stage,
  mapDocument: MapDocument,
  { playtest, resetView }: RuntimeOptions = {},
  previousRuntime?: StudioRuntime,
): Promise<StudioRuntime> {
  MODES[AUTHORING_MODE] = AuthoringMode;
  const complete = documentMapDefinition(mapDocument);
  const definition = playtest === undefined ? authoringDefinition(complete) : complete;
  const owned = new Disposal();
  try {
    const presentation = owned.own(new BrowserPresentation(stage, { attached: false }));
    const map = await buildMap(definition, presentation.root);
    owned.add(() => map.materialLibrary?.dispose());
    const problems: string[] = [];
    const guard = new Guard((problem, failure) => {
      console.error(problem, failure);
      problems.push(problem);
    });
    const world = owned.own(await createStudioWorld(map, presentation, guard));
    world.drivePlayer = (character) =>
      playtest === undefined ? new AuthoringController(character) : new PlayerController(character, world);
    const runtime = {
      world,
      playtest,
      problems,
      screenRequests: startRound(world, playtest ?? AUTHORING_MODE),
      activate() {
        presentation.attach();
        stage.scene.add(stage.camera);
        Object.assign(stage.camera, CLIPPING).updateProjectionMatrix();
      },
      dispose: () => owned.dispose(),
    };
    if (playtest !== undefined) {
      await awaitDoorVisuals(world.doors.list);
      return runtime;
    }

    // The new world has moved the spots to its navigation grid, which knows no live blocks.
    Object.assign(map, documentSpots(mapDocument.data));
    const preparePatch = authoringPatches(world, definition.mapDocument);
    (await preparePatch(mapDocument))?.commit();
    const before = resetView || previousRuntime?.playtest ? undefined : previousRuntime?.world.player;
    const { player } = world;
    if (player && before) setPose(player, poseOf(before));
    // The ground may only now have its blocks.
    else player?.placeOnGround(map.spawnPoints[0] ?? player.pos);
    return { ...runtime, preparePatch };
  } catch (failure) {
    owned.dispose();
    throw failure;
  }
}

async function createStudioWorld(
  map: BuiltMap,
  presentation: BrowserPresentation,
  guard: Guard,
): Promise<StudioWorld> {
  const created = await createOnMap(map, { presentation, guard });
  const world = Object.assign(created, { stage: presentation.stage, preferences: savedPreferences() });
  const view = new PlayerView(world);
  world.resetView = () => view.reset();
  return Object.assign(world, { view }) as StudioWorld;
}

function startRound(world: StudioWorld, mode: string): ScreenRequest[] {
  // The world would fall back to another mode.
  if (!world.modes[mode]) throw new Error(`The game mode ${mode} is not available`);
  const requests: ScreenRequest[] = [];
  const stopListening = world.events.on('screen', (request) => requests.push(request));
  world.reset({ mode });
  stopListening();
  world.state = 'play';
  return requests;
}
