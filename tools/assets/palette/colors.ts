// The palette of all models. Each colour takes one column of the palette image, in this order; add new colours at the
// end of their group. Generators define no colours of their own.

/** Which of a model's materials a colour's faces use. */
export type Surface = 'matte' | 'window' | 'bulb' | 'lever';

const matte = {
  // Walls
  white: 0xf2ecdf,
  cream: 0xecdcbc,
  sand: 0xd9c196,
  straw: 0xdcb56c,
  ochre: 0xc88f45,
  clay: 0xcb8468,
  brick: 0xb8664f,
  brickDark: 0x98594a,
  rose: 0xdba28f,
  sage: 0xa7b494,
  mint: 0xb8d0c0,
  mist: 0xb3cad3,
  denim: 0x6c889d,
  slate: 0x62707a,
  slateDark: 0x434d55,
  stone: 0xb9b0a0,
  stoneDark: 0x8b8375,
  concrete: 0xaeaca5,
  concreteDark: 0x7f7f7b,
  plum: 0x7d5a68,
  // Roofs
  tile: 0xc26a4a,
  tileDark: 0x9b5a46,
  shingle: 0x5d6871,
  shingleBrown: 0x84685a,
  shingleGreen: 0x55715f,
  tar: 0x4f5052,
  gravel: 0x989388,
  thatch: 0xc2a365,
  // Trim, timber and metal
  trim: 0xfaf6ec,
  timber: 0xc09467,
  timberDark: 0x7d5c42,
  timberGrey: 0x9a9083,
  steel: 0xa3acb1,
  iron: 0x3d4247,
  copper: 0x6fa38d,
  rust: 0xa2603b,
  rubber: 0x2e3033,
  // Accents: one for each building
  red: 0xd0402d,
  orange: 0xee8a2c,
  yellow: 0xf3bd39,
  green: 0x3f8f58,
  teal: 0x1f8789,
  blue: 0x2f6db0,
  navy: 0x2b4069,
  purple: 0x765190,
  pink: 0xe17d8b,
  // Plants and ground
  leaf: 0x5f8f43,
  leafLight: 0x8eb24d,
  leafDeep: 0x43713f,
  leafYoung: 0x8fae4f,
  leafPale: 0xb9c767,
  pine: 0x35604a,
  blossom: 0xf0b5bd,
  hay: 0xd2b765,
  bark: 0x75563c,
  barkPale: 0xcfc5b2,
  soil: 0x65493a,
  grass: 0x7ea352,
  // Streets
  asphalt: 0x595c60,
  asphaltDark: 0x4f5256,
  marking: 0xefeadd,
  markingYellow: 0xe9b440,
  paving: 0xbcb5a6,
  pavingDark: 0xa69f91,
  kerb: 0xd3ccbd,
  signalRed: 0xe23d2e,
  signalAmber: 0xf2ae2e,
  signalGreen: 0x3fae62,
} as const satisfies Record<string, number>;

/**
 * Dark and glossy, reflecting the sky. `glass` is never lit; a pane's number says how late it stays lit: at night the
 * renderer may light panes from `pane7` downwards. The room colours are self-lit interiors.
 */
const window = {
  glass: 0x4d6672,
  pane0: 0x425966,
  pane1: 0x4a6572,
  pane2: 0x3d5360,
  pane3: 0x506c78,
  pane4: 0x465f6b,
  pane5: 0x3a4f5d,
  pane6: 0x4e6975,
  pane7: 0x435b69,
  room: 0xefdcb6,
  roomWarm: 0xb98252,
} as const satisfies Record<string, number>;

/** Glows while the light of the object that shows the model is on. */
const bulb = { bulb: 0xe6e2d6, lampLight: 0xfff0c8 } as const satisfies Record<string, number>;

/** Turns with the switch that the model is used for. */
const lever = { leverArm: matte.steel, leverGrip: matte.red } as const satisfies Record<string, number>;

export type ColorName = keyof typeof matte | keyof typeof window | keyof typeof bulb | keyof typeof lever;

export const COLORS: readonly { name: string; hex: number; surface: Surface }[] = [
  ...Object.entries(window).map(([name, hex]) => ({ name, hex, surface: 'window' as const })),
  ...Object.entries(matte).map(([name, hex]) => ({ name, hex, surface: 'matte' as const })),
  ...Object.entries(bulb).map(([name, hex]) => ({ name, hex, surface: 'bulb' as const })),
  ...Object.entries(lever).map(([name, hex]) => ({ name, hex, surface: 'lever' as const })),
];

const columns = new Map(COLORS.map((color, column) => [color.name, { column, surface: color.surface }]));

export function colorColumn(name: ColorName): { column: number; surface: Surface } {
  const found = columns.get(name);
  if (!found) throw new Error(`The palette has no colour "${name}"`);
  return found;
}
