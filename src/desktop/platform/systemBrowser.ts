import { spawn } from 'node:child_process';

const OPENERS: Readonly<Record<string, readonly [string, ...string[]]>> = {
  darwin: ['open'],
  // Unlike `start`, this doesn't pass the URL through a command shell.
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Opens a URL in the user's default browser. */
export function openInSystemBrowser(url: string): Promise<void> {
  const [command, ...values] = OPENERS[process.platform] ?? ['xdg-open'];
  return new Promise((done, failed) => {
    const child = spawn(command, [...values, url], { detached: true, stdio: 'ignore' });
    child.once('error', failed);
    child.once('spawn', () => {
      child.unref();
      done();
    });
  });
}
