import { spawn } from 'node:child_process';
import { once } from 'node:events';

const OPENERS: Readonly<Record<string, readonly [string, ...string[]]>> = {
  darwin: ['open'],
  // Unlike `start`, this doesn't pass the URL through a command shell.
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Opens a URL in the user's default browser. */
export async function openInSystemBrowser(url: string): Promise<void> {
  const [command, ...values] = OPENERS[process.platform] ?? ['xdg-open'];
  const child = spawn(command, [...values, url], { detached: true, stdio: 'ignore' });
  await once(child, 'spawn');
  child.unref();
}
