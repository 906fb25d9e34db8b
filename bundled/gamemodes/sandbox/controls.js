export const KEYS_PROFILE = 'sandbox.tools';

/**
 * The mode's own keys. The window sends "spawn" and "manipulate" when the tool mode key is pressed.
 * @type {import('../../js/sdk/index.js').AuthoredInputProfile}
 */
export const KEYS = {
  apiVersion: 1,
  label: 'Free Mode',
  ui: true,
  actions: {
    undo: { type: 'button', keys: ['KeyZ'], label: 'Undo', touch: { label: 'Undo', group: 'primary' } },
    nextAction: {
      type: 'button',
      keys: ['KeyB'],
      label: 'Next gravity tool action',
      touch: { label: 'Action', group: 'primary' },
    },
    spawn: { type: 'button', keys: [], label: 'Spawn tool', touch: { label: 'Spawn', group: 'primary' } },
    manipulate: {
      type: 'button',
      keys: [],
      label: 'Gravity tool',
      touch: { label: 'Gravity', group: 'primary' },
    },
  },
};

/** The gravity tool's, in the order in which their key steps through them. */
export const ACTIONS = /** @type {const} */ (['grab', 'freeze', 'unfreeze', 'weld', 'hinge', 'rope', 'wire']);
