// The Logic Workshop's test bench: runs a program without a world. Time passes only when it is told to.
import { assert, isWithin } from '#core/checks.ts';
import type { LogicProgram } from '#game/logic/language/program.ts';
import { createLogicRuntime, type LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import { ScriptTimers } from '#game/scripts/scriptTimers.ts';
import {
  newActor,
  type PreviewActor,
  type PreviewPlayer,
  previewGameplay,
  START,
} from './previewGameplay.ts';

const MAX_ADVANCE_SECONDS = 60;
/** Short, so that a resumed stack can wait again within one advance. */
const STEP_SECONDS = 0.05;

export interface LogicPreview {
  readonly runtime: LogicRuntime;
  /** Names by id. */
  readonly teams: ReadonlyMap<string, string>;
  readonly viewer: PreviewPlayer;
  /** Puts the viewer's body inside or outside the zone. */
  moveViewer(inside: boolean): void;
  advance(seconds: number): void;
}

export function createLogicPreview(program: LogicProgram): LogicPreview {
  const teams = new Map<string, string>();
  const timers: ScriptTimers[] = [];
  const name = 'Preview player';
  const viewer: PreviewPlayer = { name, character: { ...newActor(name, START), isPlayer: true } };
  viewer.character.participant = viewer;
  const runtime: LogicRuntime = createLogicRuntime(program, {
    gameplay: previewGameplay([viewer.character], (event, payload) => runtime.dispatch(event, payload)),
    players: () => [viewer],
    random: Math.random,
    createTimers() {
      const group = new ScriptTimers();
      timers.push(group);
      return group;
    },
    createTeam(id, label) {
      teams.set(id, label);
      return id;
    },
    listTeams: () => [...teams.keys()],
    hasTeam: (id) => teams.has(id),
    teamOf: ({ team }: PreviewActor) => (team !== undefined && teams.has(team) ? team : undefined),
    assignTeam: (actor, team) => Object.assign(actor, { team }),
    setRelationship() {},
  });
  runtime.dispatch('worldStart');
  runtime.dispatch('playerJoined', { participant: viewer });
  return {
    runtime,
    teams,
    viewer,
    moveViewer(inside) {
      viewer.character.x = inside ? 0 : START.x;
      runtime.update();
    },
    advance(seconds) {
      assert(isWithin(seconds, 0, MAX_ADVANCE_SECONDS), 'Advance by 0 to 60 seconds.');
      const steps = Math.max(1, Math.ceil(seconds / STEP_SECONDS));
      for (let step = 0; step < steps; step++) {
        for (const group of [...timers]) group.update(seconds / steps);
        runtime.update();
      }
    },
  };
}
