// What people read while they play: the longest texts, in common window sizes and at every text size.
import { beforeAll, expect, test } from 'vitest';
import { type Game, openGame } from '#testing/browser/openGame.ts';
import { unreadableTexts } from '#testing/browser/unreadableTexts.ts';

const SIZES = [
  [1024, 768],
  [1280, 720],
  [1366, 768],
  [1440, 900],
  [1600, 900],
  [1920, 1080],
] as const;
const TEXT_SIZES = [0.75, 1, 1.5];
const HUD = { within: '#hud, .zb-hud-layout, .chat-panel, .voice-line', except: '#bars, .zb-ui-marker' };
const NAME = 'Maximilian Featherstonehaugh';
/** Shown by an occasion that is awkward to bring about, by element id. */
const OCCASIONAL = {
  helpNote: `Healed by ${NAME}`,
  warn: 'Leaving the battle: turning back',
  'voice-status': `Transmitting radio · Command · ${NAME}`,
  'radio-channel': 'Radio · Command · release to talk',
};

let game: Game;

beforeAll(async () => {
  game = await openGame({
    size: SIZES[0],
    mode: 'war',
    settings: { soldiers: 0, civilians: 0 },
    beforeLoad: () => {
      const updates = { revision: 1, state: 'development', message: 'Local', enabled: false };
      const getInfo = async () => ({ version: '0.1.8', development: true, updates });
      Object.assign(globalThis, { zembrickDesktop: { getInfo, onUpdate: () => () => {} } });
    },
  });
  await game.page.emulateMedia({ reducedMotion: 'reduce' });
  await game.play();
  // Writes the HUD's elements once; from then on, it leaves alone what doesn't change.
  await game.step();
});

/** Collects what can't be read, by window size and text size. */
async function check(texts: typeof HUD | { within: string }, textSizes = TEXT_SIZES) {
  const faults: Record<string, string[]> = {};
  for (const [width, height] of SIZES) {
    await game.page.setViewportSize({ width, height });
    for (const scale of textSizes) {
      await game.evaluate(({ world, game }, scale) => {
        const { preferences } = game.world;
        Object.assign(world, { preferences: { ...preferences, hud: { ...preferences.hud, scale } } });
      }, scale);
      await game.step();
      // The lanes are measured in the frame in which they change.
      await game.page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
      const found = await unreadableTexts(game.page, texts);
      if (found.length > 0) faults[`${width} × ${height}, text × ${scale}`] = found;
    }
  }
  return faults;
}

/** Equips the player with the longest names, beside a vehicle to get into, while others talk. */
const arrange = () =>
  game.evaluate(
    ({ world, game, player, services, equip, V }, { NAME, OCCASIONAL }) => {
      services.equipment.outfit(player, 'civilian');
      const items = [
        'hikingPack',
        'plateCarrier',
        'sniper50',
        'dmr',
        'glock',
        'katana',
        'smokeGrenade',
        'radio',
      ];
      for (const id of items) services.equipment.give(player, id);
      equip(player, 'sniper50');
      Object.assign(player, { yaw: 0, pitch: 0, health: 20, stamina: 40 });
      const { x, y, z } = player.pos;
      world.addVehicle('tank', player.team, player.teamColor, new V(x + 2.5, y + 0.3, z - 3), 0);
      game.banner.show(`${NAME} is fighting back`, 1e7);
      game.chat.options.now = () => 0;
      for (const text of ['On my way.', 'Two of them are behind the bakery, and one is on the roof.'])
        game.chat.message({ message: { sender: { kind: 'participant', name: NAME }, text } });
      for (const [id, text] of Object.entries(OCCASIONAL)) {
        const element = document.getElementById(id);
        if (element) Object.assign(element, { textContent: text, hidden: false });
      }
    },
    { NAME, OCCASIONAL },
  );

/** Gets into a new vehicle. */
async function drive(type: string): Promise<void> {
  await game.evaluate(({ world, player, V }, type) => {
    for (const vehicle of world.vehicles) vehicle.exit(player);
    const { x, y, z } = player.pos;
    world.addVehicle(type, player.team, player.teamColor, new V(x, y + 0.3, z + 20), 0);
    world.vehicles.at(-1)?.enter(player);
  }, type);
  await game.step(0.2);
}

test.each(['war', 'empty'])('the HUD of the mode "%s", on foot, in a car and in a jet', async (mode) => {
  await game.evaluate(({ world }, mode) => world.modeId === mode || __qv.start({ mode }), mode);
  await arrange();
  expect(await check(HUD)).toEqual({});
  await game.evaluate(({ player, equip }) => equip(player, 'healTool'));
  await game.step();
  expect(await unreadableTexts(game.page, HUD)).toEqual([]);
  for (const type of ['zembrick-vehicles.car', 'jet']) {
    await drive(type);
    expect(await check(HUD)).toEqual({});
  }
});

test('a contrast theme of the system leaves the crosshair, the bars and the scope their colours', async () => {
  const { page } = game;
  const painted = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('#crosshair, #hpBar, #scope')].map(
        (element) => getComputedStyle(element).background,
      ),
    );
  await page.emulateMedia({ forcedColors: 'active' });
  const themed = await painted();
  await page.emulateMedia({ forcedColors: 'none' });
  expect(themed).toEqual(await painted());
});

test('a contrast theme shows which field has the focus', async () => {
  const { page } = game;
  await page.emulateMedia({ forcedColors: 'active' });
  const outlines = await page.evaluate(() => {
    const field = document.createElement('input');
    document.body.append(field);
    const outline = () => getComputedStyle(field).outlineWidth;
    const before = outline();
    field.focus();
    const focused = outline();
    field.remove();
    return [before, focused];
  });
  await page.emulateMedia({ forcedColors: 'none' });
  expect(outlines).toEqual(['1px', '2px']);
});

test('the inventory', async () => {
  await game.evaluate(({ world, player, services: { equipment }, spawn, game }, NAME) => {
    equipment.outfit(player, ['workShirt', 'workJacket', 'cargoPants', 'boots', 'cap']);
    const worn = [
      'hikingPack',
      'plateCarrier',
      'heavyHelmet',
      'tacticalGloves',
      'rifle',
      'dmr',
      'glock',
      'katana',
    ];
    const carried = ['smokeGrenade', 'redDot', 'plateL3', 'bat', 'radio', 'healTool', 'rpg'];
    // The suppressor comes first, as the pockets don't take everything.
    for (const id of ['suppressor', ...worn, ...carried]) equipment.give(player, id);
    const body = spawn(player.pos.x + 1, player.pos.z);
    body.name = NAME;
    for (const id of ['daypack', 'sniper50', 'kevlarVest', 'extendedMag']) equipment.give(body, id);
    body.damage(1000);
    for (let step = 0; step < 60; step++) world.simulate(1 / 60);
    game.inventory.show({ body });
  }, NAME);
  await game.page.locator('.inv-searched').waitFor();
  await game.page.locator('[title^="Rifle suppressor"]').click();
  expect(await check({ within: '#inventory' }, [1])).toEqual({});
});

test("War's list of players and its end", async () => {
  await game.evaluate(({ world }, name) => {
    __qv.start({ mode: 'war', settings: { soldiers: 0, civilians: 0 } });
    for (const participant of [world.viewer, world.join({ name })])
      Object.assign(participant?.data ?? {}, { record: { kills: 123, deaths: 45, captures: 67 } });
    __qv.communication.show('scoreboard');
  }, NAME);
  expect(await check({ within: '.communication-panel' }, [1])).toEqual({});
  await game.evaluate(({ world }) => {
    __qv.communication.close();
    world.endMatch('draw');
  });
  await game.step(5);
  expect(await check({ within: '#end' }, [1])).toEqual({});
});

test('the main menu, whose navigation stands still', async () => {
  await game.page.evaluate(() => __qv.backToMenu());
  const { page } = game;
  const tops = new Set<number | undefined>();
  for (const name of ['Home', 'Play', 'Find Servers', 'Settings', 'Character Workshop', 'Addons']) {
    await page.getByRole('button', { name, exact: true }).click();
    expect(await check({ within: '#menu' }, [1])).toEqual({});
    tops.add((await page.getByRole('button', { name: 'Settings', exact: true }).boundingBox())?.y);
  }
  expect(tops.size).toBe(1);
});
