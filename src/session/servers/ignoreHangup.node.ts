import { isatty } from 'node:tty';

/**
 * Lets a program that was started with `nohup` go on when its terminal is closed. Node itself undoes what `nohup` does. A
 * program that reads from a terminal or writes to one still ends with it: after `server &` in a script, nobody would see that
 * it goes on.
 */
export function ignoreHangup(): void {
  if (![0, 1, 2].some(isatty)) process.on('SIGHUP', () => {});
}
