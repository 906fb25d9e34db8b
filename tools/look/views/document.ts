// A map document as the game builds it, with markers for spawn points, zones and places.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/lighting/daylight.ts';
import { applyWorldLighting } from '#client/rendering/lighting/naturalLight.ts';
import { createOcean } from '#client/rendering/water/ocean.ts';
import { graphicsValues } from '#client/settings/graphicsSettings.ts';
import type { EmbeddedImage } from '#content/documents/meshGeometry.ts';
import { type AssetFile, setAssetFiles } from '#content/packages/assetTable.ts';
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { clock } from '#core/clock.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { shade } from '#scene/materials.ts';
import { meshVisual } from '#scene/meshVisual.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import {
  BoxGeometry,
  ConeGeometry,
  EdgesGeometry,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
} from '#scene/three.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import { buildMap } from '#simulation/map/mapCatalogue.ts';
import { islandDocument, type Textures } from '../islandDocument.ts';
import type { View } from '../view.ts';

/**
 * Paints textures for the island document, builds the map from it and renders it with the game's
 * stage, daylight and ocean. `marks` lays doors, zone frames and pins over the finished map, and
 * `view` runs the whole sequence anew for each camera. The asset table is filled before the map is
 * built, and the marks, ocean and lights then read from that map. Each texture starts its random
 * numbers from the same seed, so a picture looks alike in every run.
 */
function texture(draw: (context: CanvasRenderingContext2D, random: () => number) => void): EmbeddedImage {
  const canvas = document.createElement('canvas');
  canvas.width = 256;
  canvas.height = 256;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This page can’t draw pictures');
  draw(context, mulberry32(4));
  // Cuts off everything up to the comma of the data URL, which leaves bare base64.
  return { mime: 'image/png', data: canvas.toDataURL('image/png').replace(/^.*,/, '') };
}

/** A brick pattern: every other row is offset by half a brick, and the joints show the background. */
const rows =
  (ground: string, hue: number, light: number, width: number, height: number, shift = true) =>
  (context: CanvasRenderingContext2D, random: () => number): void => {
    context.fillStyle = ground;
    context.fillRect(0, 0, 256, 256);
    for (let row = 0; row * height < 256; row++) {
      // An odd row of 64 px bricks starts at -32, so its last brick starts at 224 and runs over
      // the right edge.
      const left = shift && row % 2 ? -width / 2 : 0;
      // Drawn once per row for the brick that is cut in two by the edge. Both halves use it.
      const first = light + random() * 9;
      for (let x = left; x < 256; x += width) {
        // The brick that wraps around the edge has one colour, so the texture tiles.
        const tone = x + width > 256 ? first : x < 0 ? first : light + random() * 9;
        context.fillStyle = `hsl(${hue} 38% ${tone}%)`;
        // 1.5 px stay free on each side, which makes joints of 3 px between neighbours.
        context.fillRect(x + 1.5, row * height + 1.5, width - 3, height - 3);
      }
    }
  };

/**
 * The row heights divide the 256 px into whole rows: 21.34 gives twelve, as a thirteenth would
 * start at 256.08. With a shifted pattern the number of rows must be even, or two equal rows would
 * meet where the texture repeats. The planks are as wide as the texture, so each row is one board.
 */
const textures = (): Textures => ({
  bricks: texture(rows('#b9ac98', 14, 40, 64, 21.34)),
  tiles: texture(rows('#5b2c20', 12, 36, 42.67, 32)),
  planks: texture(rows('#4d3420', 28, 38, 256, 32, false)),
  plaster: texture((context, random) => {
    context.fillStyle = '#efe6d2';
    context.fillRect(0, 0, 256, 256);
    for (let n = 0; n < 900; n++) {
      // At most 7% opaque, so the 900 overlapping strokes add up to a faint grain.
      context.fillStyle = `rgb(120 100 70 / ${random() * 0.07})`;
      context.fillRect(random() * 256, random() * 256, 2 + random() * 9, 2);
    }
  }),
  leaves: texture((context, random) => {
    for (let n = 0; n < 700; n++) {
      const turn = random() * Math.PI * 2;
      // The square root spreads the leaves evenly over the disc instead of crowding them in the
      // middle: 0.25 gives 52, half the radius. The farthest leaf ends at 104 + 11 = 115 px from
      // the centre, so the edge of the texture stays transparent.
      const far = Math.sqrt(random()) * 104;
      context.fillStyle = `hsl(${88 + random() * 22} 38% ${24 + random() * 18}%)`;
      context.beginPath();
      // An end angle of 7 is more than a full turn of about 6.28, so the whole ellipse is drawn.
      context.ellipse(128 + far * Math.cos(turn), 128 + far * Math.sin(turn), 11, 6, turn * 3, 0, 7);
      context.fill();
    }
  }),
});

/** Two stock models, registered as an asset pack would. */
const garden = (name: string, w: number, h: number, d: number): [string, AssetFile] => [
  `garden:${name}`,
  {
    type: 'model',
    url: `/assets/models/suburban/${name}.glb`,
    creator: {
      label: name,
      size: [w, h, d],
      offset: [0, 0, 0],
      footprint: [{ x0: -w / 2, x1: w / 2, z0: -d / 2, z1: d / 2, ranges: [[0, h]] }],
    },
  },
];
/**
 * Width, height and depth of each model. The footprint is centred: the fence reaches from -0.165
 * to 0.165 in x and from 0 to 0.2 in height.
 */
const models = new Map([garden('fence', 0.33, 0.2, 0.02), garden('planter', 0.19, 0.2, 0.19)]);

/** Closed doors and editor markers. */
function marks(map: BuiltMap): Object3D[] {
  const doors = (map.doorDefinitions ?? []).map((door) => {
    const { position, size, yaw, color, geometry } = door;
    // The positions are a flat list of x, y, z, and each is scaled by the door's size on its axis:
    // index 4 is a y and takes size[1]. Without geometry the list is empty, and the plain box
    // below is used.
    const corners = Float32Array.from(geometry?.positions ?? [], (value, at) => value * (size[at % 3] ?? 1));
    const leaf = geometry
      ? meshVisual(door, corners, map.materialLibrary, { door: true })
      : shade(new Mesh(new BoxGeometry(...size), new MeshStandardMaterial({ color })));
    leaf.position.set(...position);
    leaf.rotation.y = yaw;
    return leaf;
  });
  // Only the edges are drawn, so what stands inside a zone remains visible.
  const zones = (map.zones ?? []).map(({ position, size, yaw }) => {
    const frame = new LineSegments(
      new EdgesGeometry(new BoxGeometry(...size)),
      new LineBasicMaterial({ color: 0xffc83d }),
    );
    frame.position.copy(position);
    frame.rotation.y = yaw;
    return frame;
  });
  const pins = new PartBuilder();
  const pin = ({ x, y, z }: V, color: number): void => {
    // Turned upside down, the cone touches the spot with its tip: it is 1.2 high and centred 0.6
    // above the ground. The ball sits on its wide end.
    pins.add(new ConeGeometry(0.3, 1.2, 8).rotateX(Math.PI), color, x, y + 0.6, z);
    pins.add(new SphereGeometry(0.32, 12, 8), color, x, y + 1.4, z);
  };
  // Blue pins are spawn points, red ones the places named 'summit'.
  for (const spot of map.spawnPoints) pin(spot, 0x2f80ed);
  for (const spot of map.places('summit')) pin(spot, 0xe14b3b);
  return [...doors, ...zones, pins.build()];
}

const view = (name: string, from: V, to: V, hour: number): View => ({
  name: `document-${name}`,
  size: [1280, 720],
  async draw(canvas) {
    // Pins the shared clock before anything is built, so that whatever reads it gets the same time
    // in every run.
    clock.t = 7;
    const stage = createStage(canvas, graphicsValues({ graphicsPreset: 'high' }));
    // Has to come before buildMap, so that the garden models are known when the document is built.
    setAssetFiles(models, new Map());
    const start = performance.now();
    const map = await buildMap(documentMapDefinition(islandDocument(textures())), stage.scene);
    console.warn(`built in ${(performance.now() - start).toFixed(0)} ms`);
    stage.scene.add(...marks(map));
    stage.mapGeometry = { chunks: map.chunks, bounds: map.bounds };
    const ocean = createOcean(stage.scene);
    ocean.setSeabed(map.heightAt);
    applyWorldLighting(stage, LIGHTING_DEFAULTS, { cycling: true });
    const daylight = new Daylight(stage, map.lamps);
    daylight.start(hour);
    // The camera is placed first; the lights, the sun and the ocean are then each set up around
    // the same viewpoint.
    stage.camera.position.copy(from);
    stage.camera.lookAt(to);
    daylight.placeLights(from);
    stage.followSun(from);
    ocean.update(from.x, from.z);
    stage.render();
  },
});

/**
 * Camera position, target and hour of the day.
 */
export default [
  view('island', new V(52, 34, 74), new V(-2, 2, -2), 10),
  view('cottage', new V(3, 3.9, 28), new V(10, 3.4, 16), 10),
  view('fort', new V(-12, 11.5, 8), new V(-25, 8, -14), 15),
  view('jetty', new V(14, 5, 68), new V(0, 1, 52), 17),
  view('lake', new V(14, 8.5, -8), new V(28, 4, -22), 15),
];
