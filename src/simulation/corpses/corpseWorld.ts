import type { Bounds } from '#core/bounds.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { Actor, HasEvents, HasMode, HasRemote, HasScene, HasTime, ModeOwnership } from '../world.ts';
import type { BodyWorld } from './body/corpseBody.ts';
import type { CauseOfDeath, DeathParticipant } from './corpseRecord.ts';

export interface DeathContext {
  readonly vehicleDestroyed?: boolean;
  readonly vehicleType?: string;
  readonly position?: Vector3Tuple;
}

/** Whether a corpse remains, whether it can be looted, and its position. */
export interface DeathOutcome {
  readonly corpse?: boolean;
  readonly loot?: boolean;
  readonly position?: Vector3Tuple;
}

/** A participant's current death, as plain data. Times are world seconds. */
export interface DeathInspection {
  readonly id: string;
  /** Undefined if the death left nothing. */
  readonly corpseId: string | undefined;
  readonly at: number;
  /** When they may continue, and the seconds until then. */
  readonly readyAt: number;
  readonly remaining: number;
  readonly ready: boolean;
  readonly continued: boolean;
  readonly position: Vector3Tuple;
  readonly cause: CauseOfDeath | undefined;
}

export interface DeathHooks extends ModeOwnership {
  deathOutcome(actor: Actor, context: DeathContext): DeathOutcome | undefined;
  onDeathContinue(participant: DeathParticipant, death: DeathInspection): void;
}

export interface CorpseEvents {
  /** A body or loot bag has disappeared. */
  corpseRemoved: { readonly id: string };
  /** A dead player chose to continue. */
  deathContinued: { readonly participant: DeathParticipant };
}

export interface CorpseVisuals {
  /** Creates a loot bag's model, centred on its origin. The presentation owns its geometry and materials. */
  lootBag(): Object3D;
}

/** What the corpse system needs from its world. */
export interface CorpseWorld
  extends BodyWorld,
    HasTime,
    HasEvents<CorpseEvents>,
    HasMode<DeathHooks>,
    HasScene<CorpseVisuals>,
    HasRemote {
  readonly bounds: Bounds;
  readonly participants: readonly DeathParticipant[];
  readonly replication: { readonly round: number };
}
