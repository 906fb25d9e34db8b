import type { ActionTable } from '../page/studioPage.ts';
import type { TestSession } from './testSession.ts';

/** Returns the same actions, disabled while a test runs. */
export const whileEditing = (session: Pick<TestSession, 'running'>, actions: ActionTable): ActionTable =>
  Object.fromEntries(
    Object.entries(actions).map(([name, action]) => [
      name,
      { ...action, why: () => (session.running ? 'Return to editing first' : action.why?.()) },
    ]),
  );
