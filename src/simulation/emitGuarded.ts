import type { HasEvents, HasGuard } from './world.ts';

/** Emits an event behind the guard, so that a failing listener doesn't interrupt the emitter. */
export function emitGuarded<Names extends object, Name extends keyof Names & string>(
  { events, guard }: HasEvents<Names> & HasGuard,
  name: Name,
  event: Names[Name],
): void {
  try {
    events.emit(name, event);
  } catch (failure) {
    guard.report(`A listener of "${name}"`, failure);
  }
}
