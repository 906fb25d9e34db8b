// The fields of a replicated character. Those from `vitals` on reach only its own player.
import type { MovementState } from '#simulation/characters/characterState.ts';
import type { Numbers } from './interpolation.ts';
import type { InventoryState, ItemStates } from './itemFromState.ts';

export const BLENDED_POSE = ['lean', 'crouch', 'prone', 'aimT', 'fireAnim', 'throwAnim', 'reloadT'] as const;

export interface Identity {
  readonly name?: unknown;
  readonly team?: string;
  readonly classId?: string | null;
  readonly modelId?: string | null;
  readonly shirt?: number;
  readonly isPlayer?: boolean;
  readonly role?: string | null;
  readonly bodyId?: string;
  readonly roleOwner?: string | null;
  /** The player has chosen the model, and keeps its face in every life. */
  readonly ownModel?: true;
}

export interface Pose extends Partial<Readonly<Record<(typeof BLENDED_POSE)[number], number>>> {
  readonly state: MovementState;
  readonly moving?: boolean;
  readonly sprinting?: boolean;
  readonly activity?: string | null;
  readonly creatorMode?: string | null;
  /** The id of the item in hand, and those of its attachments. */
  readonly held: string;
  readonly attachments?: unknown;
  /** The fraction of a melee swing; −1 without one. */
  readonly swingPhase?: number;
  /** The network id of the character that this medic is treating. */
  readonly patient?: number | null;
  /** Only of swimmers. */
  readonly stamina?: number;
}

/** Network ids, and a seat's index. */
export interface Attachment {
  readonly boat: number | null;
  readonly vehicle: number | null;
  readonly seat: number | null;
}

export interface CharacterFields {
  readonly identity?: Identity;
  readonly tag?: { readonly text?: unknown; readonly none?: true; readonly auto?: true };
  readonly transform?: {
    readonly position: Numbers;
    /** The feet in boat space. */
    readonly local?: Numbers;
    readonly yaw: number;
    readonly pitch: number;
    readonly velocity: Numbers;
  };
  readonly pose?: Pose;
  readonly attachment?: Attachment;
  readonly clothing?: ItemStates;
  readonly vitals?: Partial<Readonly<Record<'health' | 'armor' | 'armorMax' | 'stamina', number>>>;
  readonly movement?: {
    readonly velocity?: Numbers;
    readonly staminaIdle?: number;
    readonly exhausted?: boolean;
    readonly stateT?: number;
    readonly movementController?: string | null;
    readonly inputProfile?: string | null;
    readonly controllerState?: unknown;
  };
  readonly wallet?: { readonly cash?: number; readonly points?: number };
  readonly inventory?: InventoryState;
}
