// An assembly is a prefab: a reusable group of objects with their signal links and joints.
import type { AuthoredObject, ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { SignalInput } from '#content/definitions/objects/signals.ts';
import type { Optional } from '#core/optional.ts';
import type { Vector3Tuple } from '#core/vector.ts';

export const ASSEMBLY_FORMAT = 'zembrick.assembly';

/** A weld fixes two objects together, a hinge allows rotation about its axis, a rope limits their distance. */
export const JOINT_TYPES = ['weld', 'hinge', 'rope'] as const;
export type JointType = (typeof JOINT_TYPES)[number];

export interface JointSettings {
  readonly type: JointType;
  /** Anchor points in the local space of the first and second object. */
  readonly anchorA: Vector3Tuple;
  readonly anchorB: Vector3Tuple;
  /** Hinge axis in the first object's local space. */
  readonly axis: Vector3Tuple;
  /** Rope length in metres. */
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
  readonly position: Vector3Tuple;
  /** XYZ Euler angles in radians. */
  readonly rotation: Vector3Tuple;
  readonly state: PartState;
}

/** Connections and joints refer to parts by id. */
export interface AssemblyConnection {
  readonly from: string;
  readonly to: string;
  readonly input: SignalInput;
}

export interface AssemblyJoint extends JointSettings {
  readonly from: string;
  readonly to: string;
}

/** A part as packages write it. */
export interface AuthoredAssemblyPart extends Omit<AssemblyPart, 'definition' | 'state'> {
  readonly definition: AuthoredObject;
  /** Where it differs from the definition's initial state. */
  readonly state?: Partial<PartState>;
}

export interface AssemblyDefinition {
  readonly format: typeof ASSEMBLY_FORMAT;
  readonly formatVersion: 1;
  readonly label: string;
  readonly parts: readonly AssemblyPart[];
  readonly connections: readonly AssemblyConnection[];
  readonly joints: readonly AssemblyJoint[];
}

/** An assembly as packages write it. */
export interface AuthoredAssembly
  extends Optional<Omit<AssemblyDefinition, 'parts'>, 'connections' | 'joints'> {
  readonly parts: readonly AuthoredAssemblyPart[];
}
