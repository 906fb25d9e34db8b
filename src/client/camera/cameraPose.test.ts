import { beforeEach, describe, expect, it, test } from 'vitest';
import { V } from '#core/vector.ts';
import { PerspectiveCamera } from '#scene/three.ts';
import type { CameraContext, CameraController, CameraPose } from '#simulation/controls/cameraController.ts';
import { cameraCallback } from './cameraCallback.ts';
import { cameraContext } from './cameraContext.ts';
import { applyCameraPose, validateCameraPose } from './cameraPose.ts';
import { CameraTestWorld } from './testing/cameraTestWorld.ts';

let world: CameraTestWorld;
beforeEach(() => {
  world = new CameraTestWorld();
});

const STILL: CameraPose = { position: [0, 2, 0], rotation: [0, 0, 0, 1] };
const checked = (pose: object) => validateCameraPose({ ...STILL, ...pose }, world.me);

describe('a pose', () => {
  it.each<[string, object, object]>([
    ['has usual numbers', {}, { projection: 'perspective', fov: 72, span: 20, aimSkip: 0 }],
    ['is turned by a rotation of any length', { rotation: [0, 0, 0, 2] }, { rotation: [0, 0, 0, 1] }],
    ['stays within reach', { position: [2000, 0, 0] }, { position: [2000, 0, 0] }],
    ['shows a body only when it says so', { body: 'true', hands: true }, { body: false, hands: true }],
    ['aims from nearby at most', { aimSkip: 50 }, { aimSkip: 20 }],
    ['aims from nowhere behind', { aimSkip: -1 }, { aimSkip: 0 }],
  ])('%s', (_, pose, expected) => {
    expect(checked(pose)).toMatchObject(expected);
  });

  it.each<[string, object]>([
    ['Invalid camera vector', { position: [0, Number.NaN, 0] }],
    ['Camera exceeds 2000m from controlled actor', { position: [2000.5, 0, 0] }],
    ['Camera target equals position', { target: [0, 2, 0] }],
    ['Invalid camera rotation', { rotation: [0, 0, 0, 0] }],
    ['Invalid camera projection', { fov: 9 }],
    ['Invalid camera projection', { span: 0.05 }],
    ['Invalid camera projection', { projection: 'fisheye' }],
  ])('fails with "%s" for %j', (message, pose) => {
    expect(() => checked(pose)).toThrow(message);
  });

  it('looks at its target, whatever its rotation says', () => {
    const camera = new PerspectiveCamera();
    applyCameraPose(camera, checked({ target: [3, 2, 0], rotation: 'none' }));
    expect(camera.getWorldDirection(new V()).distanceTo(new V(1, 0, 0))).toBeLessThan(1e-6);
  });

  it('keeps its orthographic span when the window is resized', () => {
    const camera = new PerspectiveCamera(72, 1, 0.1, 100);
    applyCameraPose(camera, checked({ projection: 'orthographic', span: 10 }));
    camera.aspect = 2;
    camera.updateProjectionMatrix();
    const seen = (x: number, y: number, z: number) => new V(x, y, z).applyMatrix4(camera.projectionMatrix);
    expect([seen(10, 5, -1).x, seen(10, 5, -90).y]).toEqual([1, 1]);
    applyCameraPose(camera, checked({}));
    expect(seen(1, 1, -9).x).toBeLessThan(seen(1, 1, -1).x);
  });
});

describe('the context of a camera', () => {
  const asked = (ask: (context: CameraContext) => unknown) => () =>
    ask(cameraContext(world.me, world).context);

  it.each<[string, (context: CameraContext) => unknown]>([
    ['Invalid floor query', (context) => context.groundHeight(0, Number.NaN, 0)],
    ['Invalid camera query range', (context) => context.ray([0, 0, 0], [0, 0, 1], 2001)],
    ['Camera query direction is zero', (context) => context.ray([0, 0, 0], [0, 0, 0], 1)],
    ['Invalid subject radius', (context) => context.subjects(3000)],
    ['No occupied vehicle', (context) => context.vehiclePose()],
    [
      'Camera query limit exceeded',
      (context) => {
        for (let n = 0; n < 65; n++) context.subjects();
      },
    ],
  ])('throws "%s"', (message, ask) => {
    expect(asked(ask)).toThrow(message);
  });

  it('lists nearby subjects, and expires after the call', () => {
    world.character(0, 99);
    world.character(0, 102);
    const { context, expire } = cameraContext(world.me, world);
    expect(context.subjects().map(({ player }) => player)).toEqual([true, false]);
    const { groundHeight } = context;
    expire();
    expect(() => context.actor).toThrow('Camera context expired');
    expect(() => groundHeight(0, 0, 0)).toThrow('Camera context expired');
  });
});

test('a camera that fails leaves its state as it was', () => {
  const state = { zoom: 1 };
  const call = (update: (state: Record<string, unknown>) => unknown) => () =>
    cameraCallback(
      world.me,
      world,
      {
        apiVersion: 1,
        aim: 'none',
        update: (_: unknown, own: typeof state) => update(own),
      } as unknown as CameraController,
      state,
      'update',
    );
  expect(call((own) => Object.assign(own, { text: 'x'.repeat(5000) }))).toThrow('Controller state must be');
  expect(call(async (own) => Object.assign(own, { zoom: 2 }))).toThrow('callbacks must be synchronous');
  expect(state).toEqual({ zoom: 1 });
  call((own) => Object.assign(own, { zoom: 3 }))();
  expect(state).toEqual({ zoom: 3 });
});
