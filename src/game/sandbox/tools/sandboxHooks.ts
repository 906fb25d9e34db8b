// The contract between a sandbox mode, its players' tool guns and their clients.
import type { V, Vector3Tuple } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';
import type { ConstructionAction } from '../construction/constructionSettings.ts';
import type { BuildTargetInfo } from '../construction/constructionState.ts';
import type { ConstructionStatus } from '../construction/constructionStatus.ts';

/** The tool gun modes that a game supports; the Studio has more. */
export const SANDBOX_CREATOR_MODES = Object.freeze(['spawn', 'manipulate'] as const);
export type SandboxCreatorMode = (typeof SANDBOX_CREATOR_MODES)[number];

/** The player's choices for spawned NPCs. */
export interface SpawnOptions {
  readonly faction: string;
  /** Whether the NPC gets a brain. */
  readonly ai: boolean;
  /** A character model; empty for the role's own. */
  readonly modelId: string;
}

/** The rules that a mode supplies to its tool guns. Its class may also restrict them with `static creatorModes`. */
export interface SandboxHooks {
  /** Shows a report or refusal to one participant. */
  say(participant: Participant, text: string): void;
  /** Creates the entry and returns it. A thrown error's message is said to the participant. */
  spawn(participant: Participant, entryId: string, point: V, options: Partial<SpawnOptions>): unknown;
  /** Whether any participant's tool gun holds the body. */
  toolsHolding(body: RigidBody): boolean;
  /** True allows and false denies; any other result leaves it to the ownership rule. */
  canBuild?(participant: Participant, target: BuildTargetInfo, action: ConstructionAction): unknown;
  /** A falsy result other than undefined or null withdraws the tool gun mode from the participant. */
  creatorAllows?(participant: Participant, mode: SandboxCreatorMode): unknown;
  /** A non-empty text refuses the placement. */
  spawnProblem?(participant: Participant, entry: SpawnEntry, point: V): unknown;
}

export interface SandboxMode extends SandboxHooks {
  readonly world: World;
}

/** The tool gun's part of a sandbox mode's status, read by the spawn menu and the tool preview. */
export interface ToolGunStatus {
  /** The selected spawn entry's id. */
  readonly selected?: string;
  /** How many things the viewer has spawned. */
  readonly spawned?: number;
  /** How many they may have; defaults to 200. */
  readonly spawnLimit?: number;
  /** Why they can't spawn the selected entry anywhere. The tool preview then is red. */
  readonly spawnProblem?: string | undefined;
  readonly message?: string;
  readonly creatorMode?: SandboxCreatorMode;
  readonly creatorModes?: readonly SandboxCreatorMode[];
  readonly construction?: ConstructionStatus;
  /** The position of the held body. */
  readonly held?: Vector3Tuple;
}
