// Real game windows on the real server process.
import { expect, onTestFinished, test } from 'vitest';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { isMouseCaptured } from '../browser/gamePage.ts';
import { controlPage, type GameControls, openGame } from '../browser/openGame.ts';
import { startProgram } from '../browser/startProgram.ts';
import { exported, projectOf } from '../logicProjects.ts';
import { type ContentOptions, modePackage } from '../testContent.ts';
import { ARENA } from './arenaMode.ts';
import { joinFromMenu } from './joinFromMenu.ts';
import { startServerProcess } from './serverProcess.ts';

const until = ({ page }: GameControls, condition: () => unknown) =>
  page.waitForFunction(condition, undefined, { polling: 50 });
const open = (content: ContentOptions) => openGame({ ...content, realTime: true, size: [800, 500] });

async function join(game: GameControls, address: string, name: string): Promise<void> {
  const shown = await game.page.evaluate(
    async (request) => {
      await __qv.joinServer(request);
      return { menu: !__qv.mainMenu.root.hidden, player: __qv.world.player !== undefined };
    },
    { address, name },
  );
  // Not the place and the people of the round that waited behind the menu.
  expect(shown).toEqual({ menu: false, player: true });
  await captureMouse(game);
}

async function captureMouse(game: GameControls): Promise<void> {
  await until(game, () => __qv.world.remote?.prediction.active);
  await game.page.mouse.click(400, 250);
  await until(game, isMouseCaptured);
}

async function startAndJoin(address: string, name: string): Promise<GameControls> {
  const { page, close } = await startProgram({ content: ARENA, headless: true });
  onTestFinished(close);
  const game = await controlPage(page, { map: 'flat', realTime: true });
  await joinFromMenu(page, address, name);
  await captureMouse(game);
  return game;
}

test('two players walk, chat, drive and fight, through the end of a round into the next', async () => {
  const settings = { motd: '<b>Hello</b>', roundRestartDelay: 3, compression: true };
  const server = await startServerProcess(ARENA, settings);
  const ann = await startAndJoin(server.address, 'Ann');
  expect(await ann.page.textContent('#banner')).toMatch(/^Zembrick server · Arena on .* · <b>Hello<\/b>$/);
  const bob = await startAndJoin(server.address, 'Bob');

  await ann.page.keyboard.down('KeyW');
  await until(bob, () => __qv.world.characters.some(({ name, pos }) => name === 'Ann' && pos.z < -2));
  await ann.page.keyboard.up('KeyW');

  await bob.page.keyboard.press('Enter');
  await bob.page.locator('.chat-entry input:focus').waitFor();
  await bob.page.keyboard.type('<i>hi</i>\n');
  await ann.page.locator('.chat-passive', { hasText: 'Bob: <i>hi</i>' }).waitFor();

  await ann.page.mouse.down();
  await until(ann, () => {
    const { player, characters } = __qv.world;
    const target = characters.find(({ name }) => name === 'Bob');
    if (target) player?.faceToward(target.pos.clone().setY(1.1));
    return target?.ragdoll;
  });
  await ann.page.mouse.up();
  await until(bob, () => __qv.world.remote?.hud?.death?.ready);
  await bob.page.keyboard.press('Enter');
  await until(bob, () => __qv.world.player?.alive && !__qv.input.ui);

  await bob.page.evaluate(() => __qv.world.command('car'));
  await bob.page.locator('#prompt').waitFor();
  await bob.page.keyboard.press('KeyF');
  await until(bob, () => __qv.world.player?.inVehicle);
  await bob.page.keyboard.down('KeyW');
  await until(ann, () => __qv.world.vehicles.some(({ driver, pos }) => driver?.name === 'Bob' && pos.z < -8));
  await bob.page.keyboard.up('KeyW');

  await ann.page.evaluate(() => __qv.world.command('finish'));
  // In one call, because the next round begins soon.
  await until(ann, () => {
    if (__qv.world.state !== 'over') return false;
    window.dispatchEvent(new KeyboardEvent('keydown', { code: 'Escape' }));
    return __qv.screens.isOpen('engine.system');
  });
  await bob.page.locator('#endText', { hasText: /^Continuing in [0-3]s$/ }).waitFor();
  expect(await bob.page.isVisible('#againBtn')).toBe(false);
  await until(
    bob,
    () => __qv.world.playing && __qv.world.vehicles.length === 0 && __qv.world.remote?.prediction.active,
  );
  expect(await bob.page.isVisible('#end')).toBe(false);

  await bob.page.keyboard.press('Escape');
  await bob.page.getByRole('button', { name: 'Leave server' }).press('Enter');
  await until(ann, () => __qv.world.remote?.players.length === 1 && __qv.world.characters.length === 1);
  expect(await bob.page.evaluate(() => [__qv.world.state, __qv.world.player?.name])).toEqual(['menu', 'You']);

  expect(await server.stop()).toBe(0);
  await ann.page.getByText('Disconnected: The server is shutting down').waitFor();
  expect(server.output()).not.toMatch(/Problem|Warning/);
});

test('who joins between two rounds hears, chats and compares the scores', async () => {
  const server = await startServerProcess(ARENA, { roundRestartDelay: 120, adminPassword: 'secret' });
  const ann = await open(ARENA);
  await join(ann, server.address, 'Ann');
  await ann.page.evaluate(() => __qv.world.command('finish'));
  await until(ann, () => __qv.world.state === 'over');
  await ann.page.evaluate((address) => {
    __qv.leaveServer();
    return __qv.joinServer({ address, name: 'Ann' });
  }, server.address);
  await until(ann, () => __qv.audio.ctx?.state === 'running');
  await ann.page.keyboard.press('Enter');
  await ann.page.locator('.chat-entry input:focus').waitFor();
  // As an addon that plays sounds for chat messages does.
  await ann.page.evaluate(() => {
    __qv.world.events.on('chat', ({ message }) => {
      document.title = message.text;
    });
  });
  await ann.page.keyboard.type('Well played\n');
  await ann.page.locator('.chat-passive', { hasText: 'Ann: Well played' }).waitFor();
  expect(await ann.page.title()).toBe('Well played');
  await ann.page.keyboard.press('F2');
  const scores = ann.page.getByRole('heading', { name: 'Players' });
  await scores.waitFor();
  await ann.page.evaluate(async () => {
    await __qv.world.remote?.consoleRequest({ line: 'auth secret' });
    await __qv.world.remote?.consoleRequest({ line: 'restart' });
  });
  await until(ann, () => __qv.world.state === 'play');
  // The table would keep the keys in the next round.
  expect(await scores.count()).toBe(0);
});

test('a choice menu that is open when the round restarts is back in the next round', async () => {
  const { block: b, list, template } = blockBuilders();
  const title = template('Side {1}', b('random_number', { LEFT: 1, RIGHT: 1e9 }));
  const menu = { TITLE: title, NAME: 'side', CHOICES: list('Red'), AUDIENCE: b('player') };
  const mode = projectOf(
    [
      [b('player_joined'), b('pick_one', menu)],
      [b('choice_made', { NAME: 'side' }), b('announce', { MESSAGE: 'Chosen', AUDIENCE: b('player') })],
    ],
    { kind: 'mode' },
  );
  const files = exported(mode);
  const server = await startServerProcess({ mode: mode.id, files }, { adminPassword: 'secret' });
  const { page } = await open({ files });
  await page.evaluate((request) => __qv.joinServer(request), { address: server.address, name: 'Ann' });
  const first = await page.getByText('Side ').innerText();
  await page.evaluate(async () => {
    await __qv.world.remote?.consoleRequest({ line: 'auth secret' });
    await __qv.world.remote?.consoleRequest({ line: 'restart' });
  });
  await page.getByText(first).waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Red' }).click();
  await page.getByText('Chosen').waitFor();
});

test("a screen that a mode's HUD opens for the player's character is open while the round lasts", async () => {
  const source = `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static commands = { finish: { run: 'finish' } };
      static Hud = class extends ModeHud {
        rules = this.ui.screen({ id: 'rules.' + this.ui.state.weapon.kind, lifetime: 'actor' }).open();
      };
      finish() { this.game.match.finish('draw'); }
    }`;
  const content = { mode: 'rules', files: modePackage('rules', source) };
  const server = await startServerProcess(content, { roundRestartDelay: 120 });
  const game = await openGame(content);
  // Before the first frame, or the mouse would be captured for a moment.
  const screensAfterJoining = () =>
    game.page.evaluate(
      async (request) => {
        await __qv.joinServer(request);
        return __qv.screens.inspect().stack.map(({ id }) => id);
      },
      { address: server.address, name: 'Ann' },
    );
  expect(await screensAfterJoining()).toEqual(['rules.throwable']);
  await game.page.evaluate(() => __qv.world.command('finish'));
  await until(game, () => __qv.world.state === 'over');
  expect(await screensAfterJoining()).toEqual([]);
});

test('the menus that were open when the server went away close without errors', async () => {
  const source = `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static provides = { huds: ['inn.menu'] };
      static commands = { bye: { run: 'bye' } };
      static Hud = class extends ModeHud {
        talk = this.ui.screen({ onClose: () => this.view.command('bye') }).open();
      };
      static install(api) {
        api.ui.hud.define('inn.menu', { children: [{ kind: 'button', id: 'beer', label: 'A beer' }] });
      }
      setup() { this.api.ui.hud.present('inn.menu', { read: () => ({ cursor: true, values: {} }) }); }
      bye() {}
    }`;
  const content = { mode: 'inn', files: modePackage('inn', source) };
  const server = await startServerProcess(content);
  const { page } = await open(content);
  await page.evaluate((request) => __qv.joinServer(request), { address: server.address, name: 'Ann' });
  await page.getByText('A beer').waitFor();
  await server.stop();
  await page.getByText('Disconnected: The server is shutting down').waitFor();
});

test("a mode's widgets keep clear of the movement stick on a phone that has joined", async () => {
  const hud = `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static Hud = class extends ModeHud { score = this.ui.panel({ anchor: 'bottom-left' }); update({ points }) { this.score.update({ value: points }); } };
      status() { return { points: 3 }; }
    }`;
  const content = { mode: 'tally', files: modePackage('tally', hud) };
  const server = await startServerProcess(content);
  const game = await openGame({ ...content, realTime: true, touch: true, size: [844, 390] });
  await game.page.evaluate((request) => __qv.joinServer(request), { address: server.address, name: 'Ann' });
  await game.page.getByText('3', { exact: true }).waitFor();
  const [score, stick] = await Promise.all(
    ['.zb-ui-panel', '.touch-stick'].map((selector) => game.page.locator(selector).boundingBox()),
  );
  expect((score?.y ?? 0) + (score?.height ?? 0)).toBeLessThan(stick?.y ?? 0);
});

test('the inventory screen searches a body and moves items on the server', async () => {
  const server = await startServerProcess(ARENA);
  const [ann, bob] = [await open(ARENA), await open(ARENA)];
  await join(ann, server.address, 'Ann');
  await join(bob, server.address, 'Bob');
  await ann.page.mouse.down();
  await until(ann, () => {
    const target = __qv.world.characters.find(({ name }) => name === 'Bob');
    if (target) __qv.world.player?.faceToward(target.pos.clone().setY(1.1));
    return target?.ragdoll;
  });
  await ann.page.mouse.up();
  await ann.page.keyboard.down('KeyW');
  await until(ann, () => {
    const isInReach = document.getElementById('prompt')?.textContent?.includes('Search');
    if (isInReach) __qv.input.reset();
    return isInReach;
  });
  await ann.page.keyboard.up('KeyW');
  await ann.page.keyboard.press('KeyF');
  await ann.page.locator('.inv-searched h3', { hasText: 'Bob' }).waitFor();
  await ann.page.locator('.inv-weapons .inv-tile').first().click();
  await ann.page.getByRole('button', { name: 'Drop here' }).click();
  await until(ann, () => __qv.inventory.view?.nearby.length === 1);
});

test('a window on another map reloads, and joins the war in the city', async () => {
  const server = await startServerProcess({ map: 'city', mode: 'war' });
  const game = await open({});
  await game.page.evaluate((address) => void __qv.joinServer({ address, name: 'Ann' }), server.address);
  await game.page.waitForURL(/\?map=city$/);
  await until(game, () => __qv.world.remote?.statusData && __qv.world.player?.name === 'Ann');
  const shown = await game.page.evaluate(() => [__qv.world.characters.length, __qv.world.vehicles.length]);
  expect(Math.min(...shown)).toBeGreaterThan(5);
  expect(server.output()).not.toMatch(/Problem|Warning/);
});

test('a bad settings file stops the server with its sentence', async () => {
  await expect(startServerProcess({}, { map: 'moon' })).rejects.toThrow(
    /^Exit code 1: .*Unknown map "moon". Maps: city, flat/,
  );
});
