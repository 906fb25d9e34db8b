// The street lamps of a map. Hundreds of them glow and light their spot of ground in two draw calls; a small light pool goes
// to the lamps around the camera.
import type { StreetLightSettings } from '#content/stock/daylight.ts';
import { lerp } from '#core/math.ts';
import { LAMP_UNITS, type LampRoom, lightColor } from '#scene/light.ts';
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  DataTexture,
  InstancedMesh,
  LinearFilter,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Points,
  PointsMaterial,
} from '#scene/three.ts';
import { RoomLight } from './lampRooms.ts';

/** A lamp's head, in metres. */
export interface LampPlace {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly indoors?: boolean;
  readonly room?: LampRoom;
}

/** From a lamp's head down to the ground it lights, in metres. */
const HEAD_HEIGHT = 6.4;

/** The distance attenuation of a street lamp: strong enough that it stays dark between the lamps. */
const STREET_DECAY = 0.75;
/** By day, a room lacks the light that comes through its walls from the street lamps at night. */
const DAY_BOOST = 1.25;
/** Additive blending ignores the ground's colour: a higher intensity would wash it out. */
const LIGHT_POOL_INTENSITY = 0.22;

/** A white texture with a radial alpha falloff; a higher `power` gives a smaller bright centre. */
export function softTexture(power = 1, size = 64): DataTexture {
  const data = new Uint8Array(size * size * 4).fill(255);
  const middle = (size - 1) / 2;
  for (let y = 0, at = 3; y < size; y++) {
    for (let x = 0; x < size; x++, at += 4) {
      const distance = Math.hypot(x - middle, y - middle) / (size / 2);
      const alpha = distance < 0.35 ? 1 - (distance / 0.35) * 0.45 : 0.55 * (1 - (distance - 0.35) / 0.65);
      data[at] = Math.round(255 * Math.max(0, alpha) ** power);
    }
  }
  const texture = new DataTexture(data, size, size);
  texture.magFilter = texture.minFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

/** Fades an additively blended material out in the fog: the stock shader would add the fog's colour instead. */
function fadeInFog<Added extends Material>(material: Added): Added {
  material.onBeforeCompile = (shader) => {
    shader.fragmentShader = shader.fragmentShader.replace(
      '#include <fog_fragment>',
      `#ifdef USE_FOG
        gl_FragColor.a *= 1.0 - smoothstep( fogNear, fogFar, vFogDepth );
      #endif`,
    );
  };
  return material;
}

/** The lamps nearest to a point on the ground, the nearest first; of two as near, the one listed first. */
export function nearestLamps(
  lamps: readonly LampPlace[],
  { x, z }: { x: number; z: number },
  count: number,
): LampPlace[] {
  const near: { lamp: LampPlace; square: number }[] = [];
  for (const lamp of lamps) {
    const square = (lamp.x - x) ** 2 + (lamp.z - z) ** 2;
    if (near.length === count && square >= (near.at(-1)?.square ?? 0)) continue;
    let place = near.length;
    while (place > 0 && (near[place - 1]?.square ?? 0) > square) place--;
    near.splice(place, 0, { lamp, square });
    if (near.length > count) near.pop();
  }
  return near.map(({ lamp }) => lamp);
}

export class StreetLamps {
  readonly #scene: Object3D;
  readonly #lamps: readonly LampPlace[];
  readonly #settings: StreetLightSettings;
  readonly #spot = softTexture();
  readonly #halo = softTexture(3);
  readonly #glow: Points<BufferGeometry, PointsMaterial>;
  readonly #pools: InstancedMesh<PlaneGeometry, MeshBasicMaterial>;
  readonly #lights: RoomLight[] = [];
  /** Those that burn by day, too. */
  readonly #roomLamps: readonly LampPlace[];
  #level = 0;

  constructor(scene: Object3D, lamps: readonly LampPlace[], settings: StreetLightSettings) {
    this.#scene = scene;
    this.#lamps = lamps;
    this.#roomLamps = lamps.filter(({ room }) => room);
    this.#settings = settings;
    const added = {
      map: this.#spot,
      blending: AdditiveBlending,
      transparent: true,
      depthWrite: false,
      opacity: 0,
    };

    const outdoors = lamps.filter(({ indoors }) => !indoors);
    const heads = new Float32Array(outdoors.flatMap(({ x, y, z }) => [x, y - 0.15, z]));
    const geometry = new BufferGeometry().setAttribute('position', new BufferAttribute(heads, 3));
    const bright = fadeInFog(new PointsMaterial({ ...added, map: this.#halo, size: settings.glowSize }));
    // Bright enough to look like a source of light, and to bloom.
    lightColor(settings.color, bright.color).multiplyScalar(2);
    this.#glow = new Points(geometry, bright);

    const ground = fadeInFog(
      new MeshBasicMaterial({
        ...added,
        polygonOffset: true,
        polygonOffsetFactor: -2,
        polygonOffsetUnits: -2,
      }),
    );
    lightColor(settings.color, ground.color).multiplyScalar(LIGHT_POOL_INTENSITY);
    const side = settings.poolRadius * 2;
    const square = new PlaneGeometry(side, side).rotateX(-Math.PI / 2);
    this.#pools = new InstancedMesh(square, ground, Math.max(1, outdoors.length));
    this.#pools.count = outdoors.length;
    const place = new Matrix4();
    outdoors.forEach(({ x, y, z }, i) => {
      this.#pools.setMatrixAt(i, place.makeTranslation(x, y - HEAD_HEIGHT, z));
    });

    for (const layer of [this.#glow, this.#pools]) {
      layer.frustumCulled = false;
      layer.visible = false;
      scene.add(layer);
    }
  }

  /** Creates the light pool once: its size is fixed, so that no shader needs recompiling. */
  createLights(): void {
    const count = Math.min(this.#settings.realLights, this.#lamps.length);
    while (this.#lights.length < count) {
      const light = new RoomLight(0xffffff, 0, this.#settings.lightRange, STREET_DECAY);
      lightColor(this.#settings.color, light.color);
      this.#scene.add(light);
      this.#lights.push(light);
    }
  }

  /** 0 is off, 1 full. Lamps in rooms always burn, but as much of their light gets out as the others give. */
  setLevel(level: number): void {
    this.#level = level;
    this.setVisible(level > 0.01);
    this.#glow.material.opacity = level;
    this.#pools.material.opacity = level * this.#settings.poolOpacity;
    const full = this.#settings.lightIntensity * LAMP_UNITS;
    for (const light of this.#lights) {
      light.intensity = full * (light.room ? lerp(DAY_BOOST, 1, level) : level);
      light.outside = light.room ? level : 1;
    }
  }

  setVisible(on: boolean): void {
    this.#glow.visible = this.#pools.visible = on;
  }

  /** Assigns the pooled lights to the burning lamps nearest to a position. */
  placeLights(near: { readonly x: number; readonly z: number }): void {
    const burning = this.#level > 0 ? this.#lamps : this.#roomLamps;
    if (burning.length > 0) this.createLights();
    const nearest = nearestLamps(burning, near, this.#lights.length);
    this.#lights.forEach((light, i) => {
      const lamp = nearest[i];
      light.room = lamp?.room;
      if (lamp) light.position.set(lamp.x, lamp.y - 0.4, lamp.z);
    });
    this.setLevel(this.#level);
  }

  dispose(): void {
    for (const layer of [this.#glow, this.#pools]) {
      layer.removeFromParent();
      layer.geometry.dispose();
      layer.material.dispose();
    }
    this.#pools.dispose();
    this.#spot.dispose();
    this.#halo.dispose();
    for (const light of this.#lights) {
      light.removeFromParent();
      light.dispose();
    }
  }
}
