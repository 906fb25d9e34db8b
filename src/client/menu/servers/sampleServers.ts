/*
 * Supplies nine frozen demonstration rows, which the server browser appends to the scanned ones
 * when samples are switched on or a settled scan has found nothing. A small builder fills in the
 * fields that the rows share, so that each entry states just what sets it apart. The rows pass
 * through the same filters, groups and sorting as scanned ones, and their `sample` flag keeps them
 * from being joined.
 */
import type { ServerListing } from '#session/servers/serverList.ts';
import type { ServerRow } from './serverRows.ts';

/**
 * The keys are mode ids. A tile prefers the label of an installed mode with the same id to the one
 * given here.
 */
const MODES = { war: 'War', sandbox: 'Sandbox', roleplay: 'Roleplay', racing: 'Racing' };
const MAPS = { city: 'City', island: 'Island' };

/**
 * The result must match the gradient pattern of the detail panel, or no background is drawn:
 * letters, digits, #, commas, spaces and parentheses pass.
 */
const gradient = (from: string, to: string): string => `linear-gradient(135deg, ${from}, ${to})`;

/**
 * The order of the spread matters. Fields before `rest` are defaults that an entry may replace, as
 * `official` and `password` are; those after it always win. The address is made from the name, for
 * example `sample:Regatta`, and rows are keyed and selected by address, so two samples must not
 * share a name.
 */
const sample = (
  name: string,
  [mode, map]: readonly [keyof typeof MODES, keyof typeof MAPS],
  [players, maxPlayers, ping]: readonly [number, number, number],
  rest: Pick<ServerListing, 'owner' | 'motd' | 'description' | 'banner'> & Partial<ServerListing>,
): ServerRow =>
  Object.freeze({
    name,
    mode,
    modeLabel: MODES[mode],
    map,
    mapLabel: MAPS[map],
    players,
    maxPlayers,
    ping,
    password: false,
    official: false,
    version: 'sample',
    local: false,
    ...rest,
    address: `sample:${name}`,
    source: 'internet',
    sample: true,
  });

// biome-ignore format: one server to a paragraph.
export const SAMPLE_SERVERS: readonly ServerRow[] = Object.freeze([
  sample('Harbour Front 24/7', ['war', 'city'], [41, 48, 33], {
    owner: 'Zembrick', official: true, banner: gradient('#7a2e1d', '#e08a3c'),
    motd: 'Hold the bridges.', description: 'Two armies, every vehicle, no breaks between rounds.',
  }),
  sample('Infantry Only', ['war', 'city'], [18, 32, 74], {
    owner: 'Third Platoon', banner: gradient('#2f3d27', '#8a9a5b'),
    motd: 'Leave the tanks at home.', description: 'Street fighting on foot. Medics are always welcome.',
  }),
  sample('Tuesday Scrimmage', ['war', 'island'], [9, 16, 58], {
    owner: 'Grey Gulls', password: true, banner: gradient('#27313d', '#74879c'),
    motd: 'Members only tonight.', description: 'Practice matches for the club and its guests.',
  }),
  sample('Builders’ Yard', ['sandbox', 'island'], [14, 24, 46], {
    owner: 'Marta', banner: gradient('#155e63', '#6cc5a8'),
    motd: 'Ask before you weld.', description: 'A quiet place for cranes, bridges and other contraptions.',
  }),
  sample('Anything Goes', ['sandbox', 'city'], [1, 8, 142], {
    owner: 'Otto', banner: '',
    motd: '', description: 'No rules, and no promises that your tower will still stand.',
  }),
  sample('Downtown Stories', ['roleplay', 'city'], [27, 40, 67], {
    owner: 'Night Shift', banner: gradient('#2b2152', '#b5589c'),
    motd: 'The bakery is hiring.', description: 'Run a shop, drive a cab or keep the peace.',
  }),
  sample('Lighthouse Bay', ['roleplay', 'island'], [6, 20, 118], {
    owner: 'Keeper Ines', banner: gradient('#173f66', '#7db9de'),
    motd: 'The ferry leaves on the hour.', description: 'Slow village life by the sea.',
  }),
  sample('Ring Road Sprint', ['racing', 'city'], [11, 16, 39], {
    owner: 'Apex Club', banner: gradient('#661a24', '#e3574b'),
    motd: 'Three laps, no ramming.', description: 'Short races through closed streets.',
  }),
  sample('Regatta', ['racing', 'island'], [4, 12, 95], {
    owner: 'Old Salt', banner: gradient('#0f4c5c', '#e0c068'),
    motd: 'Mind the rocks.', description: 'Motorboats around the island, rowing boats for the brave.',
  }),
]);
