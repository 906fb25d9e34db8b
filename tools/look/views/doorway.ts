// Somebody on the way into a house, at four moments: the door opens for them and swings out of their way.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/daylight.ts';
import { applyWorldLighting } from '#client/rendering/naturalLight.ts';
import { graphicsValues } from '#client/settings/graphicsSettings.ts';
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { V } from '#core/vector.ts';
import { mat, shade } from '#scene/materials.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import { BoxGeometry, CylinderGeometry, Group, IcosahedronGeometry, Mesh } from '#scene/three.ts';
import { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { DoorEvents } from '#simulation/doors/doorWorld.ts';
import { Kit } from '#simulation/map/kit.ts';
import { NavGrid } from '#simulation/navigation/navGrid.ts';
import { PathService } from '#simulation/navigation/pathService.ts';
import type { Waypoint } from '#simulation/navigation/straightenRoute.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import { TestPerson, TestWorld } from '#simulation/testing/testWorld.ts';
import type { View } from '../view.ts';

/** Seconds after the walker sets out. */
const MOMENTS = [0.8, 2.2, 3.4, 5.6];
/**
 * Seconds per simulated step, used for both the doors and the walker.
 */
const STEP = 1 / 60;
const WALL = { solid: true, color: 0xe8dcc4 };
/**
 * In front of the house. The way to TO leads through the doorway at z = 1.2 and around the chest,
 * which takes up x from -0.45 to 0.85 and z from -1.75 to -1.05.
 */
const FROM = { x: -2.6, z: 5 };
const TO = { x: 1.6, z: -2.6 };

/** A house without a roof: 5 × 5 m, with a doorway of 1.3 m and a chest in the way behind it. */
function build(kit: Kit): void {
  kit.box(0, -0.05, 0, 9.4, 0.1, 13, { color: 0x7c9a58 });
  kit.box(0, 0.01, -1.2, 5, 0.06, 5, { color: 0xa9794d });
  kit.box(0, 1.1, -3.6, 5, 2.2, 0.2, WALL);
  for (const side of [-1, 1]) {
    kit.box(side * 2.4, 1.1, -1.2, 0.2, 2.2, 4.6, WALL);
    // Each front piece reaches from 0.65 to 2.5 m off the middle, which leaves the 1.3 m between
    // them that the door fills.
    kit.box(side * 1.575, 1.1, 1.2, 1.85, 2.2, 0.2, WALL);
  }
  kit.box(0.2, 0.4, -1.4, 1.3, 0.8, 0.7, { solid: true, color: 0x6d4426 });
}

function figure(): Mesh {
  return new PartBuilder()
    .add(new CylinderGeometry(0.24, 0.2, 0.8, 10), 0x35507a, 0, 0.4)
    .add(new CylinderGeometry(0.3, 0.25, 0.7, 10), 0xd0533a, 0, 1.15)
    .add(new IcosahedronGeometry(0.21, 2), 0xe0ad80, 0, 1.72)
    .add(new BoxGeometry(0.08, 0.08, 0.1), 0xc98f63, 0, 1.7, -0.22)
    .build();
}

/** The house as it looks so many seconds after the walker set out, with the route on the ground. */
function moment(seconds: number): Group {
  const scene = new Group();
  const drawn = new Kit(scene, undefined, { heightAt: () => 0 });
  build(drawn);
  drawn.finish();
  // `build` runs twice: above into the group that is drawn, here into the map that the doors and
  // the path search use. Picture and obstacles therefore agree.
  const map = kitMap(build, { size: 7 });
  // Adds what the doors need in order to be shown: no ready-made models, an empty group as node,
  // and a plain box for the leaf, as large as the test door.
  const world = Object.assign(new TestWorld<DoorEvents>(map), {
    scene,
    objectModels: { has: () => false },
    presentation: {
      node: () => new Group(),
      door: () => shade(new Mesh(new BoxGeometry(1.3, 2.1, 0.08), mat(0x8a5a2b))),
    },
  });
  const doors = new DoorSystem(world);
  // Centred at half its height of 2.1, so it stands on the ground, and in line with the front wall
  // at z = 1.2.
  doors.create(testDoor({ position: [0, 1.05, 1.2], size: [1.3, 2.1, 0.08] }));
  const walker = new TestPerson(FROM.x, FROM.z);
  world.characters = [walker];

  // Filled in by `found`. It stays empty if no way is found, and the walker then does not move.
  let route: Waypoint[] = [];
  const paths = new PathService(new NavGrid(map), { budgetMs: Number.POSITIVE_INFINITY });
  const found = (waypoints: Waypoint[] = []) => {
    route = waypoints;
  };
  paths.request(FROM.x, FROM.z, TO.x, TO.z, found, { actor: walker });
  // The budget has no limit, so this one update is enough to finish the search. The marks and the
  // walk below rely on the route being there.
  paths.update();
  const marks = new PartBuilder();
  // Laid out before the walk, which removes waypoints from the route as they are reached; the
  // ground shows the whole way.
  for (const { x, z } of route) marks.add(new CylinderGeometry(0.12, 0.12, 0.02, 16), 0xffd23f, x, 0.06, z);

  // Each moment replays the walk from the start, so the four pictures do not depend on each other.
  for (let time = 0; time < seconds; time += STEP) {
    doors.update(STEP);
    const next = route[0];
    // The doors have already moved on in this step, so a walker who must wait for one stands still
    // while it goes on swinging.
    if (!next || !doors.preparePassage(walker, next)) continue;
    const [dx, dz] = [next.x - walker.pos.x, next.z - walker.pos.z];
    const left = Math.hypot(dx, dz);
    // Within 5 cm a waypoint counts as reached. Dropping it takes up a step in which the walker
    // does not move.
    if (left < 0.05) route = route.slice(1);
    else {
      // The share of the remaining way covered in this step at 2.2 m/s. That is about 3.7 cm, so
      // with 0.5 m left the pace is about 0.073.
      const pace = Math.min(1, (2.2 * STEP) / left);
      walker.lookAt(next).pos.add(new V(dx * pace, 0, dz * pace));
    }
  }
  const body = figure();
  body.position.copy(walker.pos);
  body.rotation.y = walker.yaw;
  return scene.add(body, marks.build());
}

const view: View = {
  name: 'doorway',
  size: [1600, 520],
  async draw(canvas) {
    const stage = createStage(canvas, graphicsValues({ graphicsPreset: 'high' }));
    MOMENTS.forEach((seconds, n) => {
      const house = moment(seconds);
      // The four houses stand at x = -15, -5, 5 and 15. Their ground is 9.4 m wide, so a gap of
      // 0.6 m separates them.
      house.position.x = (n - 1.5) * 10;
      stage.scene.add(house);
    });
    applyWorldLighting(stage, LIGHTING_DEFAULTS, { cycling: true });
    // No lamps are passed in; at 11 o'clock the picture is lit as by day.
    const daylight = new Daylight(stage, []);
    daylight.start(11);
    const { camera } = stage;
    camera.fov = 20;
    camera.updateProjectionMatrix();
    camera.position.set(0, 34, 30);
    camera.lookAt(0, 0, 0.2);
    daylight.placeLights(camera.position);
    // The sun follows the origin, which is the middle of the row, and not the camera, which is 34
    // m up and 30 m back.
    stage.followSun(new V());
    stage.render();
    stage.render();
  },
};
export default view;
