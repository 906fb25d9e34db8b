import type { ActionTable } from '../page/studioPage.ts';
import type { TestSession } from './testSession.ts';

/** What leaves the project as it is, or ends the test. */
const FILES = ['new', 'open', 'save', 'export', 'workspaces'];

/** Returns the same actions, disabled while a test runs. Scripts can call them even then, but change nothing. */
export const whileEditing = (session: Pick<TestSession, 'running'>, actions: ActionTable): ActionTable =>
  Object.fromEntries(
    Object.entries(actions).map(([name, action]) => [
      name,
      {
        ...action,
        why: () => (session.running ? 'Return to editing first' : action.why?.()),
        run: () => (session.running && !FILES.includes(name) ? undefined : action.run()),
      },
    ]),
  );

/** Returns the same function, which does nothing while a test runs. */
export const unlessTesting =
  <Values extends unknown[], Result>(
    session: Pick<TestSession, 'running'>,
    run: (...values: Values) => Result,
  ): ((...values: Values) => Result | undefined) =>
  (...values) =>
    session.running ? undefined : run(...values);
