// Shadow caster culling: skips objects whose shadows can't reach the frustum slice of a cascade.
import { V } from '#core/vector.ts';
import {
  type Camera,
  type DirectionalLight,
  Frustum,
  Matrix4,
  type Mesh,
  type Object3D,
  Plane,
} from '#scene/three.ts';

/** Shadows fall at most this far below the camera and the sea, in metres. */
const MAX_SHADOW_DROP = 30;
/** The view may turn before the map is drawn again: the frustum is padded by this fraction of the farthest distance. */
const FRUSTUM_MARGIN = 0.05;

const toScreen = new Matrix4();
const middle = new V();
/** A box's half extents. */
const reach = new V();

/** A box's half extent along a direction. */
const extentAlong = ({ x, y, z }: V): number =>
  Math.abs(x) * reach.x + Math.abs(y) * reach.y + Math.abs(z) * reach.z;

/** Computes an object's world-space AABB; bounding spheres are too loose for a map's long merged meshes. */
function computeWorldBounds({ geometry, matrixWorld }: Mesh): void {
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  const box = geometry.boundingBox;
  if (!box) return;
  const { x, y, z } = box.getSize(reach).multiplyScalar(0.5);
  box.getCenter(middle).applyMatrix4(matrixWorld);
  const [m0, m1, m2, , m4, m5, m6, , m8, m9, m10] = matrixWorld.elements;
  reach.set(
    Math.abs(m0) * x + Math.abs(m4) * y + Math.abs(m8) * z,
    Math.abs(m1) * x + Math.abs(m5) * y + Math.abs(m9) * z,
    Math.abs(m2) * x + Math.abs(m6) * y + Math.abs(m10) * z,
  );
}

export class CasterCulling extends Frustum {
  readonly #box: Frustum;
  readonly #view = new Frustum();
  readonly #near = new Plane();
  readonly #far = new Plane();
  readonly #served = [...this.#view.planes.slice(0, 4), this.#near, this.#far];
  readonly #lightDirection = new V();
  #floor = 0;
  #slack = 0;

  private constructor(box: Frustum) {
    super();
    this.#box = box;
  }

  /** Lets a light's shadow map be drawn with it. */
  static for({ shadow }: DirectionalLight): CasterCulling {
    const culling = new CasterCulling(shadow.getFrustum());
    shadow.getFrustum = () => culling;
    return culling;
  }

  /** Sets the frustum slice that the map covers, as view distances from `near` to `far`, and the light's direction. */
  serve(camera: Camera, position: V, view: V, near: number, far: number, lightDirection: V): void {
    toScreen.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
    this.#view.setFromProjectionMatrix(toScreen);
    const depth = view.dot(position);
    this.#near.normal.copy(view);
    this.#near.constant = -(depth + near);
    this.#far.normal.copy(view).negate();
    this.#far.constant = depth + far;
    this.#lightDirection.copy(lightDirection);
    this.#floor = Math.min(0, position.y) - MAX_SHADOW_DROP;
    this.#slack = far * FRUSTUM_MARGIN;
  }

  override intersectsObject(object: Object3D): boolean {
    const mesh = object as Mesh & { boundingSphere?: unknown };
    // Objects that move their own vertices only have a bounding sphere.
    if (!mesh.isMesh || mesh.boundingSphere !== undefined) return this.#box.intersectsObject(object);
    computeWorldBounds(mesh);
    for (const { normal, constant } of this.#box.planes) {
      if (normal.dot(middle) + constant < -extentAlong(normal)) return false;
    }
    const lightDirection = this.#lightDirection;
    // How far the shadow can fall before it has passed the lowest ground.
    const length =
      lightDirection.y < 0
        ? Math.max(0, middle.y + reach.y - this.#floor) / -lightDirection.y
        : Number.POSITIVE_INFINITY;
    for (const { normal, constant } of this.#served) {
      const approach = normal.dot(lightDirection);
      const nearest = normal.dot(middle) + constant + (approach > 0 ? approach * length : 0);
      if (nearest < -(extentAlong(normal) + this.#slack)) return false;
    }
    return true;
  }
}
