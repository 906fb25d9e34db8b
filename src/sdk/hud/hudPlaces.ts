/** The corners and edges of the screen at which things stand in columns. */
export const HUD_ANCHORS = Object.freeze([
  'top-left',
  'top-center',
  'top-right',
  'bottom-left',
  'bottom-center',
  'bottom-right',
] as const);

/** What the game itself shows, which modes can hide and move, and the ids of its elements. */
export const HUD_PARTS = Object.freeze({
  health: 'healthMeter',
  armor: 'armorMeter',
  stamina: 'stamMeter',
  vehicle: 'vehMeter',
  boat: 'boatMeter',
  status: 'status',
  weapon: 'weapon',
  slots: 'slots',
  interaction: 'prompt',
  crosshair: 'crosshair',
  hitMarker: 'hitMarker',
  labels: 'bars',
  mode: 'mode',
  hints: 'vehHint',
  toolHint: 'toolHint',
  respawn: 'respawn',
  spectating: 'spectating',
} as const);
