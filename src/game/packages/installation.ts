import { type CleanUp, runAll } from '#core/disposal.ts';
import type { Guard } from '#core/guard.ts';
import type { Restorable } from '#core/restorable.ts';

export interface Installable {
  /** Everything that an installation may fill. */
  readonly registries: readonly Restorable[];
  readonly guard: Guard;
  /** What the running installation did elsewhere, each with what takes it back; missing while none runs. */
  installing: CleanUp[] | undefined;
}

/** Installs something wholly, or not at all: when it fails, everything is as it was before. */
export function installationTransaction<Result>(target: Installable, install: () => Result): Result {
  if (target.installing) throw new Error('Nested package installation is not supported');
  const restore = target.registries.map((registry) => registry.capture());
  const undo: CleanUp[] = [];
  target.installing = undo;
  try {
    const result = install();
    refusePromise(result);
    return result;
  } catch (failure) {
    // What can't be taken back must neither keep the rest nor hide why the installation failed.
    const rollBack = (): void => runAll([...undo.toReversed(), ...restore]);
    target.guard.run('The rollback of an installation', rollBack, undefined);
    throw failure;
  } finally {
    target.installing = undefined;
  }
}

function refusePromise(result: unknown): void {
  if (typeof (result as PromiseLike<unknown> | undefined | null)?.then !== 'function') return;
  // Nobody waits for what it fails with later.
  Promise.resolve(result).catch(() => {});
  throw new Error('Package registration must be synchronous');
}
