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
  /** Anchor point in the first object's local space. */
  readonly anchorA: Vector3Tuple;
  /** Anchor point in the second object's local space. */
  readonly anchorB: Vector3Tuple;
  /** Hinge axis in the first object's local space. */
  readonly axis: Vector3Tuple;
  /** Rope length in metres. */
  readonly length: number;
}

export interface PartState {
  /** Powered. */
  readonly on: boolean;
  /** Doesn't move. */
  readonly frozen: boolean;
  /** Null without a health component. */
  readonly health: number | null;
  /** Broken loose from its mounting. */
  readonly released?: boolean;
  /** False keeps it from taking damage. */
  readonly damageable?: boolean;
}

export interface AssemblyPart {
  /** Unique within the assembly. */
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
  /** The id of the part that sends the signal. */
  readonly from: string;
  /** The id of the part that receives it. */
  readonly to: string;
  /** What the signal does there. */
  readonly input: SignalInput;
  /** Activates the part when its sender turns on, and deactivates it when that turns off. Only for pulses. */
  readonly followsPower?: boolean;
}

export interface AssemblyJoint extends JointSettings {
  /** The id of the first part. */
  readonly from: string;
  /** The id of the second part. */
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
  /** Signal links. */
  readonly connections: readonly AssemblyConnection[];
  /** What holds the parts together. */
  readonly joints: readonly AssemblyJoint[];
}

/** An assembly as packages write it. */
export interface AuthoredAssembly
  extends Optional<Omit<AssemblyDefinition, 'parts'>, 'connections' | 'joints'> {
  readonly parts: readonly AuthoredAssemblyPart[];
}
