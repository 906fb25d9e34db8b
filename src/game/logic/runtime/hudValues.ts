import type { CompiledHud, LogicNode } from '../language/program.ts';
import type { RuntimeServices, StackContext } from '../language/services.ts';
import { displayText } from '../language/textTemplate.ts';
import { list } from '../language/values.ts';
import { evaluate } from './interpreter.ts';
import type { Scheduler } from './scheduler.ts';

/** The HUD shows no more rows than this. */
const MAX_ROWS = 24;

export type HudValues = Record<string, Record<string, unknown>>;

/** Evaluates a HUD's bindings for a viewer, by element id. One that fails is a problem, and shows nothing. */
export function hudValues(
  hud: CompiledHud,
  context: StackContext,
  rt: RuntimeServices,
  scheduler: Scheduler,
): HudValues {
  const values: HudValues = Object.create(null);
  const run = scheduler.newRun(rt);
  const origin = { script: hud.script, scriptId: hud.scriptId, event: 'hud' };
  const bind = (id: string, property: string, node: LogicNode, read: () => unknown): void => {
    // An element without a value would show its name.
    const fallback = property === 'value' ? '' : undefined;
    values[id] = { ...values[id], [property]: scheduler.attempt(origin, node, read) ?? fallback };
  };
  for (const { id, property, value, isBar } of hud.bindings)
    bind(id, property, value, () => {
      const result = evaluate(run, value, context);
      // Nobody reads a bar's numbers. Rounded, a bar from 0 to 1 would move in steps.
      return isBar && typeof result === 'number' ? result : rt.display(result);
    });
  for (const { id, list: source, row } of hud.repeated) {
    // Without a row text, a row shows its item.
    const rowOf = (item: unknown) =>
      displayText(rt.display(row ? evaluate(run, row, { ...context, item }) : item));
    bind(id, 'rows', source, () =>
      list(evaluate(run, source, context))
        .slice(0, MAX_ROWS)
        .map(rowOf),
    );
  }
  return values;
}
