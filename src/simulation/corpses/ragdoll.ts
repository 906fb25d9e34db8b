// The interface to the visual ragdoll, which only a rendered world has.
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { CorpsePose } from './body/skeleton.ts';

/** A ragdoll's surroundings, in the space of its parent node. */
export interface RagdollEnv {
  /** m/s². */
  readonly gravity: number;
  /** The floor height under a point that is at height `y`. */
  floor(x: number, z: number, y: number): number;
  /** The water surface height. */
  water?(x: number, z: number): number;
  /** Moves a point back into the allowed space. */
  bounds?(point: V): void;
}

export interface VisualRagdoll {
  /** The node that draws the body. */
  readonly group: Object3D;
  /** While set, the ragdoll mirrors this pose instead of simulating. Missing points stay where they are. */
  externalPose: Partial<CorpsePose> | undefined;
  /** The direction and the point are in world space. */
  push(direction: V, strength: number, point?: V): void;
  update(dt: number): void;
  dispose(): void;
}

/** The last directional hit on a character, which gives its body an impulse. */
export interface LastHit {
  readonly dir: V;
  readonly point?: V | undefined;
  readonly strength: number;
}
