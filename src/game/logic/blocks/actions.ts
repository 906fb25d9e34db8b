import type { BlockIo } from '../language/blockDefinition.ts';
import type { EquipmentMethod, SpawnKind } from '../language/services.ts';
import { idSlot, optionalSlot, slot } from '../language/slots.ts';
import { boolean, LogicList, numeric } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const { value, action, hat } = shapes('Characters', 5);
const objects = shapes('Objects', 5);
const CHARACTER = slot('CHARACTER', 'Character');
const POSITION = slot('POSITION', 'Position');
const AMOUNT = slot('AMOUNT', 'Number');
const ITEM = idSlot('ITEM', 'items');

const spawn = (kind: SpawnKind, name: string) => (io: BlockIo) =>
  io.setLocal('spawned', io.rt.actions.spawn(kind, io.get(name), io.get('POSITION')));
const equipment = (method: EquipmentMethod, id: string) => (io: BlockIo) =>
  io.rt.actions.equipment(method, io.get('CHARACTER'), io.get(id));
const amount = (io: BlockIo): number => numeric(io.get('AMOUNT'));

export const ACTION_BLOCKS: BlockTable = {
  zb_spawn_character: action(
    'Spawn character named %1 at %2',
    [slot('NAME', 'Text'), POSITION],
    spawn('character', 'NAME'),
  ),
  zb_respawn_player: action(
    'Respawn %1 at %2',
    [slot('PLAYER', 'Player'), optionalSlot('POSITION', 'Position')],
    (io) => io.rt.actions.respawn(io.get('PLAYER'), io.get('POSITION'), io.context.item !== undefined),
  ),
  zb_kill_character: action('Kill %1', [CHARACTER], (io) => io.rt.actions.setHealth(io.get('CHARACTER'), 0)),
  zb_damage_character: action(
    'Damage %1 by %2 from %3',
    [CHARACTER, AMOUNT, optionalSlot('ATTACKER', 'Character')],
    (io) => io.rt.actions.damage(io.get('CHARACTER'), amount(io), io.get('ATTACKER')),
  ),
  zb_heal_character: action('Heal %1 by %2', [CHARACTER, AMOUNT], (io) =>
    io.rt.actions.heal(io.get('CHARACTER'), amount(io)),
  ),
  zb_set_health: action('Set health of %1 to %2', [CHARACTER, AMOUNT], (io) =>
    io.rt.actions.setHealth(io.get('CHARACTER'), Math.max(0, amount(io))),
  ),
  zb_teleport_character: action('Teleport %1 to %2', [CHARACTER, POSITION], (io) =>
    io.rt.actions.teleport(io.get('CHARACTER'), io.get('POSITION')),
  ),
  zb_protect_character: action(
    'Set damage protection for %1 to %2',
    [CHARACTER, slot('PROTECTED', 'Boolean')],
    (io) => io.rt.actions.protect(io.get('CHARACTER'), boolean(io.get('PROTECTED'))),
  ),
  zb_give_item: action('Give item %1 to %2', [ITEM, CHARACTER], equipment('give', 'ITEM')),
  zb_take_item: action('Take item %1 from %2', [ITEM, CHARACTER], equipment('take', 'ITEM')),
  zb_equip_loadout: action(
    'Equip %1 with loadout %2',
    [CHARACTER, idSlot('LOADOUT', 'roles')],
    equipment('role', 'LOADOUT'),
  ),
  zb_spawn_object: objects.action(
    'Spawn object %1 at %2',
    [idSlot('ID', 'objects'), POSITION],
    spawn('object', 'ID'),
  ),
  zb_spawn_vehicle: objects.action(
    'Spawn vehicle %1 at %2',
    [idSlot('ID', 'vehicles'), POSITION],
    spawn('vehicle', 'ID'),
  ),
  zb_death_continued: hat('When a player continues after dying', [], 'deathContinued', [
    'player',
    'character',
  ]),
  zb_spawned_entity: objects.value('Last thing spawned in this stack', [], 'Value', (io) =>
    io.local('spawned'),
  ),
  zb_remove_entity: objects.action('Remove %1', [slot('ENTITY', ['Character', 'World object'])], (io) =>
    io.rt.actions.remove(io.get('ENTITY'), io.context.item !== undefined),
  ),
  zb_interacted_object: objects.member(
    'Object used',
    'World object',
    'object',
    'object',
    'Object used belongs under an interaction event.',
  ),
  zb_all_characters: value(
    'All living characters',
    [],
    'List',
    ({ rt }) => new LogicList(rt.actions.characters()),
  ),
};
