import { expect, test } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { V } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import { voicePolicyOf } from '#game/services/interface/voice.ts';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import { communicationFor } from '#game/world/chat/communicationFor.ts';
import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import { guideFiles } from '#testing/moddingGuide.ts';
import { buildCart, pushCart, wireLamp } from '#testing/sandbox/builds.ts';
import { createSandbox, intentPlayer } from '#testing/sandbox/intentPlayer.ts';
import { modePackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';

test.each([0, 1])(
  'a cart of a pallet and four wheels rolls when pushed, %d quarter turns to the left',
  async (turns) => {
    const { me } = await createSandbox();
    await buildCart(me, turns);
    expect(me.status().construction?.joints.count).toBe(4);
    const { metres, height, spins } = await pushCart(me);
    expect(metres).toBeGreaterThan(1.5);
    expect(height).toBeCloseTo(0.5, 1);
    for (const spin of spins) expect(spin).toBeGreaterThan(3);
  },
);

test("a boat goes on the sea around a map of one's own, and nothing else does", async () => {
  const files = { ...guideFiles('maps'), 'maps/house/house.zbm': serializeDocument(blankMap()) };
  const { me, world } = await createSandbox({ map: 'house', files });
  me.standAt(31, 0);
  const messages = ['boat:rowboat', 'prop:crate'].map((entry) => {
    me.select(entry);
    return me.clickAt([44, 0, entry === 'prop:crate' ? 9 : 0]);
  });
  expect([...messages, world.boats.length]).toEqual([undefined, 'Outside map', 1]);
});

test("a map's own sky stays, unless somebody chooses a time of day", async () => {
  const hasDays = async (atmosphere: Partial<Record<'sky' | 'fog', number>>, hour?: number) => {
    const { world } = await createTestWorld({
      mode: 'sandbox',
      mapData: { atmosphere },
      ...(hour && { settings: { hour } }),
    });
    return world.daylight.running;
  };
  expect(await hasDays({ sky: 0x94b7ce })).toBe(true);
  expect(await hasDays({ sky: 0xd96a3c })).toBe(false);
  expect(await hasDays({ fog: 0x808080 })).toBe(false);
  expect(await hasDays({ sky: 0xd96a3c }, 22)).toBe(true);
});

test('a lamp shines, until a switch wired to it is off, and again without that wire', async () => {
  const { me } = await createSandbox();
  me.select('object:engine.lamp');
  me.clickAt([0, 0, -5]);
  expect(me.survey().objects[0]?.on).toBe(true);
  me.command('free.undo');
  await wireLamp(me);
  expect(me.survey().objects[1]?.on).toBe(false);
  me.interact();
  expect(me.survey().objects[1]?.on).toBe(true);
  me.interact();
  me.command('free.undo');
  expect(me.survey().objects[1]?.on).toBe(true);
});

test('the next action of the gravity tool keeps the settings, and the last is followed by the first', async () => {
  const { me } = await createSandbox();
  me.choose('rope', 'x');
  const actions = Array.from({ length: 3 }, () => {
    me.command('free.next');
    return me.status().construction;
  });
  expect(actions).toMatchObject(['wire', 'grab', 'freeze'].map((action) => ({ action, axis: 'x' })));
});

test('shots hurt NPCs of other factions, and the tool says that they spare friendly ones', async () => {
  const { me, world } = await createSandbox();
  const shoot = (faction: string) => {
    me.command('free.select', 'npc:bear', { faction, ai: false });
    const { selectedLabel, message } = me.status() as { selectedLabel?: string; message?: string };
    me.clickAt([0, 0, -8]);
    const bear = world.characters.at(-1);
    const health = bear?.health ?? 0;
    bear?.damage(10, undefined, me.body());
    me.command('free.undo');
    return { selectedLabel, message, isHurt: (bear?.health ?? 0) < health };
  };
  expect(shoot('friendly')).toEqual({
    selectedLabel: 'Bear · friendly',
    message: expect.stringContaining("don't hurt"),
    isHurt: false,
  });
  expect(shoot('wildlife')).toEqual({
    selectedLabel: 'Bear · wildlife',
    message: undefined,
    isHurt: true,
  });
});

test('the keys for a hold or a move are shown until it ends, and what the tool says then stays', async () => {
  const { me } = await createSandbox();
  me.clickAt([0, 0, -4]);
  const clickCrate = () => me.clickAt([0, 0.45, -4]);
  const finish = (action: 'click' | 'rightClick') => {
    me[action]();
    return me.status().message;
  };

  me.choose('grab');
  expect(clickCrate()).toMatch(/^Left click release/);
  expect(finish('click')).toBeUndefined();

  me.choose('freeze');
  expect(clickCrate()).toMatch(/frozen in place$/);
  me.choose('grab');
  expect(clickCrate()).toMatch(/^Move preview: /);
  expect(finish('click')).toBeUndefined();

  me.choose('weld');
  expect(clickCrate()).toMatch(/^Selected /);
  expect(finish('rightClick')).toBe('Selection cancelled');
});

test.each(['undo', 'cleanup'])('%s leaves the world as it was', async (way) => {
  const { me } = await createSandbox();
  const before = me.survey();
  await buildCart(me);
  await wireLamp(me);
  for (const [n, id] of ['item:rifle', 'npc:vendor', 'vehicle:tank'].entries()) {
    me.select(id);
    me.clickAt([-12 + 8 * n, 0, -14]);
  }
  expect(me.status().spawned).toBe(10);
  for (let n = 0; n < 40; n++) me.command(`free.${way}`);
  me.wait(0.1);
  expect(me.status()).toMatchObject({ spawned: 0, message: expect.stringMatching(/^Nothing to/) });
  expect(me.survey()).toEqual(before);
});

test('the spawn limit counts only what still exists, and undo skips what is gone', async () => {
  const { me, world } = await createSandbox();
  me.select('object:engine.trigger');
  me.aim([0, 0, -8]);
  for (let n = 0; n <= 200; n++) me.command('free.place');
  expect(me.status()).toMatchObject({ spawned: 200, message: 'You have 200 spawns; undo or clean up first' });
  for (const handle of world.objects.all().slice(-2)) world.objects.remove(handle);
  me.wait(0.1);
  me.command('free.undo');
  expect([me.status().spawned, world.objects.all().length]).toEqual([197, 197]);
});

test('players share what is nearly used up, and learn why they can have no more', async () => {
  const { game, world, me } = await createSandbox();
  const spawn = (player: typeof me, entryId: string, count: number) => {
    player.select(entryId);
    player.aim([player.body().pos.x, 0, -8]);
    for (let n = 0; n < count; n++) player.command('free.place');
    const { spawnLimit, spawnProblem, budget, message } = player.status() as ToolGunStatus & {
      budget?: object;
    };
    return { spawnLimit, spawnProblem, budget, message };
  };
  expect(spawn(me, 'object:engine.lamp', 12)).toMatchObject({ spawnLimit: 200, spawnProblem: undefined });
  const guests = ['Ann', 'Bob', 'Cid', 'Dan', 'Eve'].map((name, n) => {
    const guest = intentPlayer(game, world.join({ name }));
    guest.standAt(12 * (n + 1), 0);
    return guest;
  });
  const [ann, bob, ...others] = guests;
  const refusal = 'You have 1 lamp, and the last ones are for players with fewer; undo or clean up first';
  expect(spawn(ann!, 'object:engine.lamp', 9)).toEqual({
    spawnLimit: 200,
    spawnProblem: refusal,
    budget: expect.objectContaining({ label: 'lamp', used: 1, limit: 1 }),
    message: refusal,
  });
  expect(spawn(bob!, 'object:engine.lamp', 1).budget).toMatchObject({ label: 'lamp', used: 1, limit: 1 });
  // What waits for a player who is gone makes room.
  world.loseConnection(ann!.participant);
  for (const other of others) spawn(other, 'object:engine.lamp', 1);
  world.join(ann!.participant);
  expect(ann!.status()).toMatchObject({ spawned: 0 });
  expect(spawn(bob!, 'object:engine.lamp', 1).message).toBe(
    'You have 1 lamp, and all 16 in the world are in use; undo or clean up first',
  );
  for (const { participant } of guests) world.leave(participant);
  expect(spawn(me, 'object:engine.lamp', 9).message).toMatch(
    /^You have 16 lamps, all that the world can hold;/,
  );
});

test('players read the names of players, and of nobody else', async () => {
  const { world, me } = await createSandbox();
  const guest = world.join({ name: 'Guest' });
  const { sandbox } = (world.mode as GameMode).game;
  const npc = sandbox.create('npc:civilian', new V(0, 0, -8), { participant: me.participant }) as Character;
  const labelOf = (body: Character | undefined) => body && world.mode?.tag?.(body, me.participant);
  expect([guest.character, npc].map(labelOf)).toEqual(['Guest', undefined]);
});

test('players who have died read what their friends write', async () => {
  const { world, me } = await createSandbox();
  const guest = world.join({ name: 'Guest' });
  const read: string[] = [];
  world.events.on('chat', ({ participant, message }) => participant === guest && read.push(message.text));
  guest.character?.die();
  const channel = communicationFor(world).settings.textDefault;
  chatForWorld(world).sendFromParticipant(me.participant, { channel, text: 'What happened?' });
  expect(read).toContain('What happened?');
});

test('radios reach everyone who has one', async () => {
  const { world, me } = await createSandbox();
  const mode = world.mode as GameMode;
  const [guest, other] = ['Guest', 'Other'].map((name) => world.join({ name }));
  for (const { character } of [me.participant, guest!]) {
    mode.game.equipment.give(character!, 'radio');
    mode.game.equipment.select(character!, 'radio');
  }
  guest!.character!.pos.x += 500;
  const policy = voicePolicyOf(mode);
  const isHeard = (by?: Participant) => Boolean(policy?.route(me.participant.character, by?.character, true));
  expect([guest, other].map(isHeard)).toEqual([true, false]);
});

test('a player starts beside the others, looking at them, and away from enemies', async () => {
  const { game, world, me } = await createSandbox();
  me.standAt(30, -20);
  const guest = intentPlayer(game, world.join({ name: 'Guest' }));
  const toMe = me.body().pos.clone().sub(guest.body().pos);
  expect(toMe.length()).toBeLessThan(12);
  expect(guest.body().lookDir(new V()).dot(toMe.normalize())).toBeGreaterThan(0.9);

  world.leave(guest.participant);
  const die = () => {
    me.body().damage(1000);
    me.wait(2);
    world.corpses.continue(me.participant, world.corpses.deathState(me.participant)?.id ?? '');
    me.wait(2);
    return me.body().pos.clone();
  };
  const usual = die();
  const { sandbox } = (world.mode as GameMode).game;
  sandbox.create('npc:rifleman', usual, {
    participant: me.participant,
    faction: 'hostile',
    options: { ai: false },
  });
  expect(die().distanceTo(usual)).toBeGreaterThan(50);
});

test('nobody starts walled in by what a friend beside them has built', async () => {
  const { world, me } = await createSandbox();
  const { objects } = world;
  const wall = world.objectDefinitions.get('fixtures.wall');
  const build = (x: number, z: number, yaw = 0) =>
    objects.create(wall, { position: [x, 1.4, z], rotation: [0, yaw, 0] });
  for (let x = -9; x <= 9; x += 3) for (const z of [-3, -6]) build(x, z);
  for (const x of [-10.5, 10.5]) build(x, -4.5, Math.PI / 2);
  me.standAt(0, 0);
  for (let n = 0; n < 30; n++) {
    const guest = world.join({ name: 'Guest' });
    const { x, z } = guest.character!.pos;
    expect(Math.abs(x) < 10.5 && z < -3 && z > -6).toBe(false);
    world.leave(guest);
  }
});

test('the first click of every player in town places something', async () => {
  const game = await createTestWorld({ map: 'city', mode: 'sandbox' });
  const { world, step } = game;
  for (const participant of [world.viewer, world.join(), world.join()]) {
    const player = intentPlayer(game, participant);
    step(0.5);
    player.click();
    expect(player.status()).toMatchObject({ spawned: 1, message: undefined });
  }
});

test('the host refuses malformed commands, and they change nothing', async () => {
  const { me } = await createSandbox();
  const before = me.status();
  const refused: [string, ...unknown[]][] = [
    ['free.select', 'prop:piano', { faction: 'hostile' }],
    ['free.select', 'constructor', {}],
    ['free.select', 'prop:cone', { faction: 'north' }],
    ['free.select', 'prop:cone', { owner: 2 }],
    ['free.select', 'prop:cone'],
    ['free.construct', 'explode', {}],
    ['free.construct', 'rope', { length: Number.NaN }],
    ['free.construct', 'hinge', { axis: '__proto__' }],
    ['free.construct', 'wire', { input: 'activate' }],
    ['free.mode', 'terrain'],
    ['free.place', [0, 0, 0]],
    ['free.undo', 2],
    ['free.cleanup', 2],
  ];
  for (const command of refused) expect(() => me.command(...command), command.join()).toThrow();
  expect(me.status()).toEqual(before);
});

test('a player respawns with the tool gun in its last mode, and a leaving player takes their things along', async () => {
  const { game, world, me } = await createSandbox();
  const guest = intentPlayer(game, world.join({ name: 'Guest' }));
  guest.standAt(10, 0);
  guest.clickAt([10, 0, -4]);
  guest.choose('grab');
  guest.clickAt([10, 0.45, -4]);
  expect(guest.status().held).toBeDefined();
  world.leave(guest.participant);
  expect(me.survey().props).toEqual([]);

  me.choose('weld');
  me.body().damage(1000);
  me.wait(2);
  world.corpses.continue(me.participant, world.corpses.deathState(me.participant)?.id ?? '');
  me.wait(2);
  expect(me.body()).toMatchObject({ alive: true, creatorMode: 'manipulate', item: { id: 'creatorTool' } });
});

test('a player gets a new tool gun once the one that they dropped has disappeared', async () => {
  const { world, me } = await createSandbox();
  const { inv } = me.body();
  const { tool } = inv.weapons;
  inv.remove(tool!);
  me.body().dropItems([tool!]);
  me.wait(119);
  expect([inv.has('creatorTool'), world.pickups.list.length]).toEqual([false, 1]);
  me.wait(2);
  expect([inv.weapons.tool?.id, world.pickups.list.length]).toEqual(['creatorTool', 0]);
});

test('a new tool gun waits for room in the bag, and for a mode that withdrew its tools', async () => {
  const source = `
    import FreeMode from '../sandbox/sandbox.js';
    export default class extends FreeMode {
      creatorAllows() {
        return !this.isFight;
      }
    }`;
  const { world, me } = await createSandbox({ mode: 'fight', files: modePackage('fight', source) });
  const { inv } = me.body();
  const mode = world.mode as unknown as { isFight: boolean };
  inv.remove(inv.weapons.tool!);
  mode.isFight = true;
  me.wait(121);
  const hadWhile = [inv.has('creatorTool')];
  while (inv.canAdd('creatorTool')) inv.addNew('healTool');
  mode.isFight = false;
  me.wait(0.1);
  hadWhile.push(inv.has('creatorTool'));
  inv.remove(inv.weapons.tool!);
  me.wait(0.1);
  expect([...hadWhile, inv.weapons.tool?.id]).toEqual([false, false, 'creatorTool']);
});

test('what a player has built stays theirs while their connection is lost, and can still be undone', async () => {
  const { game, world, me } = await createSandbox();
  const news: string[] = [];
  world.events.on('chat', ({ participant, message }) => participant.local && news.push(message.text));
  me.standAt(6, -4);
  const before = me.survey();
  const { participant, ...guest } = intentPlayer(game, world.join({ name: 'Guest' }));
  guest.standAt(0, 0);
  await wireLamp(guest);
  await buildCart(guest);
  guest.select('npc:vendor');
  guest.clickAt([-8, 0, -8]);
  guest.choose('grab');
  const [pallet] = guest.survey().props;
  guest.clickAt(pallet!);
  expect(guest.status().held).toBeDefined();
  guest.choose('weld');
  guest.clickAt(pallet!);
  expect(guest.status().construction.first).toBeDefined();
  const built = me.survey();

  world.loseConnection(participant);
  me.wait(1);
  expect(me.survey().counts).toMatchObject({
    joints: built.counts.joints,
    links: built.counts.links,
    characters: built.counts.characters - 1,
  });
  me.choose('freeze');
  expect(me.clickAt(me.survey().props[0]!)).toBe('You can only build with your own spawned objects');

  world.join(participant);
  guest.standAt(0, 0);
  expect(guest.status()).toMatchObject({
    spawned: 8,
    construction: { joints: { count: 4 }, first: undefined },
  });
  guest.command('free.undo');
  expect(guest.status()).toMatchObject({ spawned: 7, message: 'Undone' });
  guest.choose('freeze');
  expect(guest.clickAt(me.survey().props[0]!)).toMatch(/frozen in place$/);
  expect(news).toEqual(['Guest joined']);
  world.loseConnection(participant);
  world.leave(participant);
  me.wait(0.1);
  expect(me.survey()).toEqual(before);
});

test('a mode that extends Free Mode can await players who have built nothing', async () => {
  const source = `
    import FreeMode from '../sandbox/sandbox.js';
    export default class extends FreeMode {
      onConnectionLost(participant) {
        super.onConnectionLost(participant);
        return true;
      }
    }`;
  const { world, step } = await createTestWorld({ mode: 'await', files: modePackage('await', source) });
  const guest = world.join({ name: 'Guest' });
  world.loseConnection(guest);
  step();
  world.join(guest);
  step();
  expect(guest.alive).toBe(true);
});
