import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { Character } from '#simulation/characterEntity/character.ts';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { openStudioShell, type StudioShell } from '#testing/browser/openStudioShell.ts';
import {
  answerQuestion,
  clickAction,
  fillField,
  openSection,
  setPackageDetails,
  waitForStatus,
} from '#testing/browser/studioControls.ts';
import { NO_LEAKS, workshopLeaks } from '#testing/browser/workshopLeaks.ts';
import { gmaFile } from '#testing/source/gmaFile.ts';
import { humanoidModelFiles } from '#testing/source/humanoidModel.ts';
import { modelFiles } from '#testing/source/modelFiles.ts';
import { exportedPackage } from '#testing/testContent.ts';

let studio: StudioShell;
let page: Page;
beforeAll(async () => {
  studio = await openStudioShell({ workspace: 'npcs', size: [900, 600] });
  ({ page } = studio);
  await page.waitForFunction(() => '__npcWorkshop' in globalThis);
});

const shows = (id: string, text: string | RegExp) =>
  page.locator(`#${id}`, { hasText: text }).waitFor({ state: 'attached' });

async function importSourceCharacter(): Promise<void> {
  const archive = join(studio.folder, 'crew.gma');
  writeFileSync(
    archive,
    gmaFile(new Map([...modelFiles(), ...humanoidModelFiles('models/player/guard.mdl')])),
  );
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), clickAction(page, 'import')]);
  await chooser.setFiles(archive);
  await page.locator('#npc-source-search').pressSequentially('Guard');
  expect(await page.locator('#npc-source-model option').allTextContents()).toEqual(['player/guard.mdl']);
  expect(await seriousViolations(page)).toEqual([]);
  await clickAction(page, 'convert-source');
  await waitForStatus(page, 'Imported with 1 notices');
  await shows('npc-model-name', 'guard.glb');
  await shows('npc-import-report', /^Source collision/);
}

async function authorSoldier(): Promise<void> {
  for (const title of ['2. Anim', 'Match skeleton', '3. Body', '4. Equip', '5. Behavior'])
    await openSection(page, title);
  await fillField(page, 'npc-label', 'Harbour guard');
  await fillField(page, 'npc-health', 80);
  await clickAction(page, 'equip');
  await page.selectOption('#npc-behavior', 'soldier');
  await setPackageDetails(page, 'crew', 'Crew');
  await shows('npc-export-reason', 'Ready to export');

  await fillField(page, 'npc-speed', 6);
  await shows('npc-export-reason', 'Movement speed must be between 0.1 and 5');
  await page.getByLabel('Bone for Head').selectOption('ValveBiped_Bip01_Neck1');
  const message = 'Choose a distinct skeleton bone for Head.';
  await shows('npc-export-reason', message);
  await page.locator('summary', { hasText: '2. Anim' }).click();
  await page.locator('#npc-export-reason').getByRole('button', { name: message }).click();
  await page.locator('#npc-bone-Head:focus').waitFor();
  expect(await page.locator(':disabled:not([title], option)').count()).toBe(0);
  expect(await seriousViolations(page)).toEqual([]);
  await page.locator('#npc-status').click();
  for (const reason of ['Movement speed', 'Ready to export']) {
    await page.keyboard.press('Control+KeyZ');
    await shows('npc-export-reason', reason);
  }
}

async function meetInTestRoom(): Promise<void> {
  await clickAction(page, 'test');
  await shows('npc-test-health', '80 / 80 HP');
  expect(await page.locator('.side-panel:visible').count()).toBe(0);
  expect(await page.getAttribute('.menu-bar [data-do="undo"]', 'title')).toBe('Return to editing first');
  // The test goes on when a menu closes.
  await page.locator('summary', { hasText: 'File' }).click();
  await page.keyboard.press('Escape');
  expect(await page.isVisible('#npc-test-tools')).toBe(true);
  expect(await seriousViolations(page)).toEqual([]);
  expect(await page.evaluate('__npcWorkshop.testActor.model.modelId')).toMatch(/^npc-preview-.*\.model$/);
  for (const [action, health] of [
    ['damage-test', 55],
    ['kill-test', 0],
    ['reset-test', 80],
  ] as const) {
    await clickAction(page, action);
    await shows('npc-test-health', new RegExp(`^${health} / 80 HP`));
    // The body falls while the mouse is free.
    if (health === 0) await page.waitForFunction(() => __npcWorkshop.testActor?.corpse?.body?.sleeping);
  }

  // The player shoots the soldier, dies, and comes back armed.
  await page.mouse.click(450, 200);
  await page.waitForFunction(() => document.pointerLockElement);
  await expect
    .poll(() => page.mouse.click(450, 200, { delay: 100 }).then(() => page.textContent('#npc-test-health')))
    .not.toBe('80 / 80 HP');
  await page.evaluate(() => {
    const { mode, player } = __npcWorkshop.runtime?.world ?? {};
    if (player) mode?.game.vitals.damage(player, 1000);
  });
  // The wait goes on while the mouse is free.
  await page.keyboard.press('Escape');
  await page.locator('[data-do="respawn-player"]:enabled').waitFor();
  await page.mouse.click(450, 200);
  await page.locator('[data-do="respawn-player"]').waitFor({ state: 'hidden' });
  expect(await page.evaluate(() => __npcWorkshop.runtime?.world.player?.item.id)).toBe('glock');
  await page.keyboard.press('Escape');
  await shows('npc-preview-label', 'Drag to orbit');
}

async function saveAndReopen(): Promise<void> {
  const file = join(studio.folder, 'crew.zbnpcs');
  studio.dialogs.answer(file);
  await page.keyboard.press('Control+KeyS');
  await waitForStatus(page, 'Saved crew.zbnpcs');
  await shows('project-name', /^Crew$/);
  await clickAction(page, 'add');
  await shows('npc-model-name', 'casual.glb');
  await clickAction(page, 'new');
  await answerQuestion(page, true);
  await shows('project-name', /^My NPCs$/);
  studio.dialogs.answer(file);
  await clickAction(page, 'open');
  await shows('npc-list', /^Harbour guard$/);
  await shows('npc-import-report', /^Source collision/);
}

test('a Source model becomes an NPC that is tried, saved, exported and spawned in the game', {
  retry: 0,
}, async () => {
  await importSourceCharacter();
  await authorSoldier();
  await meetInTestRoom();
  await saveAndReopen();
  studio.dialogs.answer(studio.folder);
  await clickAction(page, 'export');
  await waitForStatus(page, 'Exported to');

  const game = await openGame({ mode: 'sandbox', files: exportedPackage(join(studio.folder, 'crew')) });
  await game.play();
  const spawned = await game.evaluate(({ services: { sandbox }, player }) => {
    const [entry] = sandbox.list({ kind: 'npc', query: 'Harbour guard' });
    const at = player.pos.clone().setZ(player.pos.z - 6);
    const npc = sandbox.create(entry?.id ?? '', at, {
      participant: player.participant,
      faction: 'hostile',
    } as never);
    const { health, item, model } = npc as Character;
    return [entry?.sourceLabel, health, item.id, (model as { modelId?: string }).modelId];
  });
  expect(spawned).toEqual(['Crew', 80, 'glock', 'crew.character.model']);
  await game.step(1);
});

test('tests leave the game’s tables and the renderer as they were', async () => {
  expect(await workshopLeaks(page, 'npc', 3)).toEqual(NO_LEAKS);
});

test('a start that is overtaken leaves no world behind', async () => {
  const [before, after] = await page.evaluate(async () => {
    const { actions, footprint } = __npcWorkshop;
    const before = footprint().counts;
    await Promise.all([actions.test?.(), actions.test?.()]);
    await actions['damage-test']?.();
    if (__npcWorkshop.testActor?.health !== __npcWorkshop.current.health - 25) throw new Error('No NPC');
    await actions.stop?.();
    await new Promise(requestAnimationFrame);
    return [before, footprint().counts];
  });
  expect(after).toEqual(before);
});

test('a draft with junk in any one field is either refused or shown', async () => {
  const failures = await page.evaluate(async () => {
    const { project, current, openProject } = __npcWorkshop;
    const failures: string[] = [];
    for (const key of [...Object.keys(current), 'importReport']) {
      for (const junk of [null, 'junk', [null], { toString: 1, warnings: [{ toString: 1 }] }]) {
        const text = JSON.stringify({ ...project, label: junk, npcs: [{ ...current, [key]: junk }] });
        await openProject(text).catch((error) => key === 'model' || failures.push(`${key}: ${error}`));
      }
    }
    return failures;
  });
  expect(failures).toEqual([]);
});
