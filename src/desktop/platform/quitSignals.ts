import { closeSync } from 'node:fs';

/** Calls `requested` for every signal that asks the program to quit. Returns an unsubscribe function. */
export function onQuitSignal(requested: () => void): () => void {
  const onSignal = () => requested();
  const onTerminalClosed = () => {
    // Node would abort at exit, because it can't restore the modes of a closed terminal.
    process.off('exit', closeStandardStreams).on('exit', closeStandardStreams);
    requested();
  };
  process.on('SIGINT', onSignal).on('SIGTERM', onSignal).on('SIGHUP', onTerminalClosed);
  return () => {
    process.off('SIGINT', onSignal).off('SIGTERM', onSignal).off('SIGHUP', onTerminalClosed);
  };
}

function closeStandardStreams(): void {
  for (const descriptor of [0, 1, 2]) closeSync(descriptor);
}
