import type { HudWidget } from '#content/definitions/ui/hudDocument.ts';
import type { BlockDefinition } from '../language/blockDefinition.ts';
import { compileHud, HUD_BLOCK_KINDS, hudElementSettings, titleCase } from '../language/hudLayout.ts';
import type { HudMode } from '../language/services.ts';
import { type BlockArg, body, dropdown, optionalSlot, slot, text } from '../language/slots.ts';
import { type BlockTable, shapes } from './shapes.ts';

const [v2, v6] = [shapes('HUD', 2), shapes('HUD', 6)];
const ELEMENT = 'HudElement';
const ITEMS = body('ITEMS', ELEMENT);
const HUD = slot('HUD', 'Hud');
const FOR = dropdown('FOR', [
  ['Everyone', 'all'],
  ['Event player', 'player'],
]);
const MODE = dropdown('MODE', [
  ['Overlay', 'overlay'],
  ['Cursor screen', 'cursor'],
]);
const AUDIENCE = slot('AUDIENCE', ['Player', 'Character', 'Player group', 'Group']);
const NAME = slot('NAME', 'Text');

/** Each kind's own slots, by label. */
const ELEMENT_SLOTS: Readonly<Record<HudWidget, Readonly<Record<string, BlockArg>>>> = {
  panel: { Elements: ITEMS },
  text: { Text: optionalSlot('VALUE', 'Value') },
  image: {},
  bar: { Value: optionalSlot('VALUE', 'Number'), Maximum: optionalSlot('MAX', 'Number') },
  button: { Label: optionalSlot('VALUE', 'Value') },
  list: {
    Items: slot('LIST', 'List'),
    'Row text': { ...optionalSlot('ROW', 'Value'), provides: ['listItem'] },
  },
};

function element(kind: HudWidget): BlockDefinition {
  const slots = {
    ...ELEMENT_SLOTS[kind],
    Visible: optionalSlot('VISIBLE', 'Boolean'),
    'Color value': optionalSlot('INK', 'Text'),
  };
  return {
    ...(kind === 'list' ? v6 : v2).form(titleCase(kind), Object.values(slots)),
    previousStatement: ELEMENT,
    nextStatement: ELEMENT,
    settings: hudElementSettings(kind),
    socketMessage: Object.keys(slots)
      .map((label, index) => `${label} %${index + 1}`)
      .join(' '),
    ...(kind === 'button' && { declaration: { reference: 'zb_hud_button_ref' } }),
  };
}

export const HUD_BLOCKS: BlockTable = {
  zb_create_hud: {
    ...v2.form('Create HUD %1', [text('NAME', 'New HUD')]),
    message1: '%1',
    args1: [ITEMS],
    layout: true,
    declaration: { reference: 'zb_hud_ref' },
    provides: ['viewer'],
    root: (node, { huds }) => huds.push(compileHud(node)),
  },
  ...Object.fromEntries(Array.from(HUD_BLOCK_KINDS, ([type, kind]) => [type, element(kind)])),
  zb_hud_ref: v2.reference('HUD', 'Hud'),
  zb_hud_button_ref: v2.reference('HUD button', 'HudButton'),
  zb_hud_viewer: v2.value(
    'HUD viewer',
    [],
    'Character',
    ({ rt, context }) => rt.characterOf(context.viewer),
    {
      needs: 'viewer',
      needsMessage: 'HUD viewer belongs in a HUD element binding.',
    },
  ),
  zb_hud_viewing_player: v2.member(
    'HUD viewing player',
    'Player',
    'viewer',
    'viewer',
    'HUD viewing player belongs in a HUD element binding.',
  ),
  zb_show_hud: v2.action('Show HUD %1 for %2 as %3', [HUD, FOR, MODE], (io) =>
    io.rt.setHud(io.get('HUD'), io.fields.MODE as HudMode, io.fields.FOR, io.context),
  ),
  zb_hide_hud: v2.action('Hide HUD %1 for %2', [HUD, FOR], (io) =>
    io.rt.setHud(io.get('HUD'), 'hidden', io.fields.FOR, io.context),
  ),
  zb_hud_pressed: v2.hat(
    'On HUD button %1 pressed',
    [slot('BUTTON', 'HudButton')],
    'hudButton',
    ['character', 'player'],
    (io) => io.get('BUTTON') === io.context.button,
  ),
};

export const PRESENTATION_BLOCKS: BlockTable = {
  zb_visible_value: v6.value(
    'Show value %1 only to %2',
    [slot('VALUE', 'Value'), AUDIENCE],
    'Value',
    (io) => (io.rt.canView(io.get('AUDIENCE'), io.context.viewer) ? io.get('VALUE') : undefined),
    { needs: 'viewer', needsMessage: 'Show value only to belongs inside a HUD element binding.' },
  ),
  zb_show_hud_to: v6.action('Show HUD %1 for %2 as %3', [HUD, AUDIENCE, MODE], (io) =>
    io.rt.setHudAudience(io.get('HUD'), io.fields.MODE as HudMode, io.get('AUDIENCE')),
  ),
  zb_hide_hud_from: v6.action('Hide HUD %1 from %2', [HUD, AUDIENCE], (io) =>
    io.rt.setHudAudience(io.get('HUD'), 'hidden', io.get('AUDIENCE')),
  ),
  zb_announce: v6.action('Announce %1 to %2', [slot('MESSAGE', 'Text'), AUDIENCE], (io) =>
    io.rt.presentation.announce(io.get('MESSAGE'), io.get('AUDIENCE')),
  ),
  zb_pick_one: v6.action(
    'Show choice menu %2 titled %1 with %3 for %4',
    [slot('TITLE', 'Text'), NAME, slot('CHOICES', 'List'), AUDIENCE],
    (io) => io.rt.presentation.choose(io.get('TITLE'), io.get('NAME'), io.get('CHOICES'), io.get('AUDIENCE')),
  ),
  zb_choice_made: v6.hat(
    'When a choice is made for %1',
    [NAME],
    'choice',
    ['player', 'character', 'choice'],
    (io) => io.get('NAME') === io.context.name,
  ),
  zb_choice_value: v6.member('Chosen value', 'Value', 'choice', 'choice'),
};
