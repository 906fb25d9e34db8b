import { withTriangles } from '#scene/detailLevels/detailLevels.ts';
import { DetailMesh } from '#scene/detailLevels/detailMesh.ts';
import { shade } from '#scene/materials.ts';
import { MeshDepthMaterial, MeshStandardMaterial, SkinnedMesh, Sphere, Vector3 } from '#scene/three.ts';
import type { Rig } from './animation/rig.ts';
import type { SkinGeometry } from './figure/skinBuilder.ts';

// Shared by all characters, which use vertex colours, and by no static mesh: it would keep switching shader programs.
const skinMaterial = new MeshStandardMaterial({ vertexColors: true, roughness: 0.85 });
const shadowMaterial = new MeshDepthMaterial();

/** Bounding sphere in metres, large enough for every pose. */
const BOUNDS_RADIUS = 1.45;
const BOUNDS_CENTER_Y = 0.95;
/** Metres from which the low-detail level is rendered. */
const LOD_DISTANCE = 24;

/** A figure's near and distant meshes, bound to the same skeleton. */
export class Skin {
  readonly #near: SkinnedMesh;
  readonly #distant: SkinnedMesh;
  readonly #bounds = new Sphere(new Vector3(0, BOUNDS_CENTER_Y, 0), BOUNDS_RADIUS);

  constructor(rig: Rig) {
    this.#near = this.#mesh(rig);
    this.#distant = this.#mesh(rig);
    const detail = new DetailMesh();
    detail.radius = BOUNDS_RADIUS;
    detail.addLevel(this.#near, 0);
    detail.addLevel(this.#distant, LOD_DISTANCE / BOUNDS_RADIUS);
    rig.figure.add(detail);
  }

  /** Replaces the geometry, and disposes the previous one. */
  wear({ near, distant }: SkinGeometry): void {
    this.dispose();
    this.#near.geometry = near;
    this.#distant.geometry = withTriangles(near, distant);
  }

  /** Moves the bounding sphere's centre. */
  centre(at: Vector3): void {
    this.#bounds.center.copy(at);
  }

  dispose(): void {
    this.#near.geometry.dispose();
    this.#distant.geometry.dispose();
  }

  #mesh({ skeleton }: Rig): SkinnedMesh {
    const mesh = shade(new SkinnedMesh(undefined, skinMaterial));
    // Bones move vertices outside the geometry's own bounds.
    mesh.boundingSphere = this.#bounds;
    mesh.customDepthMaterial = shadowMaterial;
    mesh.bind(skeleton, mesh.matrixWorld);
    return mesh;
  }
}
