// World objects at work: a lamp, a gate, and a drum of fuel that does not agree with the crates beside it.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/daylight.ts';
import { applyWorldLighting } from '#client/rendering/naturalLight.ts';
import { graphicsValues } from '#client/settings/graphicsSettings.ts';
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import { LAMP_DECAY, LAMP_UNITS } from '#scene/light.ts';
import { shade } from '#scene/materials.ts';
import { BoxGeometry, Group, Mesh, MeshStandardMaterial, PointLight } from '#scene/three.ts';
import { Kit } from '#simulation/map/kit.ts';
import type { ObjectRecord, ObjectVisual } from '#simulation/objects/objectRecord.ts';
import { ObjectTestWorld } from '#simulation/objects/testing/objectTestWorld.ts';
import { buildYard, furnishYard } from '#simulation/objects/testing/yard.ts';
import type { View } from '../view.ts';

/** The plain box of an object, with its lamp. */
function visual({ definition }: ObjectRecord): ObjectVisual {
  const { size, color, components } = definition;
  const material = new MeshStandardMaterial({ color, roughness: 0.7 });
  const group: ObjectVisual = new Group().add(shade(new Mesh(new BoxGeometry(...size), material)));
  if (components.light) {
    const { color: glow, intensity, range } = components.light;
    const light = new PointLight(glow, intensity * LAMP_UNITS, range, LAMP_DECAY);
    // The box is centred on the group, so half its height is the top face; a box 1 high has its
    // light at 0.55. Inside the box the light would leave the outer faces dark.
    light.position.y = size[1] / 2 + 0.05;
    group.objectLight = light;
    group.add(light);
  }
  return group;
}

/** The yard so many seconds after the drum was shot; before that for less than nothing. */
const view = (name: string, after: number): View => ({
  name: `yard-${name}`,
  size: [1280, 720],
  async draw(canvas) {
    clock.t = 7;
    const stage = createStage(canvas, graphicsValues({ graphicsPreset: 'high' }));
    const walls = new Kit(stage.scene, undefined, { heightAt: () => 0 });
    walls.box(0, -0.1, 0, 32, 0.2, 32, { color: 0xa9a08c });
    // The same builder makes the walls that are drawn here and those of the test world below, so
    // things stop at what is seen.
    buildYard(walls);
    walls.finish();

    const world = await ObjectTestWorld.create(buildYard);
    // Both makers are set before furnishYard puts anything in the yard, so its objects and doors
    // get their looks from here.
    world.presentation.object = visual;
    world.presentation.door = ({ size, color }) =>
      shade(new Mesh(new BoxGeometry(...size), new MeshStandardMaterial({ color, roughness: 0.8 })));
    const { objects } = world;
    const { toggle, drum, gate } = furnishYard(objects);
    // Every view first runs the same 2 seconds, so the pictures differ only by what follows.
    world.run(2);
    // A negative time leaves the yard untouched, as in the quiet view. Otherwise both signals and
    // the damage to the drum fall on the same moment, and the world then runs on for just that
    // long.
    if (after >= 0) {
      objects.signal(toggle, 'on');
      objects.signal(gate, 'on');
      objects.damage(drum, 25);
      world.run(after);
    }
    stage.scene.add(world.scene);
    // Read after finish, when the walls are complete.
    stage.mapGeometry = { chunks: walls.chunks };
    applyWorldLighting(stage, LIGHTING_DEFAULTS, { cycling: true });
    const daylight = new Daylight(stage, []);
    daylight.start(19.4);
    const eye = new V(1.6, 2.2, 8.2);
    stage.camera.position.copy(eye);
    stage.camera.lookAt(new V(-1.4, 1, 0));
    stage.followSun(eye);
    stage.render();
    // Only the picture is needed, so physics is released once it has been rendered; the world
    // cannot be run further after this.
    world.physics?.dispose();
  },
});

/**
 * Each view builds its own yard and runs it from the start, so none depends on another having been
 * drawn. The middle two are only 0.45 seconds apart.
 */
export default [view('quiet', -1), view('burning', 0.9), view('burst', 1.35), view('after', 5)];
