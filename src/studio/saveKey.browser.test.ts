// With a real keyboard: Ctrl+S saves what is being typed.
import { existsSync, mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { clickDialogButton } from '#testing/browser/clickDialogButton.ts';
import { disableDrawing } from '#testing/browser/gamePage.ts';
import { type RealInput, realInput } from '#testing/browser/realInput.ts';
import { removeUsedFolder } from '#testing/browser/removeUsedFolder.ts';
import { type StartedProgram, startProgram } from '#testing/browser/startProgram.ts';
import { clickAction } from '#testing/browser/studioControls.ts';

describe.runIf(process.platform === 'linux')('in the started Studio', () => {
  let home: string;
  let program: StartedProgram;
  let user: RealInput;
  // A test that failed leaves its workshop open, and perhaps a dialog.
  beforeEach(async () => {
    home = mkdtempSync(join(tmpdir(), 'zembrick-home-'));
    program = await startProgram({ studio: true, ownDisplay: true, environment: { HOME: home } });
    await program.page.addInitScript(disableDrawing);
    user = await realInput(program.page, program);
  });
  afterEach(async () => {
    await program.close();
    await removeUsedFolder(home);
  });

  /** Saves with Ctrl+S, as a new file in the home folder, and returns its text. */
  async function save(file: string): Promise<string> {
    const { page, nextPage, pages } = program;
    const path = join(home, file);
    await user.press('ctrl+s');
    const dialog = await nextPage((other) => other !== page);
    await clickDialogButton(dialog, 'Save');
    await expect.poll(() => existsSync(path) && readFileSync(path, 'utf8')).toBeTruthy();
    await expect.poll(pages).toEqual([page]);
    return readFileSync(path, 'utf8');
  }
  /** Without a question, since all was saved. */
  async function leave(action = 'workspaces'): Promise<void> {
    await clickAction(program.page, action);
    await program.page.getByRole('heading', { name: 'What would you like to create?' }).waitFor();
  }

  test.each([
    ['Weapon', '#weapon-name', 'my-weapons.zbweapons'],
    ['NPC', '#npc-label', 'my-npcs.zbnpcs'],
    ['Object', '#object-label', 'my-objects.zbobjects'],
    ['Vehicle', '#vehicle-label', 'my-vehicles.zbvehicles'],
  ])('the %s Workshop saves a half-typed name', async (workshop, field, file) => {
    const { page } = program;
    await user.click(page.getByRole('link', { name: `${workshop} Workshop` }));
    await user.click(page.locator(field));
    for (const keys of ['ctrl+a', 'Q', 'q']) await user.press(keys);
    expect(await save(file)).toContain('"Qq"');
    await leave();
  });

  test.each([
    ['Map', 'lighting', '#map-lighting input', 'Untitled.zbm', '"exposure": 2', 'workspaces'],
    ['Logic', 'settings', '#logic-name', 'my-logic.zblogic', '"name": "2"', 'home'],
  ])(
    'the %s Workshop saves what is typed in a dialog',
    async (workshop, dialog, field, file, saved, home) => {
      const { page } = program;
      await user.click(page.getByRole('link', { name: `${workshop} Workshop` }));
      await clickAction(page, dialog);
      await user.click(page.locator(field).first());
      for (const keys of ['ctrl+a', '2']) await user.press(keys);
      expect(await save(file)).toContain(saved);
      await leave(home);
    },
  );
});
