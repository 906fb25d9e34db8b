/** The screen anchors at which HUD elements stack in columns. */
export const HUD_ANCHORS = Object.freeze([
  'top-left',
  'top-center',
  'top-right',
  'bottom-left',
  'bottom-center',
  'bottom-right',
] as const);

/** The built-in HUD parts that modes can hide and move, with their element ids. */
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
