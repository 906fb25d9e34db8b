import type { V, Vector3Tuple } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { Inventory } from '../inventory/inventory.ts';
import type { Actor } from '../world.ts';
import type { CorpseBoat, CorpsePlacement } from './body/bodyForm.ts';
import type { CorpseBody } from './body/corpseBody.ts';
import type { LastHit, VisualRagdoll } from './ragdoll.ts';

/** What remains of a character: first a limp body, later a loot bag. Times are world seconds. */
export interface CorpseRecord extends CorpsePlacement {
  /** "corpse-<round>-<n>". */
  readonly id: string;
  readonly actor: DeadCharacter;
  /** The character's own inventory. */
  readonly inv: Inventory;
  readonly name: string;
  /** Whose character it was. */
  readonly participant?: DeathParticipant | undefined;
  phase: 'body' | 'bag';
  readonly createdAt: number;
  readonly bodyExpiresAt: number;
  lootExpiresAt: number;
  lootable: boolean;
  removed: boolean;
  body?: CorpseBody | undefined;
  /** The bag's model; absent in a headless world. */
  bag?: Object3D | undefined;
  /** The bag's position in boat space. */
  bagLocal?: V | undefined;
}

/** What the dead are told. */
export interface CauseOfDeath {
  /** For example "Sana killed you: Rifle, 52 m". */
  readonly text: string;
  /** Where the killer was, if it was somebody else. */
  readonly from?: Vector3Tuple | undefined;
}

/** A member of the session and its current character. */
export interface DeathParticipant {
  readonly character?: object | undefined;
}

/** What the corpse system needs from a character. */
export interface DeadCharacter extends Actor {
  readonly name: string;
  readonly inv: Inventory;
  readonly participant?: DeathParticipant | undefined;
  readonly model: { readonly group: Object3D };
  /** Radians; relative to the boat's heading when aboard. */
  readonly yaw: number;
  readonly prone: number;
  readonly crouch: number;
  readonly boat?: CorpseBoat | undefined;
  /** Position of the feet in boat space. */
  readonly local: V;
  readonly diedOn?: string;
  readonly causeOfDeath?: CauseOfDeath;
  readonly lastHit?: LastHit | undefined;
  lootable?: boolean;
  corpse?: CorpseRecord | undefined;
  ragdoll?: VisualRagdoll | undefined;
  startRagdoll(): void;
}
