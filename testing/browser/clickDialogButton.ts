import type { Page } from 'playwright-core';

/**
 * Clicks a button of a dialog window that may close it, perhaps before automation reports the click. The dialog's answer
 * tells whether it counted.
 */
export async function clickDialogButton(dialog: Page, name: string): Promise<void> {
  const click = dialog.getByRole('button', { name, exact: true }).click();
  await click.catch((error: unknown) => {
    if (!/has been closed/.test(String(error))) throw error;
  });
}
