import { expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { type Game, openGame } from '#testing/browser/openGame.ts';
import { countHudWrites } from './testing/countHudWrites.ts';
import { SHOWCASE } from './testing/showcaseMode.ts';

const SIZE = [1000, 600] as const;

/** The text of each element, or null if it isn't displayed. */
const shown = ({ page }: Game, ...ids: string[]) =>
  page.evaluate(
    (ids) =>
      ids
        .map((id) => document.getElementById(id))
        .map((it) => (it?.checkVisibility() ? it.textContent : null)),
    ids,
  );

test('shows the held item, hits and the bound interaction key', async () => {
  const controls = {
    version: 1,
    profiles: {
      shooter: { bindings: { interact: { keys: ['KeyH'] } }, touch: {} },
      vehicle: { bindings: { fire2: { keys: ['KeyB'] } }, touch: {} },
    },
  };
  const game = await openGame({ size: SIZE, preferences: { controls } as object });
  await game.play();
  await game.step();
  expect(await shown(game, 'slots', 'ammo', 'hpNum', 'stamMeter', 'mode')).toEqual([
    '6 Rocks',
    '∞',
    '100',
    null,
    null,
  ]);

  await game.evaluate(({ player, equip }) => {
    equip(player, 'rifle');
    player.item.ammo = 0;
  });
  await game.step();
  expect(await shown(game, 'emptyNote', 'ammo')).toEqual(['Out of ammo', '0 / 0']);
  await game.evaluate(({ player, services }) => {
    services.equipment.outfit(player, 'civilian');
    player.give('rifle', 0, 20);
    player.item.ammo = 0;
  });
  await game.step();
  expect(await shown(game, 'emptyNote')).toEqual(['Reload to continue']);
  await game.hold('KeyR', 0.5);
  expect(await shown(game, 'emptyNote', 'reloadNote')).toEqual([null, 'Reloading']);

  const markers = await game.evaluate(({ world, player, spawn }) =>
    [spawn(9, 9), player].map((attacker) => {
      world.events.emit('hitConfirm', {
        attacker,
        victim: player,
        zone: 'head',
        kind: 'bullet',
        fatal: true,
      });
      const marker = document.getElementById('hitMarker');
      return marker?.hidden || marker?.className;
    }),
  );
  expect(markers).toEqual([true, 'hud head kill']);

  await game.evaluate(({ world, player, V }) => {
    player.faceToward(new V(0, 1, -3.5));
    world.addVehicle('tank', player.team, 0, new V(0, 0.3, -3.5), Math.PI / 2);
  });
  await game.step(0.2);
  expect(await shown(game, 'promptKey')).toEqual(['H']);
  await game.hold('KeyH');
  await game.step(0.2);
  expect(await shown(game, 'promptText', 'ammo', 'vehName')).toEqual(['Get out', 'Ready', 'Tank']);
  const heights = await game.evaluate(({ player, stage }) => {
    const { y } = player.vehicle!.pos.clone().project(stage.camera);
    const prompt = document.getElementById('prompt')!.getBoundingClientRect();
    return { tank: ((1 - y) / 2) * innerHeight, prompt: prompt.top };
  });
  expect(heights.prompt).toBeGreaterThan(heights.tank);
  expect((await shown(game, 'vehHint'))[0]).toMatch(
    /^W \/ SDriveA \/ DTurnXChange seatFGet out \(when stopped\)$/,
  );
  await game.hold('KeyX');
  await game.step();
  expect(await shown(game, 'vehHint')).toEqual(['XChange seatFGet out (when stopped)']);
  const setDriver = (isTaken: boolean) =>
    game.evaluate(({ player }, isTaken) => {
      player.vehicle!.seats[0]!.occupant = isTaken ? player : undefined;
    }, isTaken);
  await setDriver(true);
  await game.step();
  expect(await shown(game, 'vehHint')).toEqual(['FGet out (when stopped)']);
  await setDriver(false);
  // A package's weapon needn't have a name.
  await game.evaluate(({ player: { vehicle, vseat = 0 } }) => {
    const [gun] = vehicle!.seats[vseat]!.weapons;
    Object.assign(gun!, { def: { ...gun!.def, name: undefined } });
  });
  await game.step();
  expect(await shown(game, 'ammo')).toEqual(['200']);

  await game.evaluate(({ world, player, V }) => {
    player.vehicle!.exit(player);
    world.addVehicle('jet', player.team, 0, new V(0, 2, 30), 0);
    world.vehicles.at(-1)?.enter(player);
  });
  await game.step();
  expect((await shown(game, 'slots'))[0]).toMatch(/^B Bombs/);
  await game.evaluate(({ player }) => {
    const [, bombs] = player.vehicle!.seats[0]!.weapons;
    Object.assign(bombs!, { def: { ...bombs!.def, name: undefined } });
  });
  await game.step();
  expect((await shown(game, 'slots'))[0]).toMatch(/^B +4 \/ 4/);

  // On a boat's deck both show.
  const isCovered = await game.page.evaluate(() => {
    const hints = ['prompt', 'jumpHint'].map((id) => document.getElementById(id) as HTMLElement);
    for (const hint of hints) hint.hidden = false;
    const [prompt, jumpHint] = hints.map((hint) => hint.getBoundingClientRect());
    return !prompt || !jumpHint || prompt.bottom > jumpHint.top;
  });
  expect(isCovered).toBe(false);
});

test('tells how to sit down in a boat and how to steer it, with the keys of the player', async () => {
  const bindings = { interact: { keys: ['KeyH'] }, moveX: { negative: ['KeyJ'], positive: ['KeyL'] } };
  const controls = { version: 1, profiles: { shooter: { bindings, touch: {} } } };
  const game = await openGame({ size: SIZE, preferences: { controls } as object });
  await game.play();
  await game.evaluate(({ world, player }) => {
    const boat = world.addBoat('rowboat', { wood: 0, trim: 0 }, player.pos.x, player.pos.z + 8);
    player.board(boat, boat.helm!.standSpot);
    // Towards the bow, away from the seat.
    player.yaw = Math.PI;
  });
  await game.step(0.1);
  expect(await shown(game, 'seatHint', 'prompt', 'vehHint')).toEqual([
    'HLook at the seat to sit and steer',
    null,
    null,
  ]);
  await game.evaluate(({ player }) => player.sit(player.boat!.helm!));
  await game.step(0.1);
  expect(await shown(game, 'seatHint', 'prompt', 'vehHint')).toEqual([
    null,
    'HStand up',
    'W / SForward / backJ / LSteer',
  ]);
});

test('says who heals the player, and when ammunition arrives, and how to heal others', async () => {
  const game = await openGame({ size: SIZE });
  await game.play();
  await game.evaluate(({ player, services, spawn }) => {
    services.equipment.outfit(player, 'civilian');
    player.give('glock');
    player.health = 90;
    const abilities = { heal: { radius: 5, rate: 20 } };
    Object.assign(spawn(2, 0), { name: 'Pat', team: player.team, roleDef: { abilities } });
  });
  await game.step(0.1);
  expect(await shown(game, 'helpNote')).toEqual(['Healed by Pat']);
  // The first delivery comes at a random time within `every`.
  await game.evaluate(({ spawn, player }) => {
    const abilities = { resupply: { radius: 5, every: 0.4, magazines: 1 } };
    Object.assign(spawn(0, 2), { team: player.team, roleDef: { abilities } });
  });
  await game.step(0.4);
  expect(await shown(game, 'helpNote')).toEqual(['Ammunition received']);
  await game.evaluate(({ world, player }) => {
    for (const other of world.characters) if (other !== player) other.die();
  });
  await game.step(2);
  expect(await shown(game, 'helpNote')).toEqual([null]);

  await game.evaluate(({ player, services, spawn, V }) => {
    services.equipment.tool(player, 'healTool');
    Object.assign(spawn(0, -1.5), { name: 'Pat', team: player.team, health: 40 });
    player.faceToward(new V(0, 1.2, -1.5));
  });
  await game.step(0.1);
  expect(await shown(game, 'toolHint')).toEqual(['Hold Left click to heal Pat · 40%']);
});

test('the open chat hides the prompts, and the open inventory the whole HUD', async () => {
  const game = await openGame({ size: SIZE });
  await game.play();
  const visible = () =>
    game.page
      .locator('#hud, #prompts, .zb-hud-layout')
      .evaluateAll((all) => all.map((it) => getComputedStyle(it).visibility === 'visible'));
  await game.page.keyboard.press('Enter');
  expect(await visible()).toEqual([true, false, true]);
  await game.page.keyboard.press('Escape');
  await game.page.keyboard.press('KeyG');
  expect(await visible()).toEqual([false, false, false]);
  await game.page.keyboard.press('KeyG');
  expect(await visible()).toEqual([true, true, true]);
  // A panel with buttons, beside which one plays on.
  await game.evaluate(({ game: { screens } }) => {
    screens.define('test.panel', { preset: 'overlay', capture: { cursor: true } });
    screens.open('test.panel');
  });
  expect(await visible()).toEqual([true, true, true]);
});

test('a swimmer sees the stamina run out before drowning', async () => {
  const heights = Array.from({ length: 17 * 17 }, (_, sample) => (sample < 17 * 10 ? 2 : -8));
  const game = await openGame({
    size: SIZE,
    mapData: {
      ocean: true,
      spawn: [0, 2, 0],
      terrain: { width: 17, depth: 17, cell: 8, origin: [-64, 0, -64], heights },
    },
  });
  await game.play();
  await game.evaluate(({ player }) => {
    player.pos.set(0, -1, 50);
    player.enterWater();
  });
  await game.step();
  expect(await shown(game, 'stamNum')).toEqual(['100']);
  await game.evaluate(({ player }) => void Object.assign(player, { stamina: 25 }));
  await game.hold('KeyW', 1);
  expect(Number((await shown(game, 'stamNum'))[0])).toBeLessThan(25);
  expect(await game.page.locator('#stamMeter.low').isVisible()).toBe(true);
  expect(await game.evaluate(({ player }) => player.state)).toBe('swim');

  // Of two boats ahead, only the damaged one shows its health.
  await game.evaluate(({ world, player }) => {
    Object.assign(player, { yaw: Math.PI, pitch: 0 });
    for (const x of [-4, 4]) {
      const boat = world.addBoat('rowboat', { wood: 0, trim: 0 }, player.pos.x + x, player.pos.z + 15);
      if (x > 0) boat.health = boat.maxHealth / 2;
    }
  });
  await game.step();
  const bars = await game.page
    .locator('.tag.boat:not([hidden]) .tag-health i')
    .evaluateAll((all) => all.map((bar) => (bar as HTMLElement).style.width));
  expect(bars.map(Number.parseFloat)).toEqual([50]);

  const toolName = async (state: 'deck' | 'seat') => {
    await game.evaluate(({ world, player, services }, state) => {
      const [boat] = world.boats;
      services.equipment.tool(player, 'creatorTool');
      Object.assign(player, { boat, seat: boat?.seats[0], state });
    }, state);
    await game.step();
    return shown(game, 'weaponName');
  };
  expect(await toolName('deck')).toEqual(['Tool Gun']);
  expect(await toolName('seat')).toEqual([null]);

  // The altitude counts from the sea, not from the seabed.
  await game.evaluate(({ world, player, V }) => {
    player.setState('ground');
    world.addVehicle('heli', player.team, 0, new V(0, 20, 55), 0);
    world.vehicles[0]?.enter(player);
  });
  await game.step();
  expect(await shown(game, 'slots')).toEqual(['Alt\u00a020\u00a0m']);
});

test('labels enemies only in range and in sight, and of overlapping names the nearest', async () => {
  const game = await openGame({
    mapData: { objects: [{ type: 'block', position: [0, 2, -10], size: [6, 4, 1] }] },
  });
  await game.play();
  const rays = await game.evaluate(({ world, player, spawn }) => {
    player.placeOnGround({ x: 0, y: 0, z: 30 });
    Object.assign(player, { yaw: 0, pitch: 0 });
    const places = { visible: [8, 10], hidden: [0, -15], mate: [1, -15], far: [30, -45], behind: [0, 40] };
    const mates = { mate: true, rear: true };
    for (const [name, [x = 0, z = 0]] of Object.entries({ rear: [1, -18], ...places })) {
      Object.assign(spawn(x, z), { name }, name in mates && { team: player.team });
    }
    Object.assign(world.mode ?? {}, { tag: ({ name }: { name: string }) => name });
    let count = 0;
    const lineOfSight = world.lineOfSight.bind(world);
    world.lineOfSight = (from, to) => {
      count++;
      return lineOfSight(from, to);
    };
    __qv.step(0, 0);
    return count;
  });
  expect(rays).toBe(2);
  const names = async () =>
    (await game.page.locator('.tag > span').filter({ visible: true }).allTextContents()).sort();
  expect(await names()).toEqual(['mate', 'visible']);
  await game.evaluate(({ world }) => world.characters.find(({ name }) => name === 'mate')?.die());
  await game.step();
  expect(await names()).toEqual(['rear', 'visible']);
  expect(await game.page.locator('.tag').count()).toBe(2);
});

test('War shows its score, writes nothing in a still frame, and offers a class after a death', async () => {
  const game = await openGame({ mode: 'war', size: SIZE, settings: { soldiers: 0, civilians: 0 } });
  const { page } = game;
  await game.play();
  await game.step(0.5);
  expect(await page.textContent('.war-score')).toMatch(/^North\d+(20:00|19:59)South\d+$/);
  expect(await page.evaluate(countHudWrites)).toEqual({ writes: 0, statusesPerFrame: 1 });

  await game.evaluate(({ player, spawn, equip }) => {
    const enemy = Object.assign(spawn(player.pos.x + 30, player.pos.z), { name: 'Sana', team: 'south' });
    equip(enemy, 'rifle');
    player.damage(1000, undefined, enemy);
  });
  await game.step(1.5);
  const cause = 'Sana killed you: Rifle, 30 m';
  expect(await shown(game, 'status', 'respawn', 'deathNote')).toEqual([null, null, cause]);
  for (const keys of ['Tab', 'Shift+Tab']) await page.keyboard.press(keys);
  expect(await page.evaluate(() => __qv.input.locked)).toBe(true);
  // Stops the time in which the cards ignore clicks that were still meant for the death screen.
  const pause = await page.addStyleTag({ content: '.war-card { animation-play-state: paused !important; }' });
  await page.keyboard.press('Enter');
  await game.step(0.1);
  const gunner = page.getByRole('button', { name: 'Gunner' });
  const { x = 0, y = 0 } = (await gunner.boundingBox()) ?? {};
  await page.mouse.click(x + 20, y + 20);
  await game.step();
  expect(await gunner.getAttribute('aria-pressed')).toBe('false');
  await pause.evaluate((style) => (style as Element).remove());
  await gunner.click();
  await game.step();
  expect(await gunner.getAttribute('aria-pressed')).toBe('true');
  await page.keyboard.press('Digit2');
  await game.step();
  expect(await page.getByRole('button', { name: 'Medic' }).getAttribute('aria-pressed')).toBe('true');
  expect(await shown(game, 'respawn', 'deathNote')).toEqual(['Respawning in 7', cause]);
  expect(await seriousViolations(page)).toEqual([]);
  await game.step(7);
  expect(await game.evaluate(({ player, input }) => [player.role, input.ui])).toEqual(['medic', false]);
  expect(await shown(game, 'deathNote')).toEqual([null]);

  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Change side or class' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Gunner' }).click();
  expect(await game.evaluate(({ world }) => [world.viewer?.data.soldier, world.state])).toEqual([
    'gunner',
    'play',
  ]);
});

test('the dead see darkly until they continue, or while they wait for their respawn', async () => {
  const game = await openGame(SHOWCASE);
  await game.play();
  await game.evaluate(({ player }) => player.die());
  const tint = async (shown: object): Promise<number> => {
    await game.evaluate(({ world }, shown) => void Object.assign(world.mode ?? {}, { shown }), shown);
    await game.step(1.5);
    return game.page.locator('#deep').evaluate(({ style }) => Number(style.opacity));
  };
  expect(await tint({})).toBe(0.9);
  await game.page.keyboard.press('Enter');
  expect([await tint({ respawnIn: 3 }), ...(await shown(game, 'weapon'))]).toEqual([0.9, null]);
  // At 0 seconds the respawn still waits for the mode.
  expect([await tint({ respawnIn: 0 }), await tint({})]).toEqual([0.9, 0]);
});

test('War shows from where a hit came, also after the player has turned', async () => {
  const game = await openGame({ mode: 'war', settings: { soldiers: 0, civilians: 0 } });
  await game.play();
  const arcs = () =>
    game.page
      .locator('.war-hit')
      .evaluateAll((all) => all.map(({ style }) => Number.parseFloat(style.rotate)));
  await game.evaluate(({ player, V }) => {
    Object.assign(player, { yaw: 0, pitch: 0 });
    // Twice from the right, once from behind, to the right.
    for (const [x, z] of [
      [-1, 0],
      [-1, 0.02],
      [-1, -1],
    ])
      player.damage(1, undefined, undefined, new V(x, 0, z));
  });
  await game.step();
  expect(await arcs()).toEqual([expect.closeTo(Math.PI / 2, 1), expect.closeTo((3 * Math.PI) / 4, 1)]);
  await game.evaluate(({ player }) => void Object.assign(player, { yaw: -Math.PI / 2 }));
  await game.step();
  expect(await arcs()).toEqual([expect.closeTo(0, 1), expect.closeTo(Math.PI / 4, 1)]);
  await game.step(1.5);
  expect(await arcs()).toEqual([]);
});

test('War marks every place and the players in view, and covers no name and no readout', async () => {
  const game = await openGame({ map: 'city', mode: 'war', settings: { civilians: 0 } });
  const { page } = game;
  await game.play();
  await game.evaluate(({ world, player, spawn, V }) => {
    for (let n = 0; n < 24; n++) {
      const angle = (n * Math.PI) / 12;
      const mate = spawn(20 * Math.cos(angle), 20 * Math.sin(angle));
      Object.assign(mate, { name: `Teammate ${n}`, team: player.team });
      // Half of them join the other side.
      const { character } = world.join({ name: `Far player ${n}` });
      character?.placeOnGround(new V(120 * Math.cos(angle), 0, 120 * Math.sin(angle)));
    }
  });
  for (const [width, height] of [
    [640, 480],
    [1280, 720],
    [2560, 1440],
  ] as const) {
    await page.setViewportSize({ width, height });
    for (const [turn, pitch, altitude] of [
      [0, 0, 0],
      [2, 0.2, 0],
      [4, -0.5, 80],
    ] as const) {
      await game.evaluate(
        ({ player, V }, { turn, pitch, altitude }) => {
          player.placeOnGround(new V(0, 0, 0));
          Object.assign(player, { yaw: turn, pitch, health: 1e6 });
          player.pos.y += altitude;
        },
        { turn, pitch, altitude },
      );
      await game.step();
      const problems = await page.evaluate(() => {
        // Markers that glide aside arrive.
        __qv.world.time += 5;
        __qv.step(0, 0);
        const boxesOf = (selector: string) =>
          [...document.querySelectorAll<HTMLElement>(selector)]
            .filter((element) => element.checkVisibility())
            .map((element) => ({ element, box: element.getBoundingClientRect() }));
        const markers = boxesOf('.war-marker');
        const others = boxesOf(
          '.zb-hud-lane > *, .tag > span:not(:empty), #notices > *, #prompts > *, #chat-panel',
        );
        const isHere = document.querySelector('.war-capture')?.checkVisibility() ? 1 : 0;
        const ofPlayers = markers.filter(({ element }) => element.textContent?.includes('player')).length;
        const found = markers.length - ofPlayers + isHere === 6 ? [] : [`${markers.length} markers`];
        if (ofPlayers === 0) found.push('No player is marked');
        for (const [index, { element, box }] of markers.entries()) {
          if (box.left < 0 || box.top < 0 || box.right > innerWidth || box.bottom > innerHeight)
            found.push(`${element.dataset.letter} leaves the window`);
          for (const { element: other, box: b } of [...markers.slice(index + 1), ...others]) {
            if (box.left < b.right && b.left < box.right && box.top < b.bottom && b.top < box.bottom)
              found.push(
                `${element.dataset.letter} covers ${other.dataset.letter ?? (other.id || other.className || other.textContent)}`,
              );
          }
        }
        return found;
      });
      expect(problems, `${width} × ${height}, turned by ${turn}`).toEqual([]);
    }
  }
});
