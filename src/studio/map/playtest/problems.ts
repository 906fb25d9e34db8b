// An installed Studio has no console, so its status line says why something in a playtest doesn't work.
import type { LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import type { StudioRuntime, StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';

/** Returns a function to call once per frame. It shows the first problem of each playtest. */
export function problemReporter(workshop: MapWorkshop): () => void {
  let reported: StudioRuntime | undefined;
  return () => {
    const { runtime, testing } = workshop.editor;
    if (!testing || !runtime || runtime === reported) return;
    const problem = runtime.problems[0] ?? stoppedBlock(runtime.world);
    if (problem === undefined) return;
    reported = runtime;
    workshop.note(problem, true);
  };
}

/** Of the rules made of blocks: the mode's and the addons'. */
function stoppedBlock({ mode, packages }: StudioWorld): string | undefined {
  const running = [mode, ...packages.running.values()] as { readonly logic?: Partial<LogicRuntime> }[];
  const [problem] = running.flatMap(({ logic }) => logic?.problems ?? []);
  return problem && `A block in "${problem.script}" could not run: ${problem.message}`;
}
