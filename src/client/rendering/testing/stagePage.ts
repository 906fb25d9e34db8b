// Stages in a page, for tests: they draw small frames of a hut by the sea and report what they drew.
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { V } from '#core/vector.ts';
import { shade } from '#scene/materials.ts';
import {
  BoxGeometry,
  Color,
  DataTexture,
  Float32BufferAttribute,
  type Fog,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  SphereGeometry,
} from '#scene/three.ts';
import { InstanceBatch } from '../../effects/instanceBatch.ts';
import { graphicsValues } from '../../settings/graphicsSettings.ts';
import { applyGraphics } from '../applyGraphics.ts';
import { createStage } from '../createStage.ts';
import { applyWorldLighting } from '../lighting/naturalLight.ts';
import type { Stage } from '../stage.ts';
import { createOcean } from '../water/ocean.ts';

const SIZE = [160, 90] as const;

function open(graphics: object): Stage {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = SIZE;
  const stage = createStage(canvas, graphicsValues(graphics));
  stage.camera.position.set(0, 6, 16);
  stage.camera.lookAt(0, 2, 0);
  return stage;
}

/** A roof on posts over a floor that reaches out from under it. */
function buildHut({ scene }: Stage): Mesh[] {
  const white = new MeshStandardMaterial({ color: 0xdddddd, roughness: 1 });
  const box = (w: number, h: number, d: number, x: number, y: number) => {
    const mesh = shade(new Mesh(new BoxGeometry(w, h, d).translate(x, y, 0), white));
    mesh.userData.structuralShadow = true;
    scene.add(mesh);
    return mesh;
  };
  return [box(40, 0.2, 20, 0, 0), box(12, 0.2, 12, -8, 5), box(0.4, 5, 0.4, -3, 2.5)];
}

/** The mean colour of a region, given in fractions of the frame from its lower left corner. */
function colorOf({ renderer }: Stage, x0: number, y0: number, x1: number, y1: number): number[] {
  const gl = renderer.getContext();
  const [left, bottom, right, top] = [x0 * SIZE[0], y0 * SIZE[1], x1 * SIZE[0], y1 * SIZE[1]].map(Math.round);
  const [width, height] = [Number(right) - Number(left), Number(top) - Number(bottom)];
  const pixels = new Uint8Array(width * height * 4);
  gl.readPixels(Number(left), Number(bottom), width, height, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
  return [0, 1, 2].map((part) => {
    let sum = 0;
    for (let i = part; i < pixels.length; i += 4) sum += pixels[i] ?? 0;
    return sum / (width * height);
  });
}

const stages = {
  /** What a preset draws, from the start or after a switch from another. */
  async hut(preset: string, before = preset) {
    const stage = open({ graphicsPreset: before, antialias: true });
    const chunks = buildHut(stage);
    stage.mapGeometry = { chunks };
    stage.followSun(new V());
    stage.render();
    applyGraphics(stage, graphicsValues({ graphicsPreset: preset, antialias: true }), chunks);
    // As the game does after a change of settings, which may come before the next frame.
    await stage.compile();
    stage.render();
    stage.render();
    const answer = {
      underRoof: colorOf(stage, 0.3, 0.36, 0.36, 0.42),
      open: colorOf(stage, 0.75, 0.3, 0.85, 0.4),
      calls: stage.renderer.info.render.calls,
    };
    stage.dispose();
    return answer;
  },

  /** How much ambient occlusion darkens each row of flat ground up to the horizon, and the foot of a wall. */
  occlusion() {
    const stage = open({ graphicsPreset: 'medium' });
    const white = new MeshStandardMaterial({ color: 0xdddddd, roughness: 1 });
    const ground = new BoxGeometry(200, 1, 200).translate(0, -0.5, 0);
    const wall = new BoxGeometry(8, 4, 1).translate(7, 2, 9);
    stage.scene.add(new Mesh(ground, white), new Mesh(wall, white));
    stage.camera.position.set(0, 1.7, 16);
    stage.camera.lookAt(0, 1.7, 0);
    const draw = (ambientOcclusion: boolean) => {
      stage.graphics = { ...stage.graphics, ambientOcclusion };
      stage.render();
      const rows = Array.from(
        { length: 40 },
        (_, i) => colorOf(stage, 0.1, i / 90, 0.4, (i + 1) / 90)[0] ?? 0,
      );
      return { rows, foot: colorOf(stage, 0.7, 0.29, 0.9, 0.33)[0] ?? 0 };
    };
    const [bare, shaded] = [draw(false), draw(true)];
    stage.dispose();
    return { ground: bare.rows.map((row, i) => row - (shaded.rows[i] ?? 0)), foot: bare.foot - shaded.foot };
  },

  /** The colours of a puff of smoke before a distant wall, and before the sky. */
  smoke(opacity: number, premultipliedAlpha = false) {
    const stage = open({ graphicsPreset: 'medium' });
    const wall = new Mesh(new BoxGeometry(400, 400, 1), new MeshStandardMaterial({ roughness: 1 }));
    wall.position.set(-200, 0, -400);
    stage.scene.add(wall);
    const blending = { transparent: true, premultipliedAlpha, depthWrite: false };
    const material = new MeshBasicMaterial({ ...blending, vertexColors: true });
    const puff = new InstanceBatch(stage.scene, new SphereGeometry(4), material, 1);
    puff.add(new Matrix4().setPosition(0, 2, 0), new Color(0xff8040), opacity);
    puff.show();
    stage.render();
    const answer = [colorOf(stage, 0.4, 0.45, 0.48, 0.55), colorOf(stage, 0.52, 0.45, 0.6, 0.55)];
    stage.dispose();
    return answer;
  },

  /** A white wall with, in its middle, a tile whose tangents have a length or none. */
  tangents(length: number) {
    const stage = open({ graphicsPreset: 'medium' });
    const wall = new Mesh(new PlaneGeometry(40, 40), new MeshStandardMaterial({ roughness: 1 }));
    const flat = new DataTexture(new Uint8Array([128, 128, 255, 255]), 1, 1);
    flat.needsUpdate = true;
    const tile = new Mesh(
      new PlaneGeometry(0.3, 0.3),
      new MeshStandardMaterial({ normalMap: flat, roughness: 1 }),
    );
    const tangent = [length, 0, 0, 1];
    tile.geometry.setAttribute(
      'tangent',
      new Float32BufferAttribute([tangent, tangent, tangent, tangent].flat(), 4),
    );
    tile.position.set(0, 0, 0.1);
    stage.scene.add(wall, tile);
    stage.camera.position.set(0, 0, 8);
    stage.camera.lookAt(0, 0, 0);
    stage.render();
    const answer = {
      tile: colorOf(stage, 0.49, 0.49, 0.51, 0.51),
      wall: colorOf(stage, 0.4, 0.55, 0.6, 0.65),
    };
    stage.dispose();
    return answer;
  },

  /** The colours from just below the horizon of an open sea to just above it. */
  horizon(preset: string) {
    const stage = open({ graphicsPreset: preset });
    const ocean = createOcean(stage.scene);
    stage.camera.position.set(0, 60, 0);
    stage.camera.lookAt(100, 60, 0);
    ocean.update(0, 0);
    stage.render();
    const rows = Array.from({ length: 16 }, (_, i) => colorOf(stage, 0.4, (37 + i) / 90, 0.6, (38 + i) / 90));
    stage.dispose();
    return rows;
  },

  /** A shallow sea from above: the colours right below, farther off, and beyond the map's bounds. */
  shallows(preset: string) {
    const stage = open({ graphicsPreset: preset });
    applyWorldLighting(stage, { ...LIGHTING_DEFAULTS, sun: 0, fogNear: 3000, fogFar: 4000 });
    const ocean = createOcean(stage.scene);
    ocean.setSeabed(() => -5, { minX: -1000, maxX: 300, minZ: -1000, maxZ: 1000 });
    stage.camera.position.set(0, 500, 0);
    stage.camera.up.set(0, 0, -1);
    stage.camera.lookAt(0, 0, 0);
    ocean.update(0, 0);
    const colors = [0, -300, 900].map((x) => {
      stage.camera.position.x = x;
      stage.render();
      return colorOf(stage, 0.45, 0.45, 0.55, 0.55);
    });
    stage.dispose();
    return colors;
  },

  /** The fog above, under and again above the water of a world with fog of its own. */
  underwater() {
    const stage = open({ graphicsPreset: 'medium' });
    const fog = () => {
      const { color, near, far } = stage.scene.fog as Fog;
      return [color.toArray().map((part) => Math.round(part * 255)), near, far];
    };
    applyWorldLighting(stage, { ...LIGHTING_DEFAULTS, fog: 0x203040, fogNear: 20, fogFar: 60 });
    const answer = [fog()];
    for (const on of [true, false]) {
      stage.setUnderwater(on);
      stage.render();
      answer.push(fog());
    }
    stage.dispose();
    return answer;
  },

  /** How often the shader warm-up draws to the canvas, and how many programs it leaves to the first frame. */
  async warmUp(preset: string) {
    const stage = open({ graphicsPreset: preset, antialias: true });
    stage.mapGeometry = { chunks: buildHut(stage) };
    const { renderer } = stage;
    const { render } = renderer;
    let drawn = 0;
    renderer.render = (...values) => {
      if (!renderer.getRenderTarget()) drawn++;
      render.apply(renderer, values);
    };
    await stage.compile();
    const seen = drawn;
    const programs = () => renderer.info.programs?.length ?? 0;
    const before = programs();
    stage.render();
    const answer = { seen, left: programs() - before, isDrawn: drawn > seen };
    stage.dispose();
    return answer;
  },

  /** What the graphics card still holds after all has been given back, and whether drawing goes on afterwards. */
  givenBack() {
    const stage = open({ graphicsPreset: 'high' });
    const chunks = buildHut(stage);
    stage.mapGeometry = { chunks };
    stage.render();
    const before = stage.renderer.info.render.calls;
    stage.disposeRendering();
    for (const { geometry } of chunks) geometry.dispose();
    const { geometries, textures } = stage.renderer.info.memory;
    const left = { geometries, textures, children: stage.scene.children.length - chunks.length };
    stage.render();
    const again = stage.renderer.info.render.calls === before;
    stage.dispose();
    return { ...left, again };
  },
};

Object.assign(globalThis, { stages });
