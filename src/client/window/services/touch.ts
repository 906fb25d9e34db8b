import { TouchControls } from '../../touch/touchControls.ts';
import type { GameWindow } from '../gameWindow.ts';
import { routeAction } from '../routing/routeAction.ts';
import { radioSelectable } from './voice.ts';

export const createTouchControls = (game: GameWindow): TouchControls =>
  new TouchControls(game.world, game.input, {
    onAction: (profile, action) => routeAction(game, profile, action),
    status: () => game.lastStatus,
    allowedActions: (status) => (game.hud.source.hasStatus() ? game.hud.panel.actions(status) : undefined),
    radio: () => radioSelectable(game),
  });
