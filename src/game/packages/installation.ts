import { type CleanUp, runAll } from '#core/disposal.ts';
import type { Guard } from '#core/guard.ts';
import type { Restorable } from '#core/restorable.ts';

export interface Installable {
  /** Every registry that an installation may change. */
  readonly registries: readonly Restorable[];
  readonly roles: { validateAll(): void };
  readonly guard: Guard;
  /** Undo steps for the running installation's other side effects; undefined when none is running. */
  installing: CleanUp[] | undefined;
}

/** Runs an installation atomically: on failure, everything is rolled back. */
export function installationTransaction<Result>(target: Installable, install: () => Result): Result {
  if (target.installing) throw new Error('Nested package installation is not supported');
  const restore = target.registries.map((registry) => registry.capture());
  const undo: CleanUp[] = [];
  target.installing = undo;
  try {
    const result = install();
    assertSynchronous(result);
    // An invalid role would make every mode unavailable, since each is checked with all installed roles.
    target.roles.validateAll();
    return result;
  } catch (failure) {
    // A failing undo step must neither stop the others nor mask the original error.
    const rollBack = (): void => runAll([...undo.toReversed(), ...restore]);
    target.guard.run('The rollback of an installation', rollBack, undefined);
    throw failure;
  } finally {
    target.installing = undefined;
  }
}

function assertSynchronous(result: unknown): void {
  if (typeof (result as PromiseLike<unknown> | undefined | null)?.then !== 'function') return;
  // Avoid an unhandled rejection.
  Promise.resolve(result).catch(() => {});
  throw new Error('Package registration must be synchronous');
}
