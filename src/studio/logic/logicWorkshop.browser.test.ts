import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { composeWord } from '#testing/browser/composeWord.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { openStudioShell, type StudioShell } from '#testing/browser/openStudioShell.ts';
import { answerQuestion, clickAction, waitForStatus } from '#testing/browser/studioControls.ts';
import { projectOf } from '#testing/logicProjects.ts';
import { guideFiles } from '#testing/moddingGuide.ts';
import { exportedPackage } from '#testing/testContent.ts';

let studio: StudioShell;
let page: Page;
const requested: string[] = [];
beforeAll(async () => {
  studio = await openStudioShell({ workspace: 'logic', files: guideFiles('addons/dice', 'content.md') });
  ({ page } = studio);
  page.on('request', (request) => requested.push(request.url()));
  await page.locator('.blocklySvg').waitFor();
});

const openTab = (name: string) => page.getByRole('tab', { name, exact: true }).click();
const blocks = (type: string) => page.locator(`.blocklySvg .blocklyBlockCanvas .${type}`);
const setting = (field: string) => page.locator(`[data-hud-field="${field}"]`);

async function cornerOf(element: Locator): Promise<{ x: number; y: number }> {
  return (await element.boundingBox()) ?? { x: 0, y: 0 };
}

async function drag(from: { x: number; y: number }, dx: number, dy: number): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + dx, from.y + dy, { steps: 8 });
  await page.mouse.up();
}

/** Drags a block from the palette, and drops its top left corner at a point of the page. */
async function dragFromPalette(search: string, type: string, to: () => Promise<{ x: number; y: number }>) {
  await page.fill('#palette-search', search);
  const { x, y } = await cornerOf(page.locator(`.blocklyFlyout .${type}`).last());
  const target = await to();
  await drag({ x: x + 20, y: y + 12 }, target.x - x, target.y - y);
}

async function addSignalScript(): Promise<void> {
  await clickAction(page, 'add-script');
  await page.keyboard.type('Greeting');
  await page.keyboard.press('Enter');
  await page.locator('#block-palette').click();
  const scripts = page.locator('.blocklySvg .blocklyBlockCanvas').first();
  const before = await scripts.getAttribute('transform');
  await page.fill('#palette-search', 'number');
  expect(await scripts.getAttribute('transform')).toBe(before);
  await page.fill('#palette-search', 'die');
  await page.locator('.blocklyFlyout', { hasText: /Roll.a.die/ }).waitFor();
  await dragFromPalette('send signal', 'zb_send_signal', async () => ({ x: 900, y: 500 }));
  await dragFromPalette('zone named', 'zb_zone_named', async () => {
    const { x = 0, y = 0, width = 0 } = (await blocks('zb_send_signal').boundingBox()) ?? {};
    return { x: x + width - 45, y: y + 8 };
  });
  await page.getByText('This slot takes text, not a zone.').waitFor();
  await page.keyboard.press('Delete');
  // A loose block is a compile issue, which selects it, also from another tab.
  await openTab('Scoring');
  await blocks('zb_number').locator('.blocklyEditableField').click();
  await page.keyboard.type('1,125');
  await page.keyboard.press('Enter');
  await clickAction(page, 'test');
  await waitForStatus(page, 'Greeting — Connect each stack to an event block.');
  await page.locator('.zb_send_signal.blocklySelected').waitFor();
  await page.keyboard.press('Delete');
  await blocks('zb_send_signal').waitFor({ state: 'detached' });
  await clickAction(page, 'undo');
  await blocks('zb_send_signal').waitFor();
  await clickAction(page, 'redo');

  await page.locator('#block-palette').click();
  // In an emptied search, undo restores its text and leaves the blocks alone.
  for (const key of ['KeyA', 'KeyX', 'KeyZ']) await page.keyboard.press(`Control+${key}`);
  expect(await page.inputValue('#palette-search')).toBe('zone named');
  await dragFromPalette('on world start', 'zb_world_start', async () => ({ x: 600, y: 250 }));
  const corner = await cornerOf(blocks('zb_world_start'));
  await dragFromPalette('create team', 'zb_create_team', async () => {
    const { x, y } = await cornerOf(blocks('zb_world_start'));
    return { x, y: y + 48 };
  });
  // The script stays where it is, also while a new name changes the palette.
  expect((await cornerOf(blocks('zb_world_start'))).x).toBeCloseTo(corner.x, 0);
  await blocks('zb_world_start .zb_create_team').locator('.blocklyEditableField').click();
  await page.keyboard.type('Gree');
  // Enter accepts the word of an input method, and doesn't end the typing.
  await composeWord(page, 'n');
  await page.keyboard.press('Enter');
  await page.locator('.blocklyHtmlInput:focus').waitFor();
  // A click elsewhere on the page does.
  await page.locator('#block-palette').click();
  await page.locator('.blocklyHtmlInput').waitFor({ state: 'detached' });
}

async function layOutHud(): Promise<void> {
  await openTab('Match HUD');
  await page.locator('.zb-hud-text').first().click();
  expect(await setting('X').isDisabled()).toBe(true);
  const panel = await cornerOf(page.locator('.zb-hud-panel'));
  // A click with an unsteady hand.
  await drag({ x: panel.x + 3, y: panel.y + 3 }, 2, 1);
  expect(await setting('X').isDisabled()).toBe(false);
  expect(await page.getAttribute('[data-action="undo"]', 'title')).toBe('Nothing to undo');
  // A field that has applied its text leaves Ctrl+Z to the page.
  const undoIs = (state: 'enabled' | 'disabled') =>
    page.locator(`[data-action="undo"]:${state}`).waitFor({ state: 'attached' });
  await setting('Y').fill('300');
  await page.keyboard.press('Enter');
  await undoIs('enabled');
  await page.keyboard.press('Control+KeyZ');
  await undoIs('disabled');
  await expect.poll(() => setting('Y').inputValue()).not.toBe('300');
  await drag({ x: panel.x + 3, y: panel.y + 3 }, 0, 100);
  const movedY = await setting('Y').inputValue();
  expect(Number(movedY)).toBeGreaterThan(100);
  const handle = await cornerOf(page.locator('.hud-resize-handle'));
  await drag({ x: handle.x + 5, y: handle.y + 5 }, 60, 30);
  expect((await cornerOf(page.locator('.zb-hud-panel'))).x).toBeCloseTo(panel.x, -0.5);
  await page.keyboard.press('Control+KeyZ');
  await expect
    .poll(() => Promise.all([setting('WIDTH').inputValue(), setting('Y').inputValue()]))
    .toEqual(['336', movedY]);
  await setting('Y').fill('300');
  await page.keyboard.press('Enter');
  // The HUD's steps are also its script's.
  await openTab('HUD layout');
  await clickAction(page, 'undo');
  await clickAction(page, 'redo');
}

async function tryOnBench(): Promise<void> {
  await openTab('Respawn');
  await clickAction(page, 'remove');
  await answerQuestion(page, true);
  await openTab('Match HUD');
  await clickAction(page, 'test');
  await waitForStatus(page, 'Test started.');
  await page.getByText('Players who die in this mode stay dead.').waitFor();
  expect(await page.locator('#preview-team option').allTextContents()).toEqual([
    'No credited killer',
    'Red',
    'Blue',
    'Green',
  ]);
  await page.getByText('Player spawn').click();
  await waitForStatus(page, 'Spawned on Red');
  await page.getByText('NPC death').click();
  await page.locator('.hud-stage').getByText('Red 1.125').waitFor();
  await page.fill('#preview-seconds', '61');
  await page.getByText('Advance time').click();
  await waitForStatus(page, 'Advance by 0 to 60 seconds.');
  expect(await seriousViolations(page)).toEqual([]);
}

async function saveAndReopen(): Promise<void> {
  const [file, damaged] = [join(studio.folder, 'rules.zblogic'), join(studio.folder, 'damaged.zblogic')];
  studio.dialogs.answer(file);
  await page.keyboard.press('Control+KeyS');
  await waitForStatus(page, 'Saved rules.zblogic');
  expect(await page.textContent('#project-name')).toBe('Team Scoring');
  // The project reader accepts this file; only the editor can't build it.
  writeFileSync(
    damaged,
    readFileSync(file, 'utf8').replace('"DO"', '"NO_SUCH_SLOT"').replace('Greeting', 'Torn'),
  );
  studio.dialogs.answer(damaged, file);
  await clickAction(page, 'open');
  await waitForStatus(page, 'NO_SUCH_SLOT');
  await openTab('Greeting');
  await clickAction(page, 'rename');
  await page.keyboard.type('Unsaved');
  await page.keyboard.press('Enter');
  await clickAction(page, 'open');
  await answerQuestion(page, true);
  await waitForStatus(page, 'Opened rules.zblogic');
  await openTab('Greeting');
}

test('blocks become a game mode that is tried, saved, exported and played', { retry: 0 }, async () => {
  await clickAction(page, 'test');
  await waitForStatus(page, 'Add an event stack or a HUD');
  await clickAction(page, 'example-scoring');
  await addSignalScript();
  expect(await seriousViolations(page)).toEqual([]);
  await layOutHud();
  await tryOnBench();
  await saveAndReopen();
  await clickAction(page, 'settings');
  await page.fill('#logic-id', 'three-teams');
  await page.keyboard.press('Enter');
  studio.dialogs.answer(studio.folder);
  await clickAction(page, 'export');
  await waitForStatus(page, 'Exported');
  expect(
    requested.filter((url) => !url.startsWith('data:') && new URL(url).origin !== new URL(page.url()).origin),
  ).toEqual([]);

  const files = exportedPackage(join(studio.folder, 'three-teams'), 'gamemodes');
  const game = await openGame({ mode: 'three-teams', files, size: [1280, 720] });
  await game.play();
  await game.step(0.5);
  await game.page.getByText('Red 0').waitFor();
  expect((await cornerOf(game.page.locator('.zb-hud-panel'))).y).toBeCloseTo(300, 0);
});

test('what is cut or thrown away keeps its references when it returns, also in another script', async () => {
  ({ page } = await openStudioShell({ workspace: 'logic' }));
  await clickAction(page, 'example-scoring');
  const teams = blocks('zb_create_team');
  const select = async () => {
    const { x, y } = await cornerOf(teams.first());
    await page.mouse.click(x + 12, y + 10);
  };
  const missing = page.locator('.blocklySvg').getByText('Missing team');
  await select();
  await page.keyboard.press('Control+KeyX');
  await expect.poll(() => missing.count()).toBe(2);
  await openTab('Scoring');
  await page.keyboard.press('Control+KeyV');
  await teams.waitFor();
  await openTab('Team Setup');
  expect(await missing.count()).toBe(0);
  // Taking back the cut would make two teams of it.
  await page.keyboard.press('Control+KeyZ');

  await select();
  await page.keyboard.press('Delete');
  await expect.poll(() => missing.count()).toBe(2);
  await page.locator('.blocklyTrash').click();
  const { x, y } = await cornerOf(page.locator('.blocklyTrashcanFlyout .zb_create_team').first());
  await drag({ x: x + 12, y: y + 10 }, -300, 0);
  await expect.poll(() => missing.count()).toBe(0);

  // An event takes its stack along.
  await openTab('Scoring');
  const event = await cornerOf(blocks('zb_character_death'));
  await page.mouse.click(event.x + 12, event.y + 12);
  await page.keyboard.press('Control+KeyX');
  await blocks('zb_character_death').waitFor({ state: 'detached' });
  await openTab('Respawn');
  await page.keyboard.press('Control+KeyV');
  await blocks('zb_character_death .zb_if .zb_change').waitFor();
});

test('what was undone can be redone, also if its blocks lie close to others', async () => {
  const { block } = blockBuilders();
  const team = (name: string) => block('create_team', {}, { NAME: name });
  const { dialogs, folder, ...shell } = await openStudioShell({ workspace: 'logic' });
  ({ page } = shell);
  const file = join(folder, 'close.zblogic');
  writeFileSync(file, JSON.stringify(projectOf([[block('world_start'), team('Red')], [team('Blue')]])));
  dialogs.answer(file);
  await clickAction(page, 'open');
  const name = blocks('zb_world_start .zb_create_team').locator('.blocklyEditableField');
  const shows = (text: string) => expect.poll(() => name.textContent()).toBe(text);
  await shows('Red');
  const stacks = page.locator('.blocklyBlockCanvas > .blocklyDraggable');
  const places = () =>
    stacks.evaluateAll((all) => all.map((stack) => stack.getAttribute('transform')).sort());
  const before = await places();
  await page.locator('.blocklyBlockCanvas > .zb_create_team').click({ position: { x: 8, y: 8 } });
  await page.keyboard.press('Delete');
  await expect.poll(() => stacks.count()).toBe(1);
  await clickAction(page, 'undo');
  await expect.poll(places).toEqual(before);
  await name.click();
  await page.keyboard.type('Green');
  await page.keyboard.press('Enter');
  await shows('Green');
  await clickAction(page, 'undo');
  await shows('Red');
  await clickAction(page, 'redo');
  await shows('Green');
  await page.locator('.blocklyMainBackground').click({ button: 'right', position: { x: 600, y: 400 } });
  await page.getByRole('menuitem', { name: 'Undo' }).click();
  await shows('Red');
  await clickAction(page, 'redo');
  await shows('Green');
});

test('a replaced block stays in sight, and neither Delete nor undo goes on to another block', async () => {
  ({ page } = await openStudioShell({ workspace: 'logic' }));
  await clickAction(page, 'example-scoring');
  const replaced = page.locator('.blocklyBlockCanvas > .zb_all_teams');
  const count = await blocks('blocklyDraggable').count();
  const corner = await cornerOf(blocks('zb_world_start'));
  await page.locator('#block-palette').click();
  await dragFromPalette('world', 'zb_world', () => cornerOf(blocks('zb_all_teams').first()));
  // The editor then moves the block aside, which clears the message.
  await expect
    .poll(async () => {
      await clickAction(page, 'test');
      return page.textContent('#logic-status');
    })
    .toContain('Connect each stack to an event block.');
  // Fails if another block covers it.
  await replaced.click();
  await page.keyboard.press('Delete');
  await replaced.waitFor({ state: 'detached' });
  await page.keyboard.press('Delete');
  expect(await blocks('blocklyDraggable').count()).toBe(count);

  // Undo takes back what a refused drop has said, too.
  const [number, slot] = [
    await cornerOf(blocks('zb_number').first()),
    await cornerOf(blocks('zb_relationship .zb_team').first()),
  ];
  await drag({ x: number.x + 10, y: number.y + 8 }, slot.x - number.x, slot.y - number.y);
  const refusal = page.getByText('This slot takes a team, not a number.');
  await refusal.waitFor();
  await clickAction(page, 'undo');
  await refusal.waitFor({ state: 'detached' });

  await page.mouse.wheel(0, 150);
  await page.locator('#block-palette').click();
  await dragFromPalette('send signal', 'zb_send_signal', async () => ({ x: 500, y: 140 }));
  const loose = page.locator('.blocklyBlockCanvas > .blocklySelected');
  const { x, y } = await cornerOf(loose);
  const next = await cornerOf(blocks('zb_relationship'));
  await drag({ x: x + 20, y: y + 12 }, next.x - x, next.y - y);
  await page.mouse.wheel(0, 100);
  const view = await cornerOf(blocks('zb_create_team').first());
  await page.keyboard.press('Control+KeyZ');
  await loose.waitFor();
  await clickAction(page, 'undo');
  await expect.poll(() => blocks('blocklyDraggable').count()).toBe(count);
  expect((await cornerOf(blocks('zb_create_team').first())).y).toBeCloseTo(view.y, 0);

  // The closed palette takes no room.
  await openTab('Scoring');
  await openTab('Team Setup');
  expect(await cornerOf(blocks('zb_world_start'))).toEqual(corner);
  // The script's history is still there.
  await clickAction(page, 'redo');
  await expect.poll(() => blocks('blocklyDraggable').count()).toBe(count + 1);
});
