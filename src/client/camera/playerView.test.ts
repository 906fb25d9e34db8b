import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { PlayerController } from '#client/controls/playerController.ts';
import { InputState } from '#client/input/inputState.ts';
import { V } from '#core/vector.ts';
import { PerspectiveCamera } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import type { Kit } from '#simulation/map/kit.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { ThirdPersonRig } from './cameraRig.ts';
import { CameraTestWorld } from './testing/cameraTestWorld.ts';

const camera = new PerspectiveCamera(72, 16 / 9, 0.05, 1500);
let world: CameraTestWorld;
const begin = (build: (kit: Kit) => void = () => {}): void => {
  world = new CameraTestWorld(kitMap(build));
};
beforeEach(() => begin());

/** Runs look and apply for a number of frames. */
const runFrames = (frames = 1, dx = 0, dy = 0): string => {
  let id = '';
  for (let n = 0; n < frames; n++) {
    world.time += 1 / 60;
    if (world.me.alive) world.view.look(world.me, dx, dy, 0.01);
    id = world.view.apply(world.me, camera, 1 / 60).id;
  }
  return id;
};
const define = (id: string, camera: Partial<CameraController>): void =>
  world.controls.define(
    'cameras',
    id,
    {
      apiVersion: 1,
      aim: 'none',
      update: () => ({ position: [0, 9, 0], rotation: [0, 0, 0, 1] }),
      ...camera,
    },
    'guest',
  );

test('a weapon that zooms in further than a pose allows gets the narrowest view', () => {
  const gun = makeItem('sniper50');
  vi.spyOn(world.me, 'item', 'get').mockReturnValue({
    ...gun,
    def: Object.assign({}, gun.def, { aimFov: 8 }),
  });
  world.me.aimT = 1;
  runFrames();
  expect(camera.fov).toBe(10);
});

test('the first-person camera looks out of the eyes', () => {
  runFrames(1, 100, -20);
  const { me } = world;
  expect([me.yaw, me.pitch, me.firingView]).toEqual([-1, 0.2, 'first']);
  expect(camera.position).toEqual(me.eyeWorld(new V()));
  expect(camera.getWorldDirection(new V()).distanceTo(me.lookDir(new V()))).toBeLessThan(1e-6);
  expect(me.model.group.visible).toBe(false);
});

test('the third person aims at the centre of the screen', () => {
  begin((kit) => kit.box(0, 1.5, -10, 20, 3, 0.4, { solid: true }));
  const { me } = world;
  expect(world.view.cycle()).toBe(true);
  runFrames(30);
  expect(me.firingView).toBe('third');
  expect(me.model.group.visible).toBe(true);
  expect(camera.position.z).toBeCloseTo(3.4, 1);
  const middle = camera.position.clone().addScaledVector(camera.getWorldDirection(new V()), 13.2);
  expect(me.cameraAimPoint?.distanceTo(middle)).toBeLessThan(0.1);
  const toTarget = (me.cameraAimPoint ?? new V()).clone().sub(me.eyeWorld(new V())).normalize();
  expect(me.lookDir(new V()).distanceTo(toTarget)).toBeLessThan(1e-4);
  expect([world.view.cycle(), world.view.id]).toEqual([true, 'first']);
});

test.each([0.46, 0.7, 1])('never looks behind a wall that is %f m away', (gap) => {
  begin((kit) => kit.box(gap + 0.5, 3, 0, 1, 6, 40, { solid: true }));
  const { view, me } = world;
  view.cycle();
  runFrames();
  const rig = view.rig as ThirdPersonRig;
  let furthest = 0;
  for (rig.yaw = -1.5; rig.yaw < 1.5; rig.yaw += 0.02) {
    view.apply(me, camera, 1 / 60);
    camera.updateMatrixWorld();
    for (const x of [-1, 1]) furthest = Math.max(furthest, new V(x, 0, -1).unproject(camera).x);
  }
  expect(furthest).toBeLessThan(gap - 0.04);
});

/** A room of 6 by 6 m below another one, with a post to aim past. */
const house = (kit: Kit): void => {
  for (const side of [-3.1, 3.1]) {
    kit.solid(side, 0, 0.2, 6.4, 0, 0, 6);
    kit.solid(0, side, 6, 0.2, 0, 0, 6);
  }
  kit.platform(0, 0, 6, 6, 0, 3);
  kit.circle(0.2, -2, 0.1, 3, 'metal');
};

test.each([{ lean: -1 }, { lean: 1 }, { prone: true }])(
  'the third person holds still inside a house, below its ceiling, with %j',
  (input) => {
    begin(house);
    const { me, view } = world;
    view.cycle();
    const rig = view.rig as ThirdPersonRig;
    for (const [x, z] of [
      [0, 0],
      [-2.5, -2.5],
      [2.5, 0.5],
    ] as const) {
      for (let yaw = -3; yaw <= 3; yaw += 0.3) {
        me.placeOnGround(new V(x, 0, z));
        Object.assign(me.input, input);
        const steps = (count: number): void => {
          for (let n = 0; n < count; n++) {
            world.pass(1 / 60);
            Object.assign(rig, { yaw, pitch: -0.6 });
            runFrames();
          }
        };
        steps(45);
        const before = [me.yaw, me.pitch, ...camera.position.toArray()];
        steps(1);
        const after = [me.yaw, me.pitch, ...camera.position.toArray()];
        expect(after).toEqual(before.map((value) => expect.closeTo(value, 1)));
        expect(camera.position.y).toBeLessThan(3);
      }
    }
  },
);

test.each([
  ['cliff', 99],
  ['ridge', 2],
])('the third person stays out of an awning beside the head, and in front of a %s', (_, end) => {
  const awning = (kit: Kit): void => {
    kit.solid(1, 0, 1, 3, 0, 1.8, 2);
  };
  world = new CameraTestWorld(kitMap(awning, { heightAt: (_x, z) => (z > 1 && z < end ? 5 : 0) }));
  world.view.cycle();
  runFrames(30);
  const { x, y, z } = camera.position;
  expect(x > 0.45 && y > 1.75).toBe(false);
  expect([y < 2, z < 1]).toEqual([true, true]);
});

test('the third person walks where the camera looks, although it turns to what is near', () => {
  begin((kit) => kit.solid(0.9, -3, 0.8, 0.2, 0, 0, 4));
  const { me, view } = world;
  const input = new InputState();
  world.controllers = [new PlayerController(me, world, input) as PlayerController<Character>];
  view.cycle();
  input.down.add('KeyW');
  world.pass(0.3);
  expect(me.yaw).toBeLessThan(-0.2);
  expect(me.pos.z).toBeLessThan(-0.5);
  expect(me.pos.x).toBeCloseTo(0, 5);
});

test('whoever lies on a boat aims past its side in third person', () => {
  const { me } = world;
  me.board(world.rowboat(0, 0, Math.PI / 2), new V());
  Object.assign(me, { prone: 1, aimT: 1 });
  world.view.cycle();
  runFrames(60);
  expect(me.cameraAimPoint?.distanceTo(me.eyeWorld(new V()))).toBeGreaterThan(20);
});

test('a rowboat keeps its course while the third person looks at the water beside it', () => {
  world = new CameraTestWorld(kitMap(() => {}, { heightAt: () => -9, ocean: true }));
  const { me, view } = world;
  const boat = world.rowboat();
  const input = new InputState();
  world.controllers = [new PlayerController(me, world, input) as PlayerController<Character>];
  me.board(boat, new V());
  if (boat.helm) me.sit(boat.helm);
  view.cycle();
  world.pass(1 / 60);
  (view.rig as ThirdPersonRig).pitch = -0.4;
  input.down.add('KeyW');
  world.pass(3);
  expect(boat.speed).toBeGreaterThan(1);
  expect(boat.heading).toBeCloseTo(0, 3);
});

test('neither body nor camera flicker while the third person walks along a fence', () => {
  begin((kit) => {
    for (let z = -12; z < 0; z += 0.14) kit.circle(0.6, z, 0.03, 2, 'metal');
  });
  const { me, view } = world;
  const input = new InputState();
  world.controllers = [new PlayerController(me, world, input) as PlayerController<Character>];
  view.cycle();
  world.pass(1 / 60);
  (view.rig as ThirdPersonRig).yaw = -0.5;
  input.down.add('KeyW');
  let turned = 0;
  let moved = 0;
  for (let frame = 0; frame < 150; frame++) {
    const { yaw } = me;
    const before = camera.position.clone().sub(me.pos);
    world.pass(1 / 60);
    view.apply(me, camera, 1 / 60);
    if (frame < 15) continue;
    turned += Math.abs(me.yaw - yaw);
    moved += camera.position.clone().sub(me.pos).distanceTo(before);
  }
  expect(turned).toBeLessThan(1);
  expect(moved).toBeLessThan(3);
});

test.each([0, -0.25, -0.6])(
  'the third person walks past a wall without a leap, with the camera at %f',
  (yaw) => {
    begin((kit) => kit.box(0.61, 1.5, -7, 0.3, 3, 6, { solid: true }));
    const { me, view } = world;
    view.cycle();
    runFrames();
    (view.rig as ThirdPersonRig).yaw = yaw;
    runFrames(30);
    const beside = camera.position.clone();
    for (let z = 0; z > -15; z -= 0.06) {
      me.placeOnGround(new V(0, 0, z));
      const before = beside.clone();
      runFrames();
      expect(beside.copy(camera.position).sub(me.pos).distanceTo(before)).toBeLessThan(0.2);
    }
  },
);

test.each(['swim', 'seat'])('the third person stays above the sea in the state "%s"', (state) => {
  world = new CameraTestWorld(kitMap(() => {}, { heightAt: () => -9, ocean: true }));
  const { me, view } = world;
  const boat = world.rowboat();
  if (state === 'swim') me.enterWater();
  else if (me.board(boat, new V()) && boat.helm) me.sit(boat.helm);
  expect(me.state).toBe(state);
  view.cycle();
  runFrames();
  const rig = view.rig as ThirdPersonRig;
  for (rig.pitch = -1.2; rig.pitch < 1.2; rig.pitch += 0.1) {
    runFrames();
    const { x, y, z } = camera.position;
    expect(y).toBeGreaterThan(world.waveHeight(x, z) + 0.1);
  }
});

test('the third person stays above the sea without entering a jetty', () => {
  const jetty = (kit: Kit): void => {
    kit.solid(0, 3, 8, 3, 0, 0.2, 1.5);
  };
  world = new CameraTestWorld(kitMap(jetty, { heightAt: () => -9, ocean: true }));
  const { me, view } = world;
  me.enterWater();
  view.cycle();
  runFrames();
  (view.rig as ThirdPersonRig).pitch = 0.5;
  for (let frame = 0; frame < 60; frame++) {
    runFrames();
    expect(camera.position.z).toBeLessThan(1.5);
  }
});

test('the third person of a swimmer stays out of the underside of a jetty', () => {
  const underside = 0.85;
  const jetty = (kit: Kit): void => {
    kit.solid(0, 0, 20, 20, 0, underside, 1.5);
  };
  world = new CameraTestWorld(kitMap(jetty, { heightAt: () => -9, ocean: true }));
  world.me.enterWater();
  world.view.cycle();
  for (let frame = 0; frame < 180; frame++) {
    world.pass(1 / 60);
    runFrames();
    expect(camera.position.y).toBeLessThan(underside - 0.1);
  }
});

test('the mouse alone turns the view through a scope, and the crosshair stays on its target afterwards', () => {
  begin((kit) => {
    kit.solid(0, -12, 30, 0.4, 0, 0, 9);
    for (const x of [1, 4]) kit.solid(x, -3, 0.3, 0.3, 0, 0, 9);
  });
  const { me, view } = world;
  view.cycle();
  me.heldOverride = makeItem('dmr');
  const aimAt = (progress: number): V => {
    me.aimT = progress;
    runFrames(20);
    const ahead = camera.getWorldDirection(new V());
    return world.hitscan(camera.position, ahead, 900, me).point;
  };
  const shown = aimAt(0.8);
  expect(aimAt(1).distanceTo(shown)).toBeLessThan(0.05);
  for (let frame = 0; frame < 60; frame++) {
    const before = camera.getWorldDirection(new V());
    runFrames(1, 1);
    expect(camera.getWorldDirection(new V()).angleTo(before)).toBeCloseTo(0.01, 3);
  }
  const target = aimAt(1);
  expect(aimAt(0.8).distanceTo(target)).toBeLessThan(0.05);
  expect(view.rig.id).toBe(me.firingView);
});

test.each([
  [0, 0],
  [2.5, 2.5],
  [-2.5, 0],
  [0, 2.5],
])('the death camera keeps its place below the ceiling while a body falls at %f, %f', (x, z) => {
  begin(house);
  const { me } = world;
  me.placeOnGround(new V(x, 0, z));
  runFrames();
  me.die();
  runFrames();
  const place = camera.position.clone();
  expect(place.y).toBeLessThan(3);
  expect(place.distanceTo(me.pos)).toBeGreaterThan(1);
  for (let n = 0; n < 90; n++) {
    world.pass(1 / 60);
    runFrames();
    expect(camera.position.distanceTo(place)).toBeLessThan(0.01);
  }
});

test('the view of a swimmer who is still ashore on a client stays at eye height', () => {
  runFrames();
  const { y } = camera.position;
  world.me.state = 'swim';
  runFrames(30);
  expect(camera.position.y).toBeCloseTo(y);
});

test('the death camera begins behind the second body, too', () => {
  const bodies = [world.me, world.character(1)];
  for (const [n, body] of bodies.entries()) {
    body.yaw = n * Math.PI;
    body.die();
    world.view.apply(body, camera, 1 / 60);
  }
  expect(camera.position.z).toBeCloseTo(-2.5);
});

test('the death camera keeps its place when a post hides only the middle of a body that slides', () => {
  begin((kit) => kit.circle(0.1, 1.25, 0.03, 4, 'metal'));
  const { me } = world;
  runFrames();
  me.die();
  runFrames();
  const place = camera.position.clone();
  for (let frame = 0; frame < 20; frame++) {
    me.corpse?.position.set(frame * 0.02, 0, 0);
    runFrames();
    expect(camera.position.distanceTo(place)).toBeLessThan(0.05);
  }
});

test('the death camera keeps its place when the body drifts below the edge of a jetty', () => {
  begin((kit) => kit.solid(2, 0, 4, 30, 0, 0.2, 0.5));
  const { me } = world;
  me.pos.x = -0.5;
  me.yaw = -Math.PI / 2;
  runFrames();
  me.die();
  runFrames();
  const place = camera.position.clone();
  for (let frame = 0; frame < 40; frame++) {
    me.corpse?.position.set(frame * 0.015 - 0.5, 0, 0);
    runFrames();
    expect(camera.position.distanceTo(place)).toBeLessThan(0.05);
  }
});

test('the death camera looks at a body below a table from the side', () => {
  begin((kit) => kit.solid(0, 0, 1.6, 0.9, 0, 0.45, 0.5));
  const { me } = world;
  me.die();
  me.corpse?.position.set(0, 0.1, 0);
  runFrames();
  expect(camera.position.y).toBeLessThan(0.45);
  expect(camera.position.length()).toBeGreaterThan(2);
});

test.each<[string, (kit: Kit) => void, V, V]>([
  [
    'comes closer to a camera in front of a wall',
    (kit) => kit.solid(0, 0.9, 20, 0.2, 0, 0, 9),
    new V(),
    new V(0, 0, 0.1),
  ],
  [
    'falls behind a bar that would hide it at first',
    (kit) => kit.solid(0, 1.25, 1.2, 0.02, 0, 2, 2.1),
    new V(0, 0.8, 0),
    new V(),
  ],
])('the death camera keeps its place when the body %s', (_, build, from, to) => {
  begin(build);
  const { me } = world;
  runFrames();
  me.die();
  me.corpse?.position.copy(from);
  runFrames();
  const place = camera.position.clone();
  for (let frame = 1; frame <= 20; frame++) {
    me.corpse?.position.lerpVectors(from, to, frame / 20);
    runFrames();
    expect(camera.position.distanceTo(place)).toBeLessThan(0.01);
  }
});

test('a mode with one view has nothing to change to', () => {
  world.modeClass = { views: ['first'] };
  expect([world.view.cycle(), world.view.id]).toEqual([false, 'first']);
});

describe('the active camera', () => {
  it('is the death camera of the mode after death', () => {
    runFrames();
    world.me.die();
    expect(runFrames()).toBe('engine.death');
    const feet = world.me.pos.clone().setY(world.me.pos.y + 0.45);
    expect(camera.position.distanceTo(feet)).toBeCloseTo(Math.hypot(2.5, 1.8), 2);
    world.modeClass = { views: ['first'], deathCamera: 'nobody.knows' };
    expect(runFrames()).toBe('engine.death');
    define('grave', {});
    world.modeClass = { views: ['first'], deathCamera: 'grave' };
    expect(runFrames()).toBe('grave');
  });

  it('shows the wreck after death in a vehicle that explodes', () => {
    const { me } = world;
    const tank = world.tank(0, -20, me.team);
    tank.enter(me);
    tank.destroy();
    for (const seconds of [0, 30]) {
      world.pass(seconds);
      expect(runFrames()).toBe('engine.death');
      const away = tank.pos
        .clone()
        .setY(tank.pos.y + 0.45)
        .sub(camera.position);
      expect(camera.getWorldDirection(new V()).angleTo(away)).toBeLessThan(1e-3);
      expect(away.length()).toBeGreaterThan(2 * tank.def.radius);
    }
    expect(tank.removed).toBe(true);
  });

  it('is the scope view once fully aimed', () => {
    const { me, view } = world;
    view.cycle();
    me.heldOverride = makeItem('dmr');
    me.aimT = 0.85;
    expect(runFrames()).toBe('third');
    me.aimT = 0.9;
    expect([runFrames(), me.firingView]).toEqual(['first', 'first']);
  });

  it.each<[string, Partial<CameraController>]>([
    [
      'no film',
      {
        look: () => ({ yaw: 5, pitch: 0 }),
        update: () => {
          throw new Error('no film');
        },
      },
    ],
    [
      'no lens',
      {
        create: () => {
          throw new Error('no lens');
        },
      },
    ],
    ['Controller callbacks must be synchronous', { create: (async () => ({})) as never }],
    ['Camera must return a pose', { update: () => 'here' as never }],
  ])('falls back to the built-in one, with which one can walk, after the failure "%s"', (failure, broken) => {
    define('broken', { aim: 'screen', scopeView: 'first', ...broken });
    world.modeClass = { views: ['broken'] };
    const { me } = world;
    const input = new InputState();
    world.controllers = [new PlayerController(me, world, input) as PlayerController<Character>];
    input.mouseDX = 100;
    world.pass(1 / 60);
    expect(me.yaw).toBeCloseTo(-0.22);
    input.mouseDX = 0;
    input.down.add('KeyW');
    me.heldOverride = makeItem('dmr');
    for (const aimT of [0, 1]) {
      const { z } = me.pos;
      me.aimT = aimT;
      world.pass(0.1);
      expect(me.pos.z).toBeLessThan(z - 0.1);
      expect(world.view.apply(me, camera, 1 / 60).id).toBe('first');
    }
    expect(world.problems).toEqual([`Camera broken failed: ${failure}`]);
  });
});

test('a camera is reactivated only after another was active', () => {
  const activate = vi.fn();
  define('own', { activate });
  world.modeClass = { views: ['own'] };
  runFrames(2);
  expect(activate).toHaveBeenCalledTimes(1);
  // A menu is open: no look input, but rendering continues.
  for (let n = 0; n < 30; n++) {
    world.time += 1 / 60;
    world.view.apply(world.me, camera, 1 / 60);
  }
  runFrames();
  expect(activate).toHaveBeenCalledTimes(1);
  world.time += 0.3;
  runFrames();
  expect(activate).toHaveBeenCalledTimes(2);
});

test('a camera advances once per world time', () => {
  const passed: number[] = [];
  define('clock', {
    update: (_context, _state, dt) => {
      passed.push(dt);
      return { position: [0, 0, 0], rotation: [0, 0, 0, 1] };
    },
  });
  const rig = world.view.rigFor('clock');
  rig.pose(world.me, world, 0.1);
  rig.pose(world.me, world, 0.1);
  world.time += 0.1;
  rig.pose(world.me, world, 0.1);
  expect(passed).toEqual([0.1, 0, 0.1]);
});

test('another mode begins with its own view', () => {
  world.view.cycle();
  world.modeClass = { views: ['first', 'third'] };
  world.view.reset();
  expect(world.view.id).toBe('first');
  world.modeClass = { views: ['spectator'] };
  expect(runFrames()).toBe('spectator');
});

describe('stair smoothing', () => {
  const climb = (height: number, frames = 1): number => {
    runFrames();
    world.me.pos.y += height;
    runFrames(frames);
    return world.view.stairs.offset;
  };

  it('eases the eyes after the feet', () => {
    expect(climb(0.3)).toBeCloseTo(-0.238, 3);
    runFrames(9);
    expect(world.view.stairs.offset).toBeCloseTo(-0.029, 3);
  });

  it('resets after a teleport', () => {
    expect(climb(2)).toBe(0);
  });

  it('eases the eyes of someone who turns beside a kerb while lying', () => {
    begin((kit) => kit.platform(0, -2, 8, 3.2, 0, 0.15));
    const { me, view } = world;
    Object.assign(me, { prone: 1, yaw: 1.7 });
    runFrames();
    const { y } = view.eye(me, new V());
    me.yaw = 0;
    runFrames();
    expect(me.eyeWorld(new V()).y - y).toBeCloseTo(0.06);
    expect(view.eye(me, new V()).y - y).toBeLessThan(0.03);
  });

  it('keeps the eyes under the ceiling', () => {
    const { me, view } = world;
    const { y } = me.eyeWorld(new V());
    begin((kit) => kit.box(0, y + 0.6, 0, 4, 1, 4, { solid: true }));
    runFrames();
    world.view.stairs.offset = 0.5;
    expect(world.view.eye(world.me, new V()).y - y).toBeCloseTo(0.05);
    expect(view.eye(me, new V()).y).toBe(y);
  });
});
