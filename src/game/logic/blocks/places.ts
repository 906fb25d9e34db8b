import type { BlockIo } from '../language/blockDefinition.ts';
import { slot } from '../language/slots.ts';
import { LogicList, numeric, Position, placeName, ZoneReference } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const { value, hat } = shapes('Places', 5);
const NAME = slot('NAME', 'Text');
const LOCATED = ['Position', 'Zone', 'Character', 'Player', 'World object'];

const nameOf = (io: BlockIo): string => placeName(io.get('NAME'));
const positionIn = (io: BlockIo, name: string): Position => io.rt.places.position(io.get(name));
const isNamedZone = (io: BlockIo): boolean =>
  io.context.zone instanceof ZoneReference && nameOf(io) === io.context.zone.name;

export const PLACE_BLOCKS: BlockTable = {
  zb_position: value(
    'Position X %1 Y %2 Z %3',
    ['X', 'Y', 'Z'].map((axis) => slot(axis, 'Number')),
    'Position',
    (io) => new Position({ x: numeric(io.get('X')), y: numeric(io.get('Y')), z: numeric(io.get('Z')) }),
  ),
  zb_point_named: value('Point named %1', [NAME], 'Position', (io) => io.rt.places.point(nameOf(io))),
  zb_zone_named: value('Zone named %1', [NAME], 'Zone', (io) => io.rt.places.zone(nameOf(io))),
  zb_position_of: value('Position of %1', [slot('TARGET', LOCATED)], 'Position', (io) =>
    positionIn(io, 'TARGET'),
  ),
  zb_distance: value(
    'Distance between %1 and %2',
    [slot('LEFT', LOCATED), slot('RIGHT', LOCATED)],
    'Number',
    (io) => {
      const [a, b] = [positionIn(io, 'LEFT'), positionIn(io, 'RIGHT')];
      return numeric(Math.hypot(a.x - b.x, a.y - b.y, a.z - b.z));
    },
  ),
  zb_zone_contents: value(
    'Characters inside %1',
    [slot('ZONE', 'Zone')],
    'List',
    (io) => new LogicList(io.rt.places.contents(io.get('ZONE'))),
  ),
  zb_zone_enter: hat(
    'When a character enters zone %1',
    [NAME],
    'zoneEnter',
    ['character', 'player'],
    isNamedZone,
  ),
  zb_zone_leave: hat(
    'When a character leaves zone %1',
    [NAME],
    'zoneLeave',
    ['character', 'player'],
    isNamedZone,
  ),
};
