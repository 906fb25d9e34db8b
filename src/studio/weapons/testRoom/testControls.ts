import { moveKeys } from '#studio/shared/page/moveKeys.ts';

/** The default on-foot bindings, as the test room explains them. */
const controls = () => [
  { key: 'Click the room', action: 'play as the player (captures the mouse)' },
  { key: moveKeys(), action: 'move' },
  { key: 'Mouse', action: 'look' },
  { key: 'Left mouse', action: 'fire' },
  { key: 'Right mouse (hold)', action: 'aim down sights' },
  { key: 'R', action: 'reload from spare ammo' },
  { key: 'Space', action: 'jump' },
  { key: 'Esc', action: 'release the mouse; press Esc again to return to editing' },
];

export const weaponTestControlsText = (): string =>
  controls()
    .map(({ key, action }) => `${key}: ${action}`)
    .join(' | ');

const TEST_CONTROL_AREAS = '#weapon-test-tools, #weapon-test-overlay';

/** Space is the player's jump: it must not also press the test control that was clicked last. */
export const keyWouldPressTestControl = ({ code, target }: KeyboardEvent, testing: boolean): boolean =>
  testing &&
  code === 'Space' &&
  target instanceof Element &&
  Boolean(target.closest('button, input[type="checkbox"]')?.closest(TEST_CONTROL_AREAS));
