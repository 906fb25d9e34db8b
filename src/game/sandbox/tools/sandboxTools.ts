import { CreatorTool } from '#content/documents/creatorTool.ts';
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { V, Vector3Tuple } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';
import { spawnRegistry } from '../catalog/spawnRegistry.ts';
import type { ConstructionAction, ConstructionSettings } from '../construction/constructionSettings.ts';
import type { BuildTargetInfo, HeldBody } from '../construction/constructionState.ts';
import type { ConstructionStatus } from '../construction/constructionStatus.ts';
import { ConstructionTools } from '../construction/constructionTools.ts';
import type { UndoResult } from '../construction/history.ts';
import { poseOf } from '../construction/target.ts';
import { copyOfEntry } from './copyOfEntry.ts';
import { release, steerHeld } from './gravityTool.ts';
import { entrySpot, placementProblem, toolSurface, yawAt } from './placement.ts';
import {
  SANDBOX_CREATOR_MODES,
  type SandboxCreatorMode,
  type SandboxMode,
  type SpawnOptions,
} from './sandboxHooks.ts';
import { readToolInput, runToolCommand } from './toolCommands.ts';
import type { ToolCommand, ToolGunState, ToolInputs } from './toolGunState.ts';

/**
 * One participant's tool gun, on the host that simulates the round. It reads only its character's input, so it serves
 * local and remote players alike. The mode supplies the rules, and calls `update` and `physicsStep`.
 */
export class SandboxTools implements ToolGunState {
  readonly mode: SandboxMode;
  readonly world: World;
  readonly participant: Participant;
  /** The id of the spawn entry that the spawn tool places. */
  selected = 'prop:crate';
  options: Partial<SpawnOptions> = { faction: 'friendly', ai: true, modelId: '' };
  readonly construction: ConstructionTools;
  distance = 6;
  held: HeldBody | undefined;
  wasUsing = false;
  wasAiming = false;
  readonly creator: CreatorTool<ToolInputs>;
  /** Undefined if no mode is granted. */
  creatorMode: SandboxCreatorMode | undefined;

  constructor(mode: SandboxMode, participant: Participant) {
    this.mode = mode;
    this.world = mode.world;
    this.participant = participant;
    this.construction = new ConstructionTools(this);
    const { creatorModes } = mode.constructor as { readonly creatorModes?: readonly string[] };
    const granted = SANDBOX_CREATOR_MODES.filter((name) => creatorModes?.includes(name) ?? true);
    this.creator = new CreatorTool({
      execute: (command) => this.run(command),
      allows: (wanted) => granted.some((name) => name === wanted && this.#modeAllows(name)),
    });
    [this.creatorMode] = this.availableModes();
  }

  /** The participant's character, while it is alive. */
  get character(): Character | undefined {
    const { character } = this.participant;
    return character?.alive ? character : undefined;
  }

  availableModes(): SandboxCreatorMode[] {
    return SANDBOX_CREATOR_MODES.filter((name) => this.creator.allows(name));
  }

  /** Returns false if the mode isn't granted. */
  setMode(wanted: string): boolean {
    const name = this.availableModes().find((available) => available === wanted);
    if (!name) {
      this.say('That tool gun mode is unavailable here');
      return false;
    }
    if (name !== 'manipulate') this.construction.interrupt();
    this.creatorMode = name;
    const { character } = this;
    if (character) character.creatorMode = name;
    character?.onInventoryChanged();
    return true;
  }

  /** Call once per simulation step. */
  update(): void {
    readToolInput(this);
  }

  /** Call before every physics step. */
  physicsStep(dt: number): void {
    steerHeld(this, dt);
  }

  run(command: ToolCommand): unknown {
    return runToolCommand(this, command);
  }

  /** Spawns the selected entry at the crosshair, and returns it. Refusals are said, not thrown. */
  place(): unknown {
    const { mode, participant, character, world } = this;
    if (!this.creator.allows('spawn')) return void this.say('Spawning is unavailable here');
    const entry = spawnRegistry.get(this.selected);
    if (!character || !entry) return undefined;
    const { base: point } = entrySpot(world, character, entry);
    const problem = this.placement(entry, point);
    if (problem) return void this.say(problem);
    try {
      return mode.spawn(participant, entry.id, point, this.options);
    } catch (refusal) {
      return void this.say(reasonOf(refusal));
    }
  }

  /** The point that a character aims at; by default the participant's own. */
  surface(character = this.character): V | undefined {
    return character && toolSurface(this.world, character);
  }

  /** Why the entry can't be placed at the point; empty if it can. */
  placement(entry: SpawnEntry, point: V): string {
    const ask = () => this.mode.spawnProblem?.(this.participant, copyOfEntry(entry), point.clone());
    const { world, character } = this;
    const { previewObject } = entry;
    const facing = character && character.worldYaw() + Math.PI;
    const yaw = character && previewObject ? yawAt(world, character, previewObject, point) : facing;
    const problem = placementProblem(world, entry, point, yaw);
    return problem || String(this.#hook('spawnProblem', ask) || '');
  }

  setConstruction(action: ConstructionAction, settings?: Partial<ConstructionSettings>): void {
    assert(this.creator.allows('manipulate'), 'Construction is unavailable here');
    this.construction.configure(action, settings);
    this.say(`Gravity tool: ${action}. Aim and click; Tab changes the action.`);
  }

  constructionStatus(): ConstructionStatus {
    return this.construction.state();
  }

  release(throwIt = false): void {
    release(this, throwIt);
  }

  heldPosition(): Vector3Tuple | undefined {
    return this.held?.body.isValid() ? poseOf(this.held).position.toArray() : undefined;
  }

  /** Adds an undo step that hands the entity back to the mode for removal. */
  rememberSpawn(entity: object): void {
    this.construction.remember(() => ({ kind: 'spawn', entity }));
  }

  undo(): UndoResult | undefined {
    return this.construction.undo();
  }

  clearHistory(): void {
    this.construction.clear();
  }

  dispose(): void {
    this.release();
    this.clearHistory();
  }

  say(text: string): void {
    this.#hook('say', () => this.mode.say(this.participant, text));
  }

  isHeld(body: RigidBody | undefined): boolean {
    const { physics } = this.world;
    if (!physics || !body) return false;
    return joinedBodies(physics, body, 'welds').some(
      (part) => !!this.#hook('toolsHolding', () => this.mode.toolsHolding(part)),
    );
  }

  canBuild(target: BuildTargetInfo, action: ConstructionAction): boolean | undefined {
    const ruling = this.#hook('canBuild', () => this.mode.canBuild?.(this.participant, target, action));
    return typeof ruling === 'boolean' ? ruling : undefined;
  }

  #modeAllows(name: SandboxCreatorMode): boolean {
    return !!(this.#hook('creatorAllows', () => this.mode.creatorAllows?.(this.participant, name)) ?? true);
  }

  /** A hook that fails counts as returning nothing. */
  #hook(name: string, call: () => unknown): unknown {
    return this.world.guard.run(`The mode hook ${name}`, call, undefined);
  }
}
