// A participant's tool gun as its mode sees it.
import { assert } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import type { V, Vector3Tuple } from '#core/vector.ts';
import type { SpawnEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type {
  ConstructionAction,
  ConstructionSettings,
} from '#game/sandbox/construction/constructionSettings.ts';
import type { ConstructionStatus } from '#game/sandbox/construction/constructionStatus.ts';
import type { UndoResult } from '#game/sandbox/construction/history.ts';
import type { SandboxCreatorMode, SpawnOptions } from '#game/sandbox/tools/sandboxHooks.ts';
import type { SandboxTools } from '#game/sandbox/tools/sandboxTools.ts';
import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';

/** Keep it in `participant.data.tools`. Every member but `dispose` throws once it is disposed or its participant left. */
export interface ToolGun {
  /** The id of the spawn entry that the spawn tool places. */
  selected: string;
  /** Passed to the mode's `spawn` hook. Read and written as a copy. */
  options: Partial<SpawnOptions>;
  /** The point that a character aims at; by default the participant's, if alive. */
  surface(character?: Character): V | undefined;
  /** Why the entry can't be placed at the position; empty if it can. */
  placement(entry: SpawnEntry, position: Spot): string;
  /** Spawns the selected entry at the crosshair through the mode's `spawn` hook, and returns its result. */
  place(): unknown;
  /** Call once per simulation step. */
  update(): void;
  /** Call from the mode's `physicsStep` hook. */
  physicsStep(dt: number): void;
  /** Lets go of the held body. */
  release(): void;
  setConstruction(action: ConstructionAction, settings?: Partial<ConstructionSettings>): void;
  constructionStatus(): ConstructionStatus;
  /** Adds an undo step for something that `sandbox.create` made for this participant. */
  rememberSpawn(thing: object): void;
  undo(): UndoResult | undefined;
  clearHistory(): void;
  readonly creatorMode: SandboxCreatorMode | undefined;
  availableModes(): SandboxCreatorMode[];
  /** Returns false if the mode isn't granted. */
  setMode(mode: string): boolean;
  heldPosition(): Vector3Tuple | undefined;
  /** Whether it holds this prop, object, vehicle or boat. */
  holds(thing: object): boolean;
  holdsBody(body: RigidBody): boolean;
  dispose(): void;
}

interface ToolGunSession {
  /** The tool guns that aren't disposed. */
  readonly toolGuns: Set<SandboxTools>;
  isSpawnOf(participant: Participant, thing: object): boolean;
}

export function holdsThing({ held }: SandboxTools, thing: object): boolean {
  if (!held) return false;
  const { body } = thing as { readonly body?: unknown };
  return held.body === body || held.entity === thing || held.target?.object?.handle === thing;
}

export function createToolGun(
  tools: SandboxTools,
  { world, active, actor, point }: ServiceContext,
  { toolGuns, isSpawnOf }: ToolGunSession,
): ToolGun {
  const { participant } = tools;
  const live = (): SandboxTools => {
    active();
    const isLive = toolGuns.has(tools) && world.participants.includes(participant);
    assert(isLive, 'Sandbox tools are disposed or participant left');
    return tools;
  };
  toolGuns.add(tools);
  return Object.freeze<ToolGun>({
    get selected() {
      return live().selected;
    },
    set selected(id) {
      live();
      assert(spawnRegistry.get(id), 'Unknown spawn entry');
      tools.selected = id;
    },
    get options() {
      return cloneData(live().options);
    },
    set options(options) {
      live().options = cloneData({ ...options });
    },
    surface: (character) => live().surface(character && actor(character)),
    placement: (entry, position) => live().placement(entry, point(position)),
    place: () => live().place(),
    update: () => live().update(),
    physicsStep: (dt) => live().physicsStep(dt),
    release: () => live().release(),
    setConstruction: (action, settings) => live().setConstruction(action, settings),
    constructionStatus: () => live().constructionStatus(),
    rememberSpawn(thing) {
      live();
      assert(isSpawnOf(participant, thing), 'Unknown or foreign sandbox spawn');
      tools.rememberSpawn(thing);
    },
    undo: () => live().undo(),
    clearHistory: () => live().clearHistory(),
    get creatorMode() {
      return live().creatorMode;
    },
    availableModes: () => live().availableModes(),
    setMode: (mode) => live().setMode(String(mode)),
    heldPosition: () => live().heldPosition(),
    holds: (thing) => holdsThing(live(), thing),
    holdsBody: (body) => !!body && live().held?.body === body,
    dispose() {
      tools.dispose();
      toolGuns.delete(tools);
    },
  });
}
