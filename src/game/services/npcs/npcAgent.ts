import type { V, Vector3Like } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { NpcActionContext } from '#simulation/npc/actions/actionContext.ts';
import type { RouteOptions } from '#simulation/npc/actions/actionController.ts';
import type { ActionListing } from '#simulation/npc/tasks/actionRegistry.ts';
import type { HostInspection } from '#simulation/npc/tasks/controllerHost.ts';
import type { NpcTarget, NpcTargetReference, TargetInspection } from '#simulation/npc/tasks/targetScope.ts';
import type { NpcActionDefinition, NpcTask } from '#simulation/npc/tasks/task.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { Spot } from '../spot.ts';

export interface AgentFacts {
  readonly actor: Character;
  /** Seconds: the length of this step, the time in the current fight mode, and the world time. */
  readonly dt: number;
  readonly elapsed: number;
  readonly time: number;
  readonly receivingTreatment: boolean;
  readonly afraid: boolean;
  /** The enemy in sight, and the position of its feet. */
  readonly target: Character | undefined;
  readonly targetPosition: V | undefined;
  readonly underFire: boolean;
  /** The reach of the held weapon, in metres. */
  readonly weaponRange: number;
  readonly navigation: { readonly waiting: boolean; readonly failed: boolean };
  /** The position of the feet. */
  readonly position: V;
  readonly healthFraction: number;
}

/** Actions that last for one step. They are refused in `decide`, `score` and `prepare`. */
export interface AgentActions {
  /** Stops the route. */
  stop(): void;
  /** Swims towards the nearest shore or boat. */
  swim(): void;
  /** Sets or clears the idle animation: "cower", "chat", "look", "phone", "sit", "smoke" or "idle". */
  activity(id?: string | null): void;
  /** Radians. */
  face(yaw: number): void;
  turn(angle: number): void;
  /** Holds and reloads the best weapon for the target's distance. */
  readyWeapon(): void;
  /** Fires at the target in sight. Returns whether it did. */
  engage(): boolean;
  /** Moves in legs of `step` metres (1 to 20) that prefer cover. Returns whether it is moving. */
  advanceToward(place: Spot, options?: { readonly step?: number; readonly sprint?: boolean }): boolean;
  /** Follows a route. Returns whether it is moving. */
  moveTo(place: Spot, options?: Omit<RouteOptions, 'y'>): boolean;
  /** Stands and turns at `rate` radians per second. */
  idleLook(rate?: number): void;
}

/** A mode's access to one NPC controller. It stops working when that is released. */
export interface NpcAgent extends AgentFacts, AgentActions {
  hasAbility(name: string): boolean;
  /** `propose(task)` gives it a task, and `cancel(id)` withdraws that. */
  readonly tasks: {
    /** Returns the task's id. */
    propose(task: NpcTask): string;
    /** Returns whether the task existed. */
    cancel(id: string): boolean;
    inspect(): HostInspection;
  };
  /** Creates the targets of tasks. */
  readonly targets: {
    actor(actor: ActorRef): NpcTargetReference;
    vehicle(vehicle: object): NpcTargetReference;
    position(place: Spot): Vector3Like;
    inspect(target: NpcTarget): TargetInspection | undefined;
  };
  /** Extends this NPC with action types and resources. Their ids must contain a dot. */
  readonly actions: {
    define(id: string, definition: NpcActionDefinition<NpcActionContext>): void;
    resource(id: string): void;
    list(): ActionListing[];
  };
}
