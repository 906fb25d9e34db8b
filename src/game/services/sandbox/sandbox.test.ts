import { expect, onTestFinished, test } from 'vitest';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { NewSpawnEntry, SpawnEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { entrySpot } from '#game/sandbox/tools/placement.ts';
import { registerCoreCommands } from '#session/console/commands/coreCommands.ts';
import { consoleContext } from '#session/console/consoleContext.ts';
import { ConsoleRegistry } from '#session/console/consoleRegistry.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { captureAssembly } from '#simulation/objects/assemblies/captureAssembly.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { createSandbox } from '#testing/sandbox/intentPlayer.ts';
import { modePackage } from '#testing/testContent.ts';
import type { TestWorldOptions } from '#testing/testWorld.ts';
import type { CreateOptions } from './sandbox.ts';

const AT = new V(0, 0, -12);

async function setUp(options?: TestWorldOptions) {
  const { world, me } = await createSandbox(options);
  const { participant } = me;
  const { sandbox } = (world.mode as GameMode).game;
  const create = <Thing extends object>(id: string, more?: Partial<CreateOptions>) =>
    sandbox.create(id, AT, { participant, ...more }) as Thing;
  return { world, me, participant, sandbox, create };
}

function register(entry: Omit<NewSpawnEntry, 'label'>): void {
  onTestFinished(spawnRegistry.capture());
  spawnRegistry.register({ label: 'Test', ...entry });
}

test('every entry can be created, stepped and removed without a trace', async () => {
  const { world, me, sandbox, create } = await setUp();
  const lamp = world.objects.create(world.objectDefinitions.get('engine.lamp'));
  world.assemblyDefinitions.define('test', 'test.lamps', captureAssembly(world.objects, [lamp]));
  world.objects.remove(lamp);
  register({ id: 'assembly:test.lamps', kind: 'assembly', content: 'test.lamps' });
  const before = me.survey();
  const entries = sandbox
    .list()
    .filter(({ kind, content }) => kind !== 'item' || !world.itemDef(content)?.restricted);
  expect(new Set(entries.map(({ kind }) => kind))).toEqual(
    new Set(['prop', 'item', 'npc', 'vehicle', 'boat', 'object', 'assembly']),
  );
  for (const { id, kind } of entries) {
    const thing = create(id);
    me.wait(2 / 60);
    expect(me.survey(), id).not.toEqual(before);
    sandbox.remove(kind, thing);
    me.wait(1 / 60);
    expect(me.survey(), id).toEqual(before);
  }
});

test('an object whose rules remove it at once can be created', async () => {
  const { world, create } = await setUp();
  const rule = { id: 'go', event: 'object.created', conditions: [], actions: [{ type: 'remove' }] };
  const behavior = { version: 1, rules: [rule] };
  world.objectDefinitions.define('test', 'test.flash', {
    label: 'Flash',
    size: [1, 1, 1],
    color: 0,
    behavior,
  });
  register({ id: 'object:test.flash', kind: 'object', content: 'test.flash' });
  expect(world.objects.has(create('object:test.flash'))).toBe(false);
});

test('entries are copies without their factory, and a vehicle that the world lacks is left out', async () => {
  const { sandbox, create } = await setUp();
  const made = { disposed: false, dispose: () => Object.assign(made, { disposed: true }) };
  register({ id: 'vehicle:lost', kind: 'vehicle', content: 'lost' });
  register({ id: 'gadget', kind: 'gadget' as never, content: '', create: () => made });
  expect(sandbox.list({ query: 'test' })).toEqual([{ ...spawnRegistry.get('gadget'), create: undefined }]);
  expect(sandbox.entry('vehicle:lost')).toBeUndefined();
  expect(() => create('vehicle:lost')).toThrow('Unknown vehicle: lost');
  sandbox.remove('gadget', create('gadget'));
  expect(made.disposed).toBe(true);
});

test("NPCs get their faction, model and brain, also with another mode's role", async () => {
  const { world, sandbox, create } = await setUp();
  const statue = create<Character>('npc:civilian', {
    faction: 'hostile',
    options: { ai: false, modelId: 'suit' },
  });
  expect(statue).toMatchObject({ team: 'hostile', shirt: 0xa74b41, modelId: 'suit', brain: undefined });
  const { id = '', content = '' } = sandbox.list().find(({ modeRole }) => modeRole?.mode === 'war') ?? {};
  const soldier = create<Character>(id);
  expect([soldier.roleDef?.owner, soldier.item.def.kind, !!soldier.brain]).toEqual(['mode.war', 'gun', true]);
  expect(world.packages.roles.has(content)).toBe(false);
});

test('a follower follows its creator, also in the next life, unless they are enemies', async () => {
  const { world, me, participant, create } = await setUp();
  const [follower, enemy] = ['friendly', 'hostile'].map((faction) =>
    create<Character>('npc:follower', { faction }),
  );
  create('npc:soldier');
  const leaders = () => world.characters.flatMap(({ brain }) => (brain ? [brain.leader] : []));
  const first = me.body();
  expect(leaders()).toEqual([first, undefined, undefined]);
  world.removeCharacter(enemy as Character);
  me.standAt(0, 40);
  me.wait(15);
  expect(follower?.pos.distanceTo(first.pos)).toBeLessThan(6.5);

  first.damage(1000);
  me.wait(4);
  world.corpses.continue(participant, first.corpse?.id ?? '');
  me.wait(0.1);
  expect(me.body()).not.toBe(first);
  expect(leaders()).toEqual([me.body(), undefined]);
});

test('what somebody places from a turned boat faces the way they look', async () => {
  const { world, me, create } = await setUp();
  const boat = world.addBoat('rowboat', { wood: 0, trim: 0 }, 0, 0, 1);
  me.body().board(boat, new V(0, boat.type.deckY, 0));
  me.body().yaw = 0.5;
  const yaw = me.body().worldYaw();
  const entry = spawnRegistry.get('vehicle:tank') as SpawnEntry;
  expect(entrySpot(world, me.body(), entry).yaw).toBeCloseTo(yaw + Math.PI);
  expect(wrapAngle(create<Vehicle>('vehicle:tank').heading - yaw)).toBeCloseTo(Math.PI);
  expect(create<Character>('npc:civilian', { options: { ai: false } }).yaw).toBeCloseTo(yaw);
});

test('a mode may create more NPCs than Free Mode allows', async () => {
  const { sandbox, create } = await setUp();
  const count = sandbox.limits.npcs + 2;
  const npcs = Array.from({ length: count }, () =>
    create<Character>('npc:civilian', { options: { ai: false } }),
  );
  expect(new Set(npcs).size).toBe(count);
});

test.each([
  ['rifleman', 'mode.war'],
  // It has only a kit.
  ['scout', 'mode.raid'],
])('a hostile %s of another mode fights', async (role, owner) => {
  const mode = `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { static roles = { scout: { loadout: ['rifle'], class: {} } }; }`;
  const { world, me, create } = await setUp({ files: modePackage('raid', mode) });
  const shooters = new Set<Character>();
  world.events.on('shot', ({ character }) => shooters.add(character));
  const soldier = create<Character>(`npc:${role}`, { faction: 'hostile' });
  expect(soldier.roleDef).toMatchObject({ owner });
  me.wait(6);
  expect(shooters).toContain(soldier);
});

test.each(['medic', 'npcMedic'])("another mode's %s heals its friends", async (role) => {
  const { me, create } = await setUp();
  const patient = create<Character>('npc:civilian', { faction: 'friendly', options: { ai: false } });
  Object.assign(patient, { health: 20, sinceHurt: 99 });
  const medic = create<Character>(`npc:${role}`, { faction: 'friendly' });
  me.wait(6);
  expect(patient.healedBy).toBe(medic);
});

test("another mode's engineer fires rockets at a tank", async () => {
  const { world, me, sandbox, participant, create } = await setUp();
  const enemy = create<Character>('npc:soldier', { faction: 'hostile', options: { ai: false } });
  const tank = sandbox.create('vehicle:tank', new V(0, 0, -40), { participant }) as Vehicle;
  tank.team = 'hostile';
  tank.enter(enemy);
  const fired = new Set<string>();
  world.events.on('shot', ({ character }) => fired.add(character.item.id));
  create('npc:engineer', { faction: 'friendly' });
  me.wait(8);
  expect([...fired]).toContain('rpg');
});

test('soldiers who are placed in the city stay near their place, and civilians walk about it', async () => {
  const { world, me } = await createSandbox({ map: 'city' });
  const { sandbox } = (world.mode as GameMode).game;
  const { x, y, z } = world.openSpot(world.map.center.x, world.map.center.z);
  const place = new V(x, y, z);
  const people = ['soldier', 'protector', 'civilian'].map(
    (role) => sandbox.create(`npc:${role}`, place, { participant: me.participant }) as Character,
  );
  me.wait(60);
  expect(people.map(({ pos }) => pos.distanceTo(place) < 25)).toEqual([true, true, false]);
});

test('a refused spawn leaves nothing behind', async () => {
  const { world, me, sandbox, participant, create } = await setUp();
  register({ id: 'npc:ghost', kind: 'npc', content: 'ghost', modeRole: { mode: 'gone', role: 'ghost' } });
  const restricted = sandbox.list({ kind: 'item' }).find(({ content }) => world.itemDef(content)?.restricted);
  const before = me.survey();
  expect(() => create('npc:ghost')).toThrow('Mode gone has no role ghost');
  expect(() => create('npc:civilian', { npcRole: 'nobody' })).toThrow('No role "nobody"');
  expect(() => create('npc:civilian', { options: { modelId: '../x' } })).toThrow('Unknown character model');
  expect(() => create(restricted?.id ?? '')).toThrow("isn't available in this mode");
  expect(() => sandbox.create('prop:crate', new V(Number.NaN), { participant })).toThrow(
    'finite world position',
  );
  expect(me.survey()).toEqual(before);
});

test('only what was created here can be removed or remembered, once', async () => {
  const { world, sandbox, create, participant } = await setUp();
  const crate = create('prop:crate');
  const guest = world.join();
  const tools = sandbox.tools(guest);
  expect(() => tools.rememberSpawn(crate)).toThrow('Unknown or foreign sandbox spawn');
  expect(() => sandbox.remove('item', crate)).toThrow('Spawn does not belong');
  sandbox.remove('prop', crate);
  expect(() => sandbox.remove('prop', crate)).toThrow('Spawn does not belong');

  world.leave(guest);
  expect(() => tools.update()).toThrow('Sandbox tools are disposed or participant left');
  tools.dispose();
  const own = sandbox.tools(participant);
  world.reset({ mode: 'sandbox' });
  expect(() => own.selected).toThrow('Mode API belongs to an inactive round');
});

test('the crew of a removed vehicle is put down beside it', async () => {
  const { me, sandbox, create } = await setUp();
  const tank = create<Vehicle>('vehicle:tank');
  tank.enter(me.body());
  sandbox.remove('vehicle', tank);
  expect(me.body()).toMatchObject({ alive: true, inVehicle: false });
  expect(me.body().pos.distanceTo(tank.pos)).toBeCloseTo(3.6, 0);
});

test('those aboard a removed boat stand on the ground, and can walk on', async () => {
  const { me, sandbox, create } = await setUp();
  const boat = create<Boat>('boat:rowboat');
  me.body().board(boat, new V());
  sandbox.remove('boat', boat);
  expect(me.body()).toMatchObject({ alive: true, state: 'ground', boat: undefined });
  const before = me.body().pos.clone();
  me.walk(1);
  expect(me.body().pos.distanceTo(before)).toBeGreaterThan(1);
});

test('the console lists, spawns and cleans up through these services', async () => {
  const { world, me } = await setUp();
  const registry = new ConsoleRegistry();
  registerCoreCommands(registry);
  const run = (line: string) => registry.execute(line, consoleContext(world), { mode: world.mode }).lines;
  expect(run('list spawn pallet')).toEqual(['prop:pallet — pallet']);
  expect([...run('spawn prop pallet'), ...run('spawn item rifle')]).toEqual([
    'Spawned prop pallet',
    'Spawned item rifle',
  ]);
  expect([...run('cleanup'), me.survey().props]).toEqual(['Removed 2 console objects', []]);
});
