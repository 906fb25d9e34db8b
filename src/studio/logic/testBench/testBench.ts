import { type LogicProject, savedBlocks } from '#content/projects/logic/logicProject.ts';
import { clamp } from '#core/math.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import type { LogicProblem } from '#game/logic/runtime/host.ts';
import { missingIds } from '../blockEditor/contentHints.ts';
import { createLogicPreview, type LogicPreview } from './logicPreview.ts';
import { FULL_HEALTH, PreviewActor, type SpawnedPlayer, START } from './previewWorld.ts';

const DEFAULT_HEALTH = 25;
/** A killer for projects without teams. */
const NO_TEAM = 'none';

export type TestEvent = 'playerSpawn' | 'playerDeath' | 'npcDeath' | 'deathContinued' | 'hurt' | 'signal';

/** The test panel's fields, as typed. They outlast a test. */
export class TestInputs {
  health = String(DEFAULT_HEALTH);
  signal = '';
  seconds = '1';
}

/** A running test. Each operation returns the text for the status line. */
export class TestBench {
  readonly preview: LogicPreview;
  /** Whom the events can credit with a hit or a kill: labels by team id, or by the empty text for nobody. */
  readonly killers: ReadonlyMap<string, string>;
  killerTeam: string;
  /** Those of the last operation. */
  problems: readonly LogicProblem[] = [];
  /** In a game mode, only a block brings dead players back. */
  readonly lacksRespawn: boolean;
  /** The bench accepts any id, a game doesn't. */
  readonly missingIds: readonly string[];
  readonly inputs: TestInputs;
  readonly #huds: readonly string[];
  /** Joins once a killer is needed. */
  #opponent: SpawnedPlayer | undefined;

  /** Throws if the project doesn't compile. */
  constructor(project: LogicProject, inputs: TestInputs) {
    const program = compileLogicProject(project);
    this.preview = createLogicPreview(program);
    this.#huds = program.huds.map(({ id }) => id);
    const { teams } = this.preview;
    const [firstTeam = NO_TEAM] = teams.keys();
    this.killerTeam = firstTeam;
    this.killers = new Map([
      ['', 'No credited killer'],
      ...(teams.size > 0 ? teams : new Map([[NO_TEAM, 'Another player']])),
    ]);
    this.lacksRespawn =
      project.kind === 'mode' &&
      savedBlocks(project.scripts).every(({ type }) => type !== 'zb_respawn_player');
    this.missingIds = missingIds(project.scripts);
    this.inputs = inputs;
  }

  started(): string {
    return this.#outcome('Test started. Trigger an event to see what changes.');
  }

  send(button: TestEvent): string {
    const { runtime, viewer, teams } = this.preview;
    const before = new Set(runtime.problems);
    this.#events[button]();
    const problems = runtime.problems.filter((problem) => !before.has(problem));
    const team = button === 'playerSpawn' && teams.get(viewer.character.team);
    return this.#outcome(team ? `Spawned on ${team}` : 'Test event sent.', problems);
  }

  toggleZone(): string {
    const { character } = this.preview.viewer;
    this.preview.moveViewer(character.x !== 0);
    return this.#outcome(character.x === 0 ? 'Entered Center.' : 'Left Center.');
  }

  advance(): string {
    this.preview.advance(Number.parseFloat(this.inputs.seconds));
    return this.#outcome('Test time advanced.');
  }

  press(hud: string, button: string): string {
    const { runtime, viewer } = this.preview;
    const isPressable = runtime.hudStatus(hud, viewer)?.cursor;
    const problems = runtime.dispatch('hudButton', {
      button,
      participant: viewer,
      character: viewer.character,
    });
    const inGame = isPressable ? '' : ' In a game, it needs the HUD to be shown as a cursor screen.';
    return this.#outcome(`Test event sent.${inGame}`, problems);
  }

  pick(token: string, index: number): string {
    this.preview.runtime.presentation.pick(this.preview.viewer, token, index);
    return this.#outcome('Test event sent.');
  }

  /** Each can be sent at any time: the player comes alive or dies as it needs. */
  readonly #events: Readonly<Record<TestEvent, () => void>> = {
    playerSpawn: () => {
      const { world, viewer } = this.preview;
      if (viewer.character.alive) viewer.character.revive();
      else world.embody(viewer);
      world.announceSpawn(viewer);
    },
    playerDeath: () => this.#kill(this.preview.viewer.character),
    npcDeath: () => this.#kill(new PreviewActor(this.preview.world, '', START)),
    deathContinued: () => {
      const { character } = this.preview.viewer;
      Object.assign(character, { health: 0, alive: false });
      character.continueDeath();
    },
    hurt: () => {
      const typed = Number.parseFloat(this.inputs.health);
      const health = Number.isNaN(typed) ? DEFAULT_HEALTH : clamp(typed, 0, FULL_HEALTH);
      const killer = this.#killer();
      const { character } = this.preview.viewer;
      character.revive();
      character.hit(FULL_HEALTH - health, killer);
    },
    signal: () => {
      const { runtime, viewer } = this.preview;
      const signal = this.inputs.signal.trim();
      const { character } = viewer;
      if (signal) runtime.dispatch('signal', { signal, participant: viewer, character });
    },
  };

  #kill(victim: PreviewActor): void {
    const killer = this.#killer();
    victim.revive();
    victim.lastAttacker = killer;
    victim.die(killer);
  }

  #killer(): PreviewActor | undefined {
    const { world } = this.preview;
    if (!this.killerTeam) return undefined;
    if (!this.#opponent) {
      this.#opponent = world.join({ name: 'Other player' });
      world.announceSpawn(this.#opponent);
    } else if (!this.#opponent.character.alive) {
      world.embody(this.#opponent);
      world.announceSpawn(this.#opponent);
    }
    const { character } = this.#opponent;
    if (this.killerTeam !== NO_TEAM) character.team = this.killerTeam;
    return character;
  }

  /** Those of the HUDs that the player sees. */
  #hudProblems(): LogicProblem[] {
    const { runtime, viewer } = this.preview;
    const before = new Set(runtime.problems);
    for (const id of this.#huds) runtime.hudStatus(id, viewer);
    return runtime.problems.filter((problem) => !before.has(problem));
  }

  #outcome(success: string, stackProblems = this.preview.runtime.problems): string {
    const problems = stackProblems.filter(({ event }) => event !== 'hud');
    problems.push(...this.#hudProblems());
    this.problems = problems;
    if (problems.length === 0) return success;
    return problems.length === 1
      ? 'A block could not run. Its stack stopped; see Problems.'
      : `${problems.length} blocks could not run. Their stacks stopped; see Problems.`;
  }
}
