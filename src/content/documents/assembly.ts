// A group of objects, wired and joined, that can be placed again and again.
import type { ObjectDefinition } from '#content/definitions/objectDefinition.ts';
import type { SignalInput } from '#content/definitions/signals.ts';
import type { Triple } from './mapDocument.ts';

export const ASSEMBLY_FORMAT = 'zembrick.assembly';

/** A weld holds two objects as they are, a hinge lets them turn about its axis, a rope keeps them near. */
export const JOINT_TYPES = ['weld', 'hinge', 'rope'] as const;
export type JointType = (typeof JOINT_TYPES)[number];

export interface JointSettings {
  readonly type: JointType;
  /** Where it is attached, in the first and in the second object's own frame. */
  readonly anchorA: Triple;
  readonly anchorB: Triple;
  /** The axis of a hinge, in the first object's frame. */
  readonly axis: Triple;
  /** Metres of rope. */
  readonly length: number;
}

export interface PartState {
  readonly on: boolean;
  readonly frozen: boolean;
  /** Null without a health component. */
  readonly health: number | null;
  /** Broken loose from its mounting. */
  readonly released?: boolean;
  readonly damageable?: boolean;
}

export interface AssemblyPart {
  readonly id: string;
  readonly definition: ObjectDefinition;
  /** Metres from the origin of the assembly. */
  readonly position: Triple;
  /** Radians about X, Y and Z, in this order. */
  readonly rotation: Triple;
  readonly state: PartState;
}

/** Links and joints name parts by their ids. */
export interface AssemblyConnection {
  readonly from: string;
  readonly to: string;
  readonly input: SignalInput;
}

export interface AssemblyJoint extends JointSettings {
  readonly from: string;
  readonly to: string;
}

export interface AssemblyDefinition {
  readonly format: typeof ASSEMBLY_FORMAT;
  readonly formatVersion: 1;
  readonly label: string;
  readonly parts: readonly AssemblyPart[];
  readonly connections: readonly AssemblyConnection[];
  readonly joints: readonly AssemblyJoint[];
}
