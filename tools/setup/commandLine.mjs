import { parseArgs } from 'node:util';

/** Parses the command line. A mistake in it ends the process with one line that also shows the usage. */
export function readCommandLine(usage, config) {
  try {
    return parseArgs(config);
  } catch ({ message }) {
    console.error(`${message.split('. ')[0]}. Usage: ${usage}`);
    process.exit(1);
  }
}
