import type { HasMode } from './world.ts';

/** Calls a hook of the running mode behind the guard. Undefined if the mode lacks it, or if it fails. */
export function callMode<Hooks extends Record<Name, (...args: never[]) => unknown>, Name extends string>(
  { mode, guard }: HasMode<Hooks>,
  name: Name,
  ...args: Parameters<Hooks[Name]>
): ReturnType<Hooks[Name]> | undefined {
  const call = () => mode?.[name]?.(...args) as ReturnType<Hooks[Name]>;
  return guard.run(`The mode hook ${name}`, call, undefined);
}
