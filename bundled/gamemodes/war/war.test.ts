import { beforeEach, expect, it } from 'vitest';
import { setInstalledAddons } from '#content/packages/installedAddons.ts';
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import { createOnMap } from '#game/createWorld.ts';
import { endScreenFor } from '#game/modes/endScreenFor.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import { equipRole } from '#game/roles/kit.ts';
import { voicePolicyOf } from '#game/services/interface/voice.ts';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import { communicationFor } from '#game/world/chat/communicationFor.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import { armorStatus } from '#simulation/inventory/protection.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import npc from '../../packages/npc/index.js';
import War from './war.js';

const homes = { north: new V(0, 0, -40), south: new V(0, 0, 40) };
const well = new V(0, 0, 0);

let world: World;
let problems: string[];
beforeEach(async () => {
  const map = kitMap(() => {}, { size: 60, spawnPoints: [well, homes.north, homes.south] });
  map.layout.blocks = Object.entries(homes).map(([name, { x, z }]) => ({ name, cx: x, cz: z }));
  map.anchors = new Map(Object.entries(homes).map(([name, home]) => [name, [home]]));
  const base = (id: string) => ({ id, label: id.toUpperCase(), color: 0x336699, districts: [id] });
  const objectives = [{ id: 'well', label: 'Well', pos: { x: 0, z: 0 } }];
  addPlaces(map, { ...map.def, bases: [base('north'), base('south')], objectives });
  problems = [];
  MODES.war = War;
  setInstalledAddons([npc] as never[]);
  world = await createOnMap(map, { guard: new Guard((problem) => problems.push(problem)) });
  world.dedicated = true;
  world.state = 'play';
  return () => {
    world.dispose();
    expect(problems).toEqual([]);
  };
});

const begin = (settings: Record<string, number> = {}) =>
  world.reset({ mode: 'war', settings: { soldiers: 0, civilians: 0, ...settings } });
const pass = (seconds: number) => {
  for (let step = 0; step < seconds * 20; step++) world.simulate(0.05);
};
const goToWell = ({ character }: Participant, x = 0) => character?.placeOnGround(new V(x, 0, 0));
const places = () => world.status(undefined).places as { owner?: string; progress: number }[];
const points = () => (world.status(undefined).sides as { points: number }[]).map((side) => side.points);

const continueDeath = (participant: Participant) =>
  world.corpses.continue(participant, world.corpses.inspect(participant)!.id);

it('runs on a map whose bases and objectives are hardly named', () => {
  const bases = [{ districts: ['north'] }, { id: 'reds', label: undefined, districts: ['south'] }];
  const objectives = [-4, 4].map((x) => ({ pos: { x, z: 0 } }));
  addPlaces(world.map, { ...world.map.def, bases, objectives });
  begin();
  expect(world.status(undefined)).toMatchObject({
    sides: [{ id: 'side-1', label: 'Side 1' }, { label: 'reds' }],
    places: [
      { id: 'A', label: 'Place A' },
      { id: 'B', label: 'Place B' },
    ],
  });
});

it('equips the chosen class', () => {
  begin();
  const join = (soldier: string) => world.join({ name: soldier, prefs: { side: 'south', soldier } });
  const people = [join('medic'), join('constructor')] as const;
  const [medic, other] = people.map(({ character }) => character);
  expect([medic?.role, other?.role]).toEqual(['medic', 'rifleman']);
  expect(medic?.inv.has('smg')).toBe(true);
  expect(medic?.pos.distanceTo(homes.south)).toBeLessThan(12);
  // Besides the loaded one. A tank takes seven.
  expect(join('engineer').character?.inv.count('rocket')).toBe(7);
  pass(2);
  world.commandFrom(people[0], 'war.soldier', ['gunner']);
  expect(() => world.commandFrom(people[0], 'war.soldier', ['constructor'])).toThrow('Bad argument');
  expect(medic?.alive).toBe(true);
  medic?.die();
  pass(9);
  expect(people[0].alive).toBe(false);
  continueDeath(people[0]);
  pass(4.1);
  expect(people[0].character?.role).toBe('gunner');
});

it('lets friends fight on the same side, until it has three players more than the other', () => {
  begin();
  const join = (side?: string) => world.join({ name: 'Friend', prefs: { side } });
  const teams = () => world.participants.map(({ team }) => team);
  const [ann, ben] = [join(), join('south')];
  for (const side of ['south', 'south', 'south', 'south']) join(side);
  expect(teams()).toEqual(['north', 'south', 'south', 'south', 'south', 'north']);
  expect(world.status(world.participants.at(-1))).toMatchObject({ refusedBy: 'south' });

  pass(31);
  world.commandFrom(ben, 'war.side', ['north']);
  expect([ben.team, world.status(ben).nextSide]).toEqual(['south', 'north']);
  world.leave(ann);
  // Everybody keeps their side, and new players go where there are fewer.
  join();
  begin();
  expect(teams()).toEqual(['north', 'south', 'south', 'south', 'south', 'north']);
  for (const player of world.participants.slice(1, 5)) world.leave(player);
  begin();
  expect(teams()).toEqual(['north', 'north']);
  // Four of one side may come first, although the other has only two fewer.
  for (const side of ['north', 'south', 'north']) join(side);
  world.leave(world.participants[3]!);
  for (let count = 0; count < 2; count++) join();
  const before = teams();
  begin();
  expect(teams()).toEqual(before);
  for (const player of world.participants) expect(world.status(player).refusedBy).toBeUndefined();
  // Whoever found a side full counts for the other.
  for (const player of world.participants.slice()) world.leave(player);
  for (let count = 0; count < 7; count++) join('north');
  const crowd = teams();
  expect(crowd.filter((team) => team === 'south')).toHaveLength(2);
  begin();
  expect(teams()).toEqual(crowd);
});

it('lets more friends fight on one side where NPC soldiers fill up the other', () => {
  begin({ soldiers: 4 });
  const friends = Array.from({ length: 8 }, () => world.join({ name: 'Friend', prefs: { side: 'south' } }));
  expect(friends.map(({ team }) => team)).toEqual([...Array(7).fill('south'), 'north']);
});

it('applies choices that arrive right after joining to the first life', () => {
  begin();
  const ann = world.join({ name: 'Ann' });
  world.commandFrom(ann, 'war.side', ['south']);
  world.commandFrom(ann, 'war.soldier', ['medic']);
  pass(0.1);
  expect([ann.team, ann.character?.role, world.characters.length]).toEqual(['south', 'medic', 1]);
});

it('lets players change sides at once, and back, soon after they start, if they are unhurt and on foot', () => {
  begin();
  const join = (side: string) => world.join({ name: 'Friend', prefs: { side } });
  const [ann, ben, cy, dee] = [join('north'), join('south'), join('south'), join('south')] as const;
  world.addVehicle('tank', 'south', 0, well).enter(cy.character!);
  pass(15);
  dee.character?.damage(10);
  const choose = (participant: Participant, side: string) => {
    world.commandFrom(participant, 'war.side', [side]);
    pass(0.1);
    return participant.team;
  };
  expect([choose(cy, 'north'), choose(dee, 'north')]).toEqual(['south', 'south']);
  expect([choose(cy, 'south'), choose(dee, 'south')]).toEqual(['south', 'south']);
  expect([choose(ben, 'north'), world.status(ben).canSwitch]).toEqual(['north', true]);
  expect(ben.character?.pos.distanceTo(homes.north)).toBeLessThan(12);
  expect(world.characters).toHaveLength(4);
  // By now, the south has three players more than the north without him.
  world.leave(ann);
  join('south');
  expect(world.status(ben).fullSide).toBeUndefined();
  expect([choose(ben, 'south'), choose(ben, 'north')]).toEqual(['south', 'north']);
  // Changing sides doesn't prolong the time.
  pass(15);
  expect([choose(ben, 'south'), world.status(ben).nextSide]).toEqual(['north', 'south']);
});

it('lets the soldiers of each side talk to each other by radio, and to nobody else', () => {
  begin();
  const soldiers = Object.keys(War.roles).slice(0, 5);
  const [speaker, ...others] = soldiers.flatMap((soldier) =>
    ['north', 'south'].map((side) => world.join({ name: side, prefs: { side, soldier } })),
  );
  (world.mode as GameMode).game.equipment.select(speaker!.character!, 'radio');
  const policy = voicePolicyOf(world.mode as GameMode);
  const listeners = others.filter(({ character }) => policy?.route(speaker!.character, character, true));
  expect(listeners.map(({ team, character }) => [team, character?.role])).toEqual(
    soldiers.slice(1).map((soldier) => ['north', soldier]),
  );
});

it('gives the local player the side and the class chosen in the menu', () => {
  world.reset({ mode: 'war', playerPreferences: { side: 'south', soldier: 'medic' } });
  const { team, character } = world.join({ local: true });
  expect([team, character?.role]).toEqual(['south', 'medic']);
});

it('leaves players their body when they change class', () => {
  begin();
  const { character } = world.join();
  Object.assign(character!, { variation: 3 });
  const bodies = Object.keys(War.roles).map((soldier) => {
    equipRole(character!, soldier);
    return character?.modelId;
  });
  expect(new Set(bodies).size).toBe(1);
});

it('says where the gun under a helicopter does not turn', () => {
  begin();
  const ann = world.join({ name: 'Ann' });
  const character = ann.character!;
  const heli = world.addVehicle('heli', character.team, 0, well);
  heli.enter(character, heli.seats[1]);
  const guns = [1.5, 2.5].map((aside) => {
    character.yaw = heli.heading + Math.PI + aside;
    return world.status(ann).guns;
  });
  expect(guns).toEqual([false, true].map((isBlocked) => [{ name: 'Chin gun', isBlocked }]));
});

it('lets an uncontested side capture a point, which must be neutralized first', () => {
  begin();
  const [ann, ben] = [world.join({ name: 'Ann' }), world.join({ name: 'Ben' })];
  goToWell(ann);
  pass(11);
  expect(places()[0]?.owner).toBeUndefined();
  pass(2);
  expect(places()[0]?.owner).toBe('north');
  expect(world.status(ann)).toMatchObject({ here: 'Well: held by NORTH', guide: undefined });
  expect(world.status(ben)).toMatchObject({ captured: [{ place: 'Well', side: 'north' }], guide: 'all' });
  goToWell(ben, 4);
  pass(20);
  expect(places()[0]).toMatchObject({ owner: 'north', progress: 1 });
  ann.character?.placeOnGround(homes.north);
  pass(13);
  expect(places()[0]?.owner).toBeUndefined();
  pass(12);
  expect(places()[0]?.owner).toBe('south');
});

it('picks various goals around a place without streets, since vehicles may not get to the place itself', () => {
  begin({ soldiers: 1 });
  pass(0.1);
  const [soldier] = world.characters;
  const goals = Array.from({ length: 20 }, () => soldier && world.mode?.pickGoal?.(soldier));
  const distances = goals.map((goal) => well.distanceTo(goal ?? well));
  expect(Math.max(...distances)).toBeGreaterThan(25);
  expect(Math.max(...distances)).toBeLessThan(50);
});

it('respawns the dead at their base, and scores the kill', () => {
  begin();
  const [ann, ben] = [world.join({ name: 'Ann' }), world.join({ name: 'Ben' })];
  const news: string[] = [];
  world.events.on('chat', ({ participant, message }) => participant === ben && news.push(message.text));
  ben.character?.damage(1000, undefined, ann.character);
  expect([ben.alive, ann.character?.points, points()]).toEqual([false, 1, [1, 0]]);
  expect(world.status(ben).scoreboard).toEqual({
    score: 'SOUTH 0 : 1 NORTH',
    players: [
      { id: ann.id, text: 'NORTH · 1 kill · 0 deaths · 0 captures' },
      { id: ben.id, text: 'SOUTH · 0 kills · 1 death · 0 captures' },
    ],
  });
  pass(2);
  continueDeath(ben);
  pass(5);
  expect([ben.alive, Math.round(Number(world.status(ben).respawnIn))]).toEqual([false, 1]);
  pass(2);
  expect(ben.character?.pos.distanceTo(homes.south)).toBeLessThan(12);
  ben.character?.die();
  ann.character?.die();
  pass(1);
  expect(news).toEqual(['Ann joined', 'Ben joined', 'Ann killed Ben', 'Ben died', 'Ann died']);
});

it('delivers what the dead write to the living', () => {
  begin();
  const [ann, ben] = [world.join({ name: 'Ann' }), world.join({ name: 'Ben' })];
  const read: string[] = [];
  world.events.on('chat', ({ participant, message }) => participant === ben && read.push(message.text));
  ann.character?.die();
  const channel = communicationFor(world).settings.textDefault;
  chatForWorld(world).sendFromParticipant(ann, { channel, text: 'Behind you!' });
  expect(read).toContain('Behind you!');
});

it('marks the players of a side in its name tags, and tells medics who is wounded', () => {
  begin();
  const join = (name: string, soldier: string, side = 'north') =>
    world.join({ name, prefs: { side, soldier } });
  const [medic, gunner, enemy] = [join('Ann', 'medic'), join('Ben', 'gunner'), join('Cy', 'medic', 'south')];
  const ada = world.addCharacter({ team: 'north', shirt: 0, name: 'Ada' });
  ada.health = 55;
  const tags = ({ character }: Participant) =>
    [medic, gunner, enemy].map((viewer) => (world.mode as War).tag(character!, viewer));
  expect(tags(gunner)).toEqual(['◆ Ben', '◆ Ben', null]);
  expect(tags({ character: ada } as Participant)).toEqual(['Ada ✚ 60%', 'Ada', null]);
  // Too far away for a tag.
  gunner.character?.placeOnGround(homes.south);
  const names = [medic, enemy].map((viewer) => world.status(viewer).farPlayers);
  expect(names).toEqual([[expect.objectContaining({ name: '◆ Ben' })], []]);
});

it('says who leaves, but not who comes back soon after losing the connection', () => {
  begin();
  const [ann, ben, cy] = [
    world.join({ name: 'Ann' }),
    world.join({ name: 'Ben' }),
    world.join({ name: 'Cy' }),
  ];
  pass(1);
  const news: string[] = [];
  world.events.on('chat', ({ participant, message }) => participant === ann && news.push(message.text));
  world.loseConnection(ben);
  world.loseConnection(cy);
  pass(10);
  // His connection breaks once more.
  world.loseConnection(world.join({ name: 'Ben' }));
  pass(11);
  expect(news).toEqual(['Cy left']);
  world.join({ name: 'Ben' });
  pass(10);
  // What is theirs is kept, too, but nobody waits.
  world.loseConnection(world.participants[1]!, true);
  pass(1);
  expect(news).toEqual(['Cy left', 'Ben left']);
});

it('lets a player who lost the connection fight on: same side, class and record', () => {
  begin();
  const [ann, ben] = [world.join({ name: 'Ann' }), world.join({ name: 'Ben' })];
  // Both on one side, so that it isn't the smaller one for who comes back.
  world.commandFrom(ann, 'war.side', ['south']);
  world.commandFrom(ann, 'war.soldier', ['medic']);
  world.addCharacter({ team: 'north', shirt: 0 }).damage(1000, undefined, ann.character);
  ann.character?.die();
  world.loseConnection(ann);
  pass(20);
  expect([ben.team, world.characters.filter(({ alive }) => alive)]).toEqual(['south', [ben.character]]);
  // By the server's address, without saved choices.
  world.join(Object.assign(ann, { prefs: {} }));
  const { players } = world.status(ben).scoreboard as { players: unknown[] };
  expect(players.at(-1)).toEqual({ id: ann.id, text: 'SOUTH · 1 kill · 1 death · 0 captures' });
  expect([ann.character?.team, ann.character?.role]).toEqual(['south', 'medic']);
  // Meanwhile, they may have chosen others in the menu.
  world.loseConnection(ann, true);
  world.join(Object.assign(ann, { prefs: { side: 'north', soldier: 'gunner' } }));
  expect([ann.character?.team, ann.character?.role]).toEqual(['north', 'gunner']);
});

it('leaves a player who chose no side with a friend, also when a round begins while they are away', () => {
  begin();
  const ann = world.join({ name: 'Ann' });
  const ben = world.join({ name: 'Ben', prefs: { side: ann.character?.team } });
  world.loseConnection(ann);
  begin();
  pass(1);
  world.join(Object.assign(ann, { prefs: {} }));
  expect(ann.character?.team).toBe(ben.character?.team);
});

it('leaves time to pick a class when the respawn timer ran out on the death screen', () => {
  begin();
  const ann = world.join({ name: 'Ann' });
  ann.character?.die();
  pass(12);
  continueDeath(ann);
  pass(3);
  expect([ann.alive, world.status(ann).choosing]).toEqual([false, true]);
  pass(1.5);
  expect(ann.alive).toBe(true);
});

it('leaves the night for the end of a round', () => {
  begin();
  const isNightAfter = (minutes: number): boolean => {
    world.daylight.start((world.mode as War).startHour);
    world.daylight.update(minutes * 60);
    return world.daylight.isNight;
  };
  expect([0, 4, 8, 11].map(isNightAfter)).toEqual([false, false, false, false]);
});

it('ends at the score or time limit, and restarts', () => {
  begin({ points: 10 });
  const [ann, ben] = [world.join({ name: 'Ann' }), world.join({ name: 'Ben' })];
  goToWell(ann);
  pass(12 + 10 * 5 + 4);
  const mode = world.mode as War;
  expect(world.state).toBe('over');
  expect([ann, ben].map((player) => mode.resultFor(player))).toEqual(['win', 'lose']);
  expect(endScreenFor(world, ann)).toMatchObject({
    title: 'Victory',
    text: 'NORTH 10 : 0 SOUTH\n0 kills · 0 deaths · 1 capture',
  });
  expect(endScreenFor(world, ben)).toMatchObject({
    title: 'Defeat',
    text: 'SOUTH 0 : 10 NORTH\n0 kills · 0 deaths · 0 captures',
  });

  world.state = 'play';
  begin({ minutes: 1 });
  expect([points(), ann.alive, ben.alive]).toEqual([[0, 0], true, true]);
  // Ann knows how to capture a place.
  expect([ann, ben].map((player) => world.status(player).guide)).toEqual(['side', 'all']);
  pass(63);
  expect([world.state, world.result]).toEqual(['over', 'draw']);
});

it('counts no kill and no respawn once the round is decided', () => {
  begin();
  const [ann, ben] = [world.join({ name: 'Ann' }), world.join({ name: 'Ben' })];
  world.endMatch('draw');
  ben.character?.damage(1000, undefined, ann.character);
  expect([ben.alive, points(), world.status(ben).respawnIn]).toEqual([false, [0, 0], undefined]);
});

it('keeps the class that someone chose on a server for the next round', () => {
  begin();
  const ann = world.join({ name: 'Ann', prefs: { soldier: 'gunner' } });
  world.commandFrom(ann, 'war.soldier', ['medic']);
  begin();
  expect(ann.character?.role).toBe('medic');
});

it('scores a kill for the side of an attacker that has left the round', () => {
  begin();
  const attacker = world.addCharacter({ team: 'north', shirt: 0 });
  const victim = world.addCharacter({ team: 'south', shirt: 0 });
  victim.damage(1, undefined, attacker);
  world.removeCharacter(attacker);
  pass(0.1);
  victim.damage(1000, undefined, attacker);
  expect(world.status(undefined).sides).toMatchObject([{ points: 1 }, { points: 0 }]);
});

it('credits nobody with the death of somebody who was hit earlier and then kills themself', () => {
  begin();
  const [ann, ben] = [world.join({ name: 'Ann' }), world.join({ name: 'Ben' })];
  const news: string[] = [];
  world.events.on('chat', ({ participant, message }) => participant === ann && news.push(message.text));
  ben.character?.damage(10, undefined, ann.character);
  ben.character?.damage(1000, undefined, ben.character);
  pass(1);
  expect([ben.alive, points(), news.at(-1)]).toEqual([false, [0, 0], 'Ben died']);
});

it('gives players armour that weakens every hit until it is used up', () => {
  begin();
  const { character } = world.join({ name: 'Ann' });
  if (!character) throw new Error('No character');
  const armor = () => armorStatus(character).value;
  expect(armor()).toBe(150);
  character.damage(90, character.eyeWorld(new V()), undefined, undefined, undefined, { kind: 'bullet' });
  expect([armor() < 150, character.alive]).toEqual([true, true]);
  character.damage(60, undefined, undefined, undefined, undefined, { kind: 'explosion' });
  expect([armor(), character.alive]).toEqual([0, false]);
});
