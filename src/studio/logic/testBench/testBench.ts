import { type LogicProject, savedBlocks } from '#content/projects/logic/logicProject.ts';
import { clamp } from '#core/math.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import type { LogicProblem } from '#game/logic/runtime/host.ts';
import { missingIds } from '../blockEditor/contentHints.ts';
import { createLogicPreview, type LogicPreview } from './logicPreview.ts';
import { newActor, START } from './previewGameplay.ts';

const FULL_HEALTH = 100;
const DEFAULT_HEALTH = 25;

/** The runtime's event for each button of the test panel. */
const EVENTS = {
  playerSpawn: 'playerSpawn',
  playerDeath: 'death',
  npcDeath: 'death',
  deathContinued: 'deathContinued',
  hurt: 'hurt',
  signal: 'signal',
} as const;
export type TestEvent = keyof typeof EVENTS;

/** The test panel's fields, as typed. They outlast a test. */
export class TestInputs {
  health = String(DEFAULT_HEALTH);
  signal = '';
  seconds = '1';
}

/** A running test. Each operation returns the text for the status line. */
export class TestBench {
  readonly preview: LogicPreview;
  /** The team credited with kills, or empty. */
  killerTeam: string;
  /** Those of the last operation. */
  problems: readonly LogicProblem[] = [];
  /** In a game mode, only a block brings dead players back. */
  readonly lacksRespawn: boolean;
  /** The bench accepts any id, a game doesn't. */
  readonly missingIds: readonly string[];
  readonly #inputs: TestInputs;

  /** Throws if the project doesn't compile. */
  constructor(project: LogicProject, inputs: TestInputs) {
    this.preview = createLogicPreview(compileLogicProject(project));
    this.killerTeam = this.preview.teams.keys().next().value ?? '';
    this.lacksRespawn =
      project.kind === 'mode' &&
      savedBlocks(project.scripts).every(({ type }) => type !== 'zb_respawn_player');
    this.missingIds = missingIds(project.scripts);
    this.#inputs = inputs;
  }

  started(): string {
    return this.#outcome('Test started. Trigger an event to see what changes.');
  }

  send(button: TestEvent): string {
    const { runtime, viewer, teams } = this.preview;
    const character = this.#characterFor(button);
    const { health } = character;
    const killer = this.killerTeam ? { ...newActor('', START), team: this.killerTeam } : undefined;
    const problems = runtime.dispatch(EVENTS[button], {
      character,
      participant: button === 'npcDeath' ? undefined : viewer,
      killer,
      attacker: killer,
      health,
      previousHealth: FULL_HEALTH,
      amount: FULL_HEALTH - health,
      signal: this.#inputs.signal,
    });
    const team = button === 'playerSpawn' && teams.get(viewer.character.team ?? '');
    return this.#outcome(team ? `Spawned on ${team}` : 'Test event sent.', problems);
  }

  toggleZone(): string {
    const { character } = this.preview.viewer;
    this.preview.moveViewer(character.x !== 0);
    return this.#outcome(character.x === 0 ? 'Entered Center.' : 'Left Center.');
  }

  advance(): string {
    this.preview.advance(Number.parseFloat(this.#inputs.seconds));
    return this.#outcome('Test time advanced.');
  }

  press(button: string): string {
    const { runtime, viewer } = this.preview;
    const problems = runtime.dispatch('hudButton', {
      button,
      participant: viewer,
      character: viewer.character,
    });
    return this.#outcome('Test event sent.', problems);
  }

  pick(token: string, index: number): string {
    this.preview.runtime.presentation.pick(this.preview.viewer, token, index);
    return this.#outcome('Test event sent.');
  }

  #characterFor(button: TestEvent): { readonly health: number } {
    const { viewer } = this.preview;
    if (button === 'npcDeath') return { ...newActor('', START), health: 0 };
    const player = { isPlayer: true, participant: viewer };
    if (button === 'signal') return { ...player, health: FULL_HEALTH };
    const typed = Number.parseFloat(this.#inputs.health);
    const hurt = Number.isNaN(typed) ? DEFAULT_HEALTH : clamp(typed, 0, FULL_HEALTH);
    const health = { playerSpawn: FULL_HEALTH, playerDeath: 0, deathContinued: 0, hurt }[button];
    return Object.assign(viewer.character, player, { health });
  }

  #outcome(success: string, problems = this.preview.runtime.problems): string {
    this.problems = [...problems];
    if (problems.length === 0) return success;
    return problems.length === 1
      ? 'A block could not run. Its stack stopped; see Problems.'
      : `${problems.length} blocks could not run. Their stacks stopped; see Problems.`;
  }
}
