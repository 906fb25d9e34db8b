import { type Object3D, PointLight, SpotLight, Vector3 } from '#scene/three.ts';
import { LampRooms, RoomLight } from './lampRooms.ts';

const POINT_LIGHTS = 8;
const SPOT_LIGHTS = 4;
/** The fraction of the distance to the nearest light without a place over which the others fade out. */
const FADE = 0.2;

type LocalLight = PointLight | SpotLight;

interface Candidate {
  readonly light: LocalLight;
  /** Metres from the camera; more for a lamp that lights nothing but its room. */
  readonly distance: number;
}

const position = new Vector3();

/**
 * A fixed set of lights that stands in for the scene's point and spot lights nearest to the camera. The number of
 * lights is part of every lit shader program, so switching a lamp would otherwise recompile them all.
 */
export class LightPool {
  readonly rooms = new LampRooms(POINT_LIGHTS);
  readonly #points = Array.from({ length: POINT_LIGHTS }, () => new PointLight(0, 0));
  readonly #spots = Array.from({ length: SPOT_LIGHTS }, () => new SpotLight(0, 0));
  readonly #own = new Set<Object3D>([...this.#points, ...this.#spots]);
  readonly #scene: Object3D;
  #candidates: LocalLight[] = [];

  constructor(scene: Object3D) {
    this.#scene = scene;
  }

  /** Call with every visible object of a frame. A light is taken off all layers, so that only its pooled copy shines. */
  collect(object: Object3D): void {
    if (!(object instanceof PointLight || object instanceof SpotLight) || this.#own.has(object)) return;
    object.layers.disableAll();
    if (object.intensity > 0) this.#candidates.push(object);
  }

  /** Adds the pool to the scene, unless it is there. */
  attach(): void {
    for (const light of this.#own) if (!light.parent) this.#scene.add(light);
  }

  /** Gives the pool to the nearest of the lights collected since the last call. */
  assign(camera: Object3D): void {
    const eye = new Vector3().setFromMatrixPosition(camera.matrixWorld);
    const nearest: Candidate[] = this.#candidates
      .map((light) => {
        const distance = light.getWorldPosition(position).distanceTo(eye);
        return { light, distance: light instanceof RoomLight ? distance * (2 - light.outside) : distance };
      })
      .sort((a, b) => a.distance - b.distance);
    this.#candidates = [];
    for (const light of this.#points) light.intensity = 0;
    for (const light of this.#spots) light.intensity = 0;
    share(
      this.#spots,
      nearest.filter(({ light }) => light instanceof SpotLight),
    );
    const points = nearest.filter(({ light }) => light instanceof PointLight);
    share(this.#points, points);
    for (let n = 0; n < POINT_LIGHTS; n++) this.rooms.set(n, points[n]?.light);
  }

  dispose(): void {
    for (const light of this.#own) light.removeFromParent();
  }
}

/** Copies the first lights into the pool. The farther ones fade, so that none jumps when another takes its place. */
function share(pool: readonly LocalLight[], nearest: readonly Candidate[]): void {
  const limit = nearest[pool.length]?.distance;
  pool.forEach((pooled, n) => {
    const candidate = nearest[n];
    if (!candidate) return;
    copyLight(pooled, candidate.light);
    if (limit) pooled.intensity *= Math.min(1, (limit - candidate.distance) / (FADE * limit));
  });
}

function copyLight(pooled: LocalLight, light: LocalLight): void {
  pooled.position.setFromMatrixPosition(light.matrixWorld);
  pooled.color.copy(light.color);
  pooled.intensity = light.intensity;
  pooled.distance = light.distance;
  pooled.decay = light.decay;
  if (!(pooled instanceof SpotLight && light instanceof SpotLight)) return;
  pooled.angle = light.angle;
  pooled.penumbra = light.penumbra;
  light.target.getWorldPosition(pooled.target.position);
  pooled.target.updateMatrixWorld();
}
