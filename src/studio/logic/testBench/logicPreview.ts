// The Logic Workshop's test bench: runs a program without a world. Time passes only when it is told to.
import { assert, isWithin } from '#core/checks.ts';
import type { LogicProgram } from '#game/logic/language/program.ts';
import { createLogicRuntime, type LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import { ScriptTimers } from '#game/scripts/scriptTimers.ts';
import { Factions } from '#game/world/factions/factions.ts';
import { previewGameplay } from './previewGameplay.ts';
import {
  type PreviewActor,
  type PreviewPlayer,
  PreviewWorld,
  type SpawnedPlayer,
  START,
} from './previewWorld.ts';

const MAX_ADVANCE_SECONDS = 60;
/** Short, so that a resumed stack can wait again within one advance. */
const STEP_SECONDS = 0.05;

export interface LogicPreview {
  readonly runtime: LogicRuntime;
  /** Names by id. */
  readonly teams: ReadonlyMap<string, string>;
  readonly viewer: SpawnedPlayer;
  readonly world: PreviewWorld;
  /** Puts the viewer's body inside or outside the zone. */
  moveViewer(inside: boolean): void;
  advance(seconds: number): void;
}

export function createLogicPreview(program: LogicProgram): LogicPreview {
  // Nobody here has eyes or grudges: only the teams and their relationships count.
  const factions = new Factions({ characters: [], friendlyFire: false, time: 0, lineOfSight: () => false });
  const timers: ScriptTimers[] = [];
  const player: PreviewPlayer = { name: 'Preview player' };
  const world = new PreviewWorld((event, payload) => runtime.dispatch(event, payload));
  world.players.push(player);
  const runtime: LogicRuntime = createLogicRuntime(program, {
    gameplay: previewGameplay(world),
    players: () => world.players,
    random: Math.random,
    createTimers() {
      const group = new ScriptTimers();
      timers.push(group);
      return group;
    },
    createTeam(id, label) {
      factions.define(id, { label });
      return id;
    },
    listTeams: () => factions.list(),
    hasTeam: (id) => factions.has(id),
    teamOf: ({ team }: PreviewActor) => (factions.has(team) ? team : undefined),
    assignTeam: (actor, team) => Object.assign(actor, { team }),
    setRelationship: (left, right, relation) => factions.setRelationship(left, right, relation),
  });
  runtime.dispatch('worldStart');
  const viewer = world.join(player);
  return {
    runtime,
    get teams() {
      return new Map(factions.list().map((id) => [id, factions.get(id)?.label ?? id]));
    },
    viewer,
    world,
    moveViewer(inside) {
      viewer.character.x = inside ? 0 : START.x;
      runtime.update();
    },
    advance(seconds) {
      assert(isWithin(seconds, 0, MAX_ADVANCE_SECONDS), 'Advance by 0 to 60 seconds.');
      const steps = Math.max(1, Math.ceil(seconds / STEP_SECONDS));
      for (let step = 0; step < steps; step++) {
        world.advance(seconds / steps);
        for (const group of [...timers]) group.update(seconds / steps);
        runtime.update();
      }
    },
  };
}
