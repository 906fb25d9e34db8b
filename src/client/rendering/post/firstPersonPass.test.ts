import { beforeEach, expect, test } from 'vitest';
import {
  Color,
  Group,
  Mesh,
  PerspectiveCamera,
  PointLight,
  Scene,
  type WebGLRenderer,
} from '#scene/three.ts';
import { renderFirstPerson } from './firstPersonPass.ts';

const camera = new PerspectiveCamera();
let scene: Scene;
let held: Group;
let wall: Mesh;
/** What each draw could see. */
let drawn: string[];
let renderer: WebGLRenderer;

beforeEach(() => {
  drawn = [];
  scene = new Scene();
  scene.background = new Color();
  wall = Object.assign(new Mesh(), { name: 'wall' });
  held = Object.assign(new Group(), { firstPersonRoot: true });
  held.add(Object.assign(new Mesh(), { name: 'gun' }));
  scene.add(wall, held, Object.assign(new PointLight(), { name: 'lamp' }));
  renderer = {
    autoClear: true,
    shadowMap: { autoUpdate: true, needsUpdate: false },
    clearDepth: () => drawn.push('fresh depth'),
    render: () => {
      const seen: string[] = [];
      scene.traverseVisible((object) => {
        if (object.name && object.layers.test(camera.layers)) seen.push(object.name);
      });
      drawn.push(seen.join());
    },
  } as unknown as WebGLRenderer;
});

const state = () => [
  scene.background !== null,
  held.visible,
  wall.visible,
  wall.layers.mask,
  renderer.autoClear,
  renderer.shadowMap,
];

test('what is held is drawn last, alone, under the lights of the world', () => {
  const before = structuredClone(state());
  renderFirstPerson(renderer, scene, camera);
  expect(drawn).toEqual(['wall,lamp', 'fresh depth', 'gun,lamp']);
  expect(state()).toEqual(before);
});

test('the renderer walks through the world only once', () => {
  const shown: boolean[] = [];
  renderer.render = () => shown.push(wall.visible);
  renderFirstPerson(renderer, scene, camera);
  expect(shown).toEqual([true, false]);
});

test('empty hands cost one draw', () => {
  held.visible = false;
  renderFirstPerson(renderer, scene, camera);
  expect(drawn).toEqual(['wall,lamp']);
});

test('a draw that fails leaves everything as it was', () => {
  const before = structuredClone(state());
  renderer.clearDepth = () => {
    throw new Error('lost');
  };
  expect(() => renderFirstPerson(renderer, scene, camera)).toThrow('lost');
  expect(state()).toEqual(before);
});
