// With a real keyboard: Ctrl+S saves what is being typed.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { disableDrawing } from '#testing/browser/gamePage.ts';
import { type RealInput, realInput } from '#testing/browser/realInput.ts';
import { type StartedProgram, startProgram } from '#testing/browser/startProgram.ts';
import { clickAction } from '#testing/browser/studioControls.ts';

describe.runIf(process.platform === 'linux')('in the started Studio', () => {
  let home: string;
  let program: StartedProgram;
  let user: RealInput;
  beforeAll(async () => {
    home = mkdtempSync(join(tmpdir(), 'zembrick-home-'));
    program = await startProgram({ studio: true, ownDisplay: true, environment: { HOME: home } });
    await program.page.addInitScript(disableDrawing);
    user = await realInput(program.page, program);
  });
  afterAll(async () => {
    await program.close();
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  });

  test.each([
    ['Weapon', '#weapon-name', 'my-weapons.zbweapons'],
    ['NPC', '#npc-label', 'my-npcs.zbnpcs'],
    ['Object', '#object-label', 'my-objects.zbobjects'],
    ['Vehicle', '#vehicle-label', 'my-vehicles.zbvehicles'],
  ])('the %s Workshop saves a half-typed name', async (workshop, field, file) => {
    const { page, nextPage, pages } = program;
    await user.click(page.getByRole('link', { name: `${workshop} Workshop` }));
    await user.click(page.locator(field));
    for (const keys of ['ctrl+a', 'Q', 'q', 'ctrl+s']) await user.press(keys);
    const dialog = await nextPage((other) => other !== page);
    await dialog.getByRole('button', { name: 'Save' }).click();
    const path = join(home, file);
    await expect.poll(() => existsSync(path) && readFileSync(path, 'utf8')).toContain('"Qq"');
    await expect.poll(pages).toEqual([page]);
    await clickAction(page, 'workspaces');
    await page.getByRole('heading', { name: 'What would you like to create?' }).waitFor();
  });
});
