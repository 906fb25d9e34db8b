import { BlockRegistry } from '../language/blockRegistry.ts';
import { ACTION_BLOCKS } from './actions.ts';
import { EVENT_BLOCKS } from './events.ts';
import { FLOW_BLOCKS } from './flow.ts';
import { GROUP_BLOCKS } from './groups.ts';
import { HUD_BLOCKS, PRESENTATION_BLOCKS } from './hud.ts';
import { LIST_BLOCKS } from './lists.ts';
import { PLACE_BLOCKS } from './places.ts';
import { SETTING_BLOCKS } from './settings.ts';
import { SUBJECT_BLOCKS } from './subjects.ts';
import { TEAM_BLOCKS } from './teams.ts';
import { TIMER_BLOCKS } from './timers.ts';
import { VALUE_BLOCKS } from './values.ts';
import { VARIABLE_BLOCKS } from './variables.ts';

const CATEGORIES = {
  Events: '#94621b',
  Groups: '#386476',
  Teams: '#2864a1',
  Variables: '#a04524',
  Values: '#6545a5',
  Control: '#146f62',
  Lists: '#775298',
  Timers: '#786024',
  Subjects: '#42616f',
  Places: '#446e51',
  Characters: '#5f586d',
  Objects: '#825349',
  Settings: '#74634c',
  HUD: '#286e7f',
};

/** Within a category, the palette keeps this order. */
const TABLES = [
  EVENT_BLOCKS,
  SUBJECT_BLOCKS,
  TEAM_BLOCKS,
  GROUP_BLOCKS,
  VARIABLE_BLOCKS,
  VALUE_BLOCKS,
  FLOW_BLOCKS,
  LIST_BLOCKS,
  TIMER_BLOCKS,
  PLACE_BLOCKS,
  ACTION_BLOCKS,
  HUD_BLOCKS,
  PRESENTATION_BLOCKS,
  SETTING_BLOCKS,
];

function engineRegistry(): BlockRegistry {
  const registry = new BlockRegistry();
  for (const [name, color] of Object.entries(CATEGORIES)) registry.defineCategory(name, color);
  for (const [type, definition] of TABLES.flatMap((table) => Object.entries(table)))
    registry.define(type, definition);
  return registry;
}

/** The engine's blocks, and those that packages add. Definitions hold no state, so every world shares it. */
export const LOGIC = engineRegistry();
