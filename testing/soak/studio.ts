// Random input in the Studio's chooser and in each workshop, while testing and while editing. After each, a person must
// still get back to editing, to a new project and its test, and to the chooser.
import type { Page } from 'playwright-core';
import { WORKSPACES, type Workspace } from '#studio/workspaces.ts';
import { openStudioShell } from '../browser/openStudioShell.ts';
import { answerQuestion, clickAction } from '../browser/studioControls.ts';
import { pressEscape, RandomInput } from './randomInput.ts';

const SIZE = { width: 1280, height: 800 };
const TIMEOUT_MS = 120_000;
const CHOOSER = 'What would you like to create?';
/**
 * `:is()` makes one selector of the list, so that a suffix such as `:visible:enabled` applies to
 * every alternative and not just to the last.
 */
const START_TEST = ':is([data-do="test"], [data-do="play"], [data-action="test"], [data-action="play"])';
const END_TEST = ':is([data-do="stop"], [data-action="stop"], #close-preview)';

/**
 * For each workshop in turn: open it, start a test, let random input loose twice, then prove that
 * a new project can still be made, tested and left. One page serves all of them, so each workshop
 * must end in the chooser, where the next one is opened.
 */
export async function soakStudio(seed: number, events: number, only?: string): Promise<void> {
  const workspaces = WORKSPACES.filter(({ id }) => !only || id === only);
  const { page, dialogs, close } = await openStudioShell({ size: [SIZE.width, SIZE.height] });
  page.setDefaultTimeout(TIMEOUT_MS);
  // Every file dialog is cancelled.
  dialogs.answer(...Array<undefined>(events).fill(undefined));
  const input = new RandomInput(page, seed);
  // Halved because each workshop gets two runs: 500 events in a single workshop make 250 a run.
  // Rounding up can add a few events.
  const eventsInEach = Math.ceil(events / workspaces.length / 2);
  // The way back has an order: the normal size first, since a tiny window can hide the controls,
  // then the dialogs that would block a click, then the test, and last the workshop.
  const run = async (workspace: Workspace): Promise<void> => {
    await input.run(eventsInEach);
    await page.setViewportSize(SIZE);
    await closeDialogs(page);
    await endTest(page);
    await returnTo(page, workspace);
  };
  try {
    for (const workspace of workspaces) {
      const { id } = workspace;
      console.log(`  ${workspace.title}`);
      // Emptied in place, so that a report shows only events from the current workshop.
      input.recent.length = 0;
      await open(page, workspace);
      await fillProject(page, id);
      await startTest(page);
      // The first run begins in a test and finishes by ending it, so the second begins in the
      // editor.
      await run(workspace);
      await run(workspace);
      await clickAction(page, 'new');
      await agree(page);
      await fillProject(page, id);
      await startTest(page);
      await endTest(page);
      await leave(page, id);
    }
  } catch (failure) {
    console.log(`The latest events:\n    ${input.recent.join('\n    ')}`);
    // A failing screenshot is ignored, or its error would replace the one being reported.
    await page.screenshot({ path: `look/soak-${seed}.png` }).catch(() => {});
    throw failure;
  }
  await close();
}

async function open(page: Page, { title }: Workspace): Promise<void> {
  await page.getByRole('link', { name: title }).click();
  // `attached` accepts a button that is in the document but hidden.
  await page.locator(START_TEST).first().waitFor({ state: 'attached' });
}

async function leave(page: Page, workspace: string): Promise<void> {
  await clickAction(page, workspace === 'logic' ? 'home' : 'workspaces');
  await agree(page);
  await page.getByRole('heading', { name: CHOOSER }).waitFor();
}

/** Random input can lead to the chooser, and from there into another workshop. */
async function returnTo(page: Page, workspace: Workspace): Promise<void> {
  // The chooser has no such parameter, so null means that the workshop can be opened directly.
  // From another workshop, the way leads through the chooser, which has the links.
  const current = new URL(page.url()).searchParams.get('workspace');
  if (current === workspace.id) return;
  if (current) await leave(page, current);
  await open(page, workspace);
}

/** Releases the mouse and closes dialogs. */
async function closeDialogs(page: Page): Promise<void> {
  const isInTheWay = () =>
    page.evaluate(() => {
      const dialogs = [...document.querySelectorAll('dialog[open], [role="dialog"]')];
      // An element with the role of a dialog can stay in the document while hidden, so its
      // presence alone doesn't count.
      return document.pointerLockElement !== null || dialogs.some((dialog) => dialog.checkVisibility());
    });
  // Nested dialogs may take one Escape each. After five attempts it goes on regardless, and a
  // dialog that still blocks a button makes the later click time out.
  for (let attempt = 0; attempt < 5 && (await isInTheWay()); attempt++) await pressEscape(page);
}

/** Gives a new project what its test needs, where it begins without. */
async function fillProject(page: Page, workspace: string): Promise<void> {
  if (workspace === 'vehicles') {
    await page.locator('#vehicle-presets').getByRole('button', { name: 'Car', exact: true }).click();
  } else if (workspace === 'logic') {
    await clickAction(page, 'example-scoring');
    await agree(page);
  }
}

/**
 * Counts at once, without waiting for a button to appear.
 */
const isTesting = (page: Page) => page.locator(`${END_TEST}:visible:enabled`).count();

async function startTest(page: Page): Promise<void> {
  await page.locator(`${START_TEST}:visible:enabled`).first().click();
  // The button that ends a test is the proof that the test has started.
  await page.locator(`${END_TEST}:visible:enabled`).first().waitFor();
}

async function endTest(page: Page): Promise<void> {
  // Random input may have ended the test already, so there may be nothing to do.
  if ((await isTesting(page)) === 0) return;
  await page.locator(`${END_TEST}:visible:enabled`).first().click();
  await page.locator(`${START_TEST}:visible:enabled`).first().waitFor();
}

/** Agrees to lose unsaved changes, if the page asks. */
async function agree(page: Page): Promise<void> {
  // `isVisible` doesn't wait, so a question needs this time to appear.
  await page.waitForTimeout(300);
  if (await page.locator('#studio-question').isVisible()) await answerQuestion(page, true);
}
