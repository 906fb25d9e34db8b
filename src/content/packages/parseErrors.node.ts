import { spawnSync } from 'node:child_process';
import { withParseLocation } from './parseErrors.ts';

/** Imports a module. A syntax error gets its file and line, which Node prints only when the error ends a process. */
export async function importLocated<Module>(url: string): Promise<Module> {
  try {
    return await import(/* @vite-ignore */ url);
  } catch (error) {
    // Node's advice for CommonJS scripts doesn't apply to packages.
    if (error instanceof ReferenceError)
      error.message = error.message.replace(/(in ES module scope).*/s, '$1');
    // An error with frames outside Node was thrown by running code, which must not run a second time.
    if (!(error instanceof SyntaxError) || /^\s+at .*file:/m.test(withoutCallers(error))) throw error;
    const args = ['--input-type=module', '--eval', 'await import(process.argv[1])', url];
    const { stderr } = spawnSync(process.execPath, args, { encoding: 'utf8', timeout: 5000 });
    const [, file, line] = /^(file:.*):(\d+)$/m.exec(stderr ?? '') ?? [];
    throw withParseLocation(error, file, Number(line));
  }
}

const withoutCallers = ({ stack = '' }: Error): string => stack.replace(/^\s+at async .*$/gm, '');
