import type { PlainRecord } from '#core/plainData.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import { synchronous } from '#simulation/controls/synchronous.ts';
import { cameraContext } from './cameraContext.ts';
import type { CameraWorld } from './cameraWorld.ts';

export type CameraMethod = 'activate' | 'look' | 'update' | 'dispose';

/**
 * Calls a camera, and answers what it answers once that is checked. When anything fails, the camera's state holds what
 * it held before.
 */
export function cameraCallback<Answer = unknown>(
  person: Person,
  world: CameraWorld,
  definition: CameraController,
  state: PlainRecord,
  method: CameraMethod,
  extra: readonly unknown[] = [],
  validate: (answer: unknown) => Answer = (answer) => answer as Answer,
): Answer {
  const { context, expire } = cameraContext(person, world);
  try {
    const before = controllerMemory(state);
    try {
      const answer: unknown = synchronous(
        (definition[method] as ((...given: unknown[]) => unknown) | undefined)?.call(
          definition,
          context,
          state,
          ...extra,
        ),
      );
      controllerMemory(state);
      return validate(answer);
    } catch (failure) {
      for (const key of Object.keys(state)) delete state[key];
      Object.assign(state, before);
      throw failure;
    }
  } finally {
    expire();
  }
}
