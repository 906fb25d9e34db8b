import type { Participant } from '../world/participant.ts';
import type { World } from '../world/world.ts';
import { GameMode } from './gameMode.ts';
import type { EndScreen } from './modeDefinition.ts';

/** The round's result and end screen for a viewer; the default screen if the mode has none or fails. */
export function endScreenFor(world: World, viewer: Participant | undefined) {
  const { mode, winner, guard } = world;
  const rules = mode instanceof GameMode ? mode : undefined;
  const result =
    guard.run('The mode hook resultFor', () => viewer && rules?.resultFor(viewer), null) ?? world.result;
  const screen: EndScreen =
    guard.run('The mode hook endScreen', () => rules?.endScreen(result, winner, viewer), undefined) ??
    GameMode.prototype.endScreen(result, winner, viewer);
  return { title: screen.title, text: screen.text, result };
}
