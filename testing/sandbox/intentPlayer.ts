import { V, type Vector3Tuple } from '#core/vector.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Intent } from '#simulation/playerInput/intent.ts';
import type { IntentController } from '#simulation/playerInput/intentController.ts';
import { createTestWorld, type TestGame, type TestWorldOptions } from '../testWorld.ts';
import { type SandboxPlayer, surveyWorld } from './builds.ts';

/** The view angles at which a character looks at a point. */
export function anglesTo(character: Character, point: Vector3Tuple): { yaw: number; pitch: number } {
  const { x, y, z } = new V(...point).sub(character.eyeWorld(new V()));
  return { yaw: Math.atan2(-x, -z), pitch: Math.atan2(y, Math.hypot(x, z)) };
}

/** Drives a participant of a headless sandbox round by intents and commands. */
export function intentPlayer({ world, step }: TestGame, participant = world.viewer) {
  if (!participant) throw new Error('There is no participant to drive');
  const body = (): Character => participant.character as Character;
  const command = (name: string, ...args: unknown[]): void => void world.commandFrom(participant, name, args);
  const submit = (intent: Intent, seconds?: number): void => {
    (participant.controller as unknown as IntentController).submit(intent);
    step(seconds);
  };
  const press = (button: 'useTool' | 'aim'): void => {
    submit({ [button]: true });
    submit({ [button]: false });
  };
  const player = {
    select(entryId) {
      command('free.mode', 'spawn');
      command('free.select', entryId, {});
    },
    choose(action, axis?: 'x') {
      command('free.mode', 'manipulate');
      command('free.construct', action, axis ? { axis } : {});
    },
    aim: (point) => submit(anglesTo(body(), point)),
    click: () => press('useTool'),
    rotate: (dx, dy) => submit({ toolRotate: [dx, dy] }),
    interact: () => submit({ actions: ['interact'] }),
    walk(seconds) {
      submit({ moveY: 1 }, seconds);
      submit({ moveY: 0 });
    },
    standAt(x, z) {
      body().placeOnGround({ x, y: 0, z });
      step(0.1);
    },
    wait: step,
    survey: () => surveyWorld({ world }),
  } satisfies SandboxPlayer;
  return {
    ...player,
    participant,
    body,
    command,
    submit,
    rightClick: () => press('aim'),
    status: (): ToolGunStatus => world.status(participant),
    /** Aims and clicks. Returns the message that the player then sees. */
    clickAt(point: Vector3Tuple): string | undefined {
      player.aim(point);
      player.click();
      return this.status().message;
    },
  };
}

/** A headless round of the bundled sandbox mode, with the local player at the origin. */
export async function createSandbox(options: TestWorldOptions = {}) {
  const game = await createTestWorld({ mode: 'sandbox', ...options });
  const me = intentPlayer(game);
  me.standAt(0, 0);
  return { game, world: game.world, me };
}
