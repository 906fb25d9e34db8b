import type { PlainRecord } from '#core/plainData.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import { synchronous } from '#simulation/controls/synchronous.ts';
import { cameraContext } from './cameraContext.ts';
import type { CameraWorld } from './cameraWorld.ts';

export type CameraMethod = 'activate' | 'look' | 'update' | 'dispose';

/** Calls a camera method and returns its validated result. On any failure the camera's state is rolled back. */
export function cameraCallback<Result = unknown>(
  character: CharacterState,
  world: CameraWorld,
  definition: CameraController,
  state: PlainRecord,
  method: CameraMethod,
  extra: readonly unknown[] = [],
  validate: (result: unknown) => Result = (result) => result as Result,
): Result {
  const { context, expire } = cameraContext(character, world);
  try {
    const before = controllerMemory(state);
    try {
      const result: unknown = synchronous(
        (definition[method] as ((...given: unknown[]) => unknown) | undefined)?.call(
          definition,
          context,
          state,
          ...extra,
        ),
      );
      controllerMemory(state);
      return validate(result);
    } catch (failure) {
      for (const key of Object.keys(state)) delete state[key];
      Object.assign(state, before);
      throw failure;
    }
  } finally {
    expire();
  }
}
