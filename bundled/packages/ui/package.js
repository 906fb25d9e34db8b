/**
 * A buy menu. The mode that mounts it owns the prices and validates every action: an offer's `action`, or "leave".
 * State: `cashText`, `items` (each `{ text, action, tone }`), `message`, `messageHidden`, `messageTone`.
 */
const SHOP = {
  type: 'panel',
  props: { gap: 6, label: 'Shop' },
  children: [
    {
      type: 'layout',
      props: { direction: 'row', gap: 12 },
      children: [
        { type: 'text', props: { text: 'Guns', size: 'large' } },
        { type: 'text', props: { tone: 'success', size: 'large' }, bind: { text: 'cashText' } },
      ],
    },
    {
      type: 'list',
      props: { gap: 4 },
      items: 'items',
      template: { type: 'button', bind: { text: 'item.text', action: 'item.action', tone: 'item.tone' } },
    },
    { type: 'text', bind: { text: 'message', hidden: 'messageHidden', tone: 'messageTone' } },
    { type: 'text', props: { text: 'Click or number keys to buy', size: 'small', tone: 'muted' } },
    { type: 'button', props: { text: 'Leave (F)', action: 'leave' } },
  ],
};

export default {
  id: 'ui',
  version: '1.0.0',
  label: 'UI components',
  about: 'A shop panel that game modes can open.',
  provides: { ui: ['ui.shop'] },
  install(api) {
    api.ui.define('ui.shop', SHOP);
  },
};
