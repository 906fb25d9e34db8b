import { expect, test, vi } from 'vitest';
import type { ItemRules } from '#simulation/inventory/itemAllowedIn.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import type { MenuWorld } from './menuContent.ts';
import { SpawnMenu } from './spawnMenu.ts';

async function openMenu() {
  const { world, step, problems } = await createTestWorld({ mode: 'sandbox' });
  step();
  const menu = new SpawnMenu(world as MenuWorld);
  menu.show();
  const shown = () => menu.content?.groups.flatMap(({ entries }) => entries) ?? [];
  return { world, menu, shown, step, problems };
}

test('categories combine, and a selection made by hand survives reopening', async () => {
  const { menu, shown } = await openMenu();
  const categories = () => [...new Set(shown().map(({ category }) => category))];
  const all = shown().length;
  menu.show('Props');
  expect(categories()).toEqual(['Props']);
  menu.toggleCategory('Vehicles');
  menu.toggle();
  menu.toggle();
  expect(categories()).toEqual(['Props', 'Vehicles']);
  menu.filter({ search: 'no such thing' });
  expect(menu.content?.groups).toEqual([]);
  menu.clearFilters();
  expect(shown()).toHaveLength(all);
  expect(menu.content?.message).toMatch(/^0\/200 spawns · G: inventory/);
});

test('items that the mode forbids are left out', async () => {
  const { world, menu, shown } = await openMenu();
  const rules = vi.spyOn(world.modes.sandbox as ItemRules, 'allowAttachments', 'get');
  rules.mockReturnValue(['redDot']);
  menu.show('Attachments');
  rules.mockRestore();
  expect(shown().map(({ id }) => id)).toEqual(['item:redDot']);
});

test('a refused command is logged, and shown once, at the next opening', async () => {
  const { menu, problems } = await openMenu();
  menu.choose('prop:missing');
  expect(problems.splice(0)).toEqual([
    expect.stringMatching(/^A mode command failed: Unknown spawn entry \(at gamemodes\/sandbox\/builder.js:/),
  ]);
  expect(menu.open).toBe(false);
  menu.show();
  expect(menu.content?.message).toBe('Unknown spawn entry');
  menu.render();
  expect(menu.content?.message).toContain('spawns');
});

test('cleaning up asks first, unless there is nothing to lose', async () => {
  const { menu, step } = await openMenu();
  const spawned = () => menu.status().spawned;
  menu.cleanUp();
  expect([menu.asksToCleanUp, menu.content?.message]).toEqual([false, 'Nothing to clean up']);
  menu.run('free.place');
  step();
  menu.cleanUp();
  expect([menu.asksToCleanUp, spawned()]).toEqual([true, 1]);
  menu.toggle();
  menu.toggle();
  menu.cleanUp();
  expect(spawned()).toBe(1);
  menu.cleanUp();
  expect([menu.asksToCleanUp, spawned()]).toEqual([false, 0]);
});

test('the gravity screen checks the rope length for every action, and its presets switch to spawning', async () => {
  const { world, menu } = await openMenu();
  world.command('free.mode', 'manipulate');
  menu.show();
  for (const length of ['0.05', '150', '']) {
    menu.setFields({ action: 'weld', length });
    menu.applyAction();
    expect([menu.open, menu.content?.message]).toEqual([
      true,
      'Rope length must be between 0.1 and 100 meters',
    ]);
    expect(menu.status().construction?.action).toBe('grab');
    expect(menu.fields).toMatchObject({ action: 'weld', length: '3' });
  }
  menu.setFields({ action: 'rope', length: '7.5' });
  menu.applyAction();
  expect(menu.status().construction).toMatchObject({ action: 'rope', length: 7.5 });
  menu.choosePreset(menu.content?.presets.find(({ label }) => label === 'Light')?.id ?? '');
  expect(menu.status()).toMatchObject({ selected: 'object:engine.lamp', creatorMode: 'spawn' });
});

test('closing the gravity screen uses the chosen action, but opening the inventory does not', async () => {
  const { world, menu } = await openMenu();
  world.command('free.mode', 'manipulate');
  const after = (close: () => void) => {
    menu.show();
    menu.setFields({ action: menu.fields.action === 'weld' ? 'freeze' : 'weld' });
    close();
    return [menu.open, menu.status().construction?.action];
  };
  // What the inventory calls.
  expect(after(() => menu.hide())).toEqual([false, 'grab']);
  expect(after(() => menu.toggle())).toEqual([false, 'weld']);
  expect(after(() => menu.close())).toEqual([false, 'freeze']);
});

test('Enter chooses the entry that the search names, and leaves a pack that it finds open', async () => {
  const { menu } = await openMenu();
  const chosen = ['car', 'motorb', 'house'].map((search) => {
    menu.show();
    menu.filter({ search });
    menu.chooseFound();
    return menu.open || menu.status().selected;
  });
  expect(chosen).toEqual(['vehicle:zembrick-vehicles.car', 'boat:zembrick-vehicles.motorboat', true]);
});

test('an option change reselects the entry, without a model that the server lacks', async () => {
  const { world, menu } = await openMenu();
  const command = vi.spyOn(world, 'command').mockReturnValue(undefined);
  vi.spyOn(world, 'status').mockReturnValue({ selected: 'npc:civilian' });
  menu.setOptions({ modelId: 'imported-1' });
  Object.assign(world, { remote: { sharedModel: () => false } });
  menu.setOptions({ ai: false });
  world.remote = undefined;
  expect(command.mock.calls).toEqual([
    ['free.select', 'npc:civilian', { faction: 'friendly', ai: true, modelId: 'imported-1' }],
    ['free.select', 'npc:civilian', { faction: 'friendly', ai: false, modelId: '' }],
  ]);
});
