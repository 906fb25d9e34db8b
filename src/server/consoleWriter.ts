import { spawn } from 'node:child_process';

/** Ctrl+C reaches every process of the console, and the last lines come after it. */
const WRITER = "process.on('SIGINT', () => {}); process.stdin.pipe(process.stdout)";

/**
 * Lets another process write what this one logs. A click into a Windows console selects text there. Until a key is
 * pressed, the console then blocks every process that writes to it. Returns a function that waits for the last line.
 */
export function writeFromChild(): () => Promise<void> {
  const writer = spawn(process.execPath, ['-e', WRITER], { stdio: ['pipe', 'inherit', 'inherit'] });
  // One that leads to a file stays as it is.
  const streams = [process.stdout, process.stderr].filter(({ isTTY }) => isTTY);
  const restore = (): void => {
    for (const stream of streams) Reflect.deleteProperty(stream, 'write');
  };
  const ended = new Promise((done) => writer.once('exit', done).once('error', done)).then(restore);
  writer.stdin.on('error', restore);
  for (const stream of streams) stream.write = writer.stdin.write.bind(writer.stdin) as typeof stream.write;
  return () => {
    writer.stdin.end();
    return ended;
  };
}
