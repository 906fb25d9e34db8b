import type { JointSettings } from '#content/documents/assembly.ts';
import type { Matrix4, Object3D } from '#scene/three.ts';

/** What a rope is tied to, where it is drawn: an object's node, or a prop's matrix. */
export interface TiedThing {
  readonly node?: Object3D;
  readonly matrix?: Matrix4;
}

/** A rope as it is drawn. */
export interface Rope extends Pick<JointSettings, 'anchorA' | 'anchorB' | 'length'> {
  /** On a client, undefined while that end is too far away to be replicated. */
  readonly from: TiedThing | undefined;
  readonly to: TiedThing | undefined;
}
