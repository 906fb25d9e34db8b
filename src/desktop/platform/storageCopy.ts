import type { Connection, Session } from './devToolsProtocol.ts';
import { fromBrowserUrl, toBrowserUrl } from './privateAddress.ts';

/** Copies local storage from one private origin to another, using a hidden page. */
export async function copyStorage(
  connection: Connection,
  schemes: readonly string[],
  from: string,
  to: string,
): Promise<void> {
  const { targetId } = await connection.send('Target.createTarget', {
    url: 'about:blank',
    hidden: true,
    background: true,
  });
  try {
    const { sessionId } = await connection.send('Target.attachToTarget', { targetId, flatten: true });
    const session = connection.session(String(sessionId));
    await session.send('Page.enable');
    await visit(session, from, schemes);
    const entries = await run(session, 'JSON.stringify(Object.entries(localStorage))');
    await visit(session, to, schemes);
    await run(
      session,
      `for (const [key, value] of ${entries}) if (localStorage.getItem(key) === null) localStorage.setItem(key, value)`,
    );
  } finally {
    await connection.send('Target.closeTarget', { targetId });
  }
}

async function visit(session: Session, url: string, schemes: readonly string[]): Promise<void> {
  const arrived = new Promise<string>((done) => {
    session.on('Page.frameNavigated', ({ frame }) => done(String((frame as { url: string }).url)));
  });
  const { errorText } = await session.send('Page.navigate', { url: toBrowserUrl(url) });
  if (errorText) throw new Error(`${url}: ${errorText}`);
  // A browser error page would have a different origin's storage.
  const reached = fromBrowserUrl(await arrived, schemes);
  if (new URL(reached).protocol !== new URL(url).protocol) throw new Error(`${url} was not reached`);
}

async function run(session: Session, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression,
    returnByValue: true,
  });
  if (exceptionDetails) throw new Error((exceptionDetails as { text: string }).text);
  return (result as { value: unknown }).value;
}
