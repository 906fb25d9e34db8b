import { isatty } from 'node:tty';

/**
 * Lets a program that was started with `nohup` go on when its terminal is closed. Node itself undoes what `nohup` does. A
 * program that reads from a terminal still ends with it.
 */
export function ignoreHangup(): void {
  if (!isatty(0)) process.on('SIGHUP', () => {});
}
