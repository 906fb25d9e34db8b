import { playerValues } from '#content/definitions/session/playerFields.ts';
import { V } from '#core/vector.ts';
import type { PackageApi } from '#game/packages/packageApi.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import type { Camera } from '#scene/three.ts';
import type { ModeView, Projection, WorldPoint } from '#sdk/hud/modeView.ts';
import { hasAction } from '#simulation/playerInput/inputProfiles.ts';
import { actionKeys } from '../bindings/keyNames.ts';
import { bearingTo } from '../camera/bearingTo.ts';
import { input } from '../input/deviceInput.ts';
import { BrowserPresentation } from '../presentation/browserPresentation.ts';
import { SandboxPreview } from '../presentation/visuals/sandboxPreview.ts';
import { rememberPlayerPreferences, savedPlayerPreferences } from '../settings/playerPreferences.ts';
import { classOfMode, type HudWorld } from './hudWorld.ts';

const projected = new V();

/** `previews` receives the tool previews that the view creates, until they are disposed. */
export function createModeView(
  viewed: HudWorld,
  isAlive: () => boolean = () => true,
  previews = new Set<SandboxPreview>(),
): ModeView {
  function live(): HudWorld {
    if (!isAlive()) throw new Error('HUD view is disposed');
    return viewed;
  }
  return Object.freeze<ModeView>({
    preferences() {
      const { mode, map, modeId } = live();
      return playerValues(classOfMode(mode), map, savedPlayerPreferences(modeId));
    },
    rememberPreferences(changes) {
      const { mode, map, modeId } = live();
      const values = playerValues(classOfMode(mode), map, changes, { defaults: false });
      if (Object.keys(values).length < Object.keys(changes).length) {
        throw new Error('Undeclared or invalid player preference');
      }
      return rememberPlayerPreferences(modeId, values);
    },
    controls: Object.freeze({
      get touch() {
        live();
        return input.touchActive;
      },
      keyLabel(profileId: string, id: string) {
        const { packages, preferences } = live();
        const profile = packages.controls.get('inputs', profileId);
        if (!hasAction(profile, id)) throw new Error('Unknown control action');
        return actionKeys(profile, id, preferences);
      },
    }),
    mount: (id, root, options) => (live().packages.modeApi() as PackageApi).ui.mount(id, root, options),
    isLocalActor: (character) => character === live().player && character !== undefined,
    get player() {
      const { player } = live();
      if (!player) return null;
      const { alive, inVehicle, item } = player;
      const tool = item.def.kind === 'tool' && !player.seated ? item.def.tool : undefined;
      return Object.freeze({ alive, inVehicle, tool });
    },
    get menuOpen() {
      live();
      return input.ui;
    },
    get playing() {
      return live().playing;
    },
    get ended() {
      return live().result !== null;
    },
    command(name, ...args) {
      const world = live();
      // A lost session ends before the dialogs close that it had open.
      return world.viewer && world.command(name, ...args);
    },
    sandboxPreview() {
      const preview = new SandboxPreview(live());
      previews.add(preview);
      return Object.freeze({
        update(status: ToolGunStatus | undefined) {
          live();
          preview.update(status);
        },
        dispose() {
          previews.delete(preview);
          preview.dispose();
        },
      });
    },
    project(point, { height = 0 } = {}) {
      const { presentation } = live();
      return presentation instanceof BrowserPresentation
        ? project(presentation.stage.camera, point, height)
        : null;
    },
  });
}

function project(camera: Camera, point: WorldPoint, height: number): Projection {
  if (![point?.x, point?.y, point?.z, height].every(Number.isFinite)) {
    throw new Error('Expected a finite HUD position');
  }
  const distance = Math.round(projected.set(point.x, point.y + height, point.z).distanceTo(camera.position));
  const bearing = bearingTo(projected, camera);
  const { x, y, z } = projected.project(camera);
  return {
    x: (x + 1) * 50,
    y: (1 - y) * 50,
    distance,
    visible: z <= 1 && Math.abs(x) <= 1 && Math.abs(y) <= 1,
    behind: z > 1,
    bearing,
  };
}
