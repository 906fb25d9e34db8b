// What the Play page reads and does.
import {
  type PlayerChoices,
  type PlayerField,
  playerFields,
  playerValues,
} from '#content/definitions/session/playerFields.ts';
import { modeValues } from '#content/definitions/session/sessionSettings.ts';
import { packagePlan } from '#content/packages/packagePlan.ts';
import { locatedReason } from '#core/packageLocation.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import { rememberPlayerPreferences, savedPlayerPreferences } from '../../settings/playerPreferences.ts';
import type { FieldValues, LauncherChoices, LaunchRecord } from '../launcherRecord.ts';
import type { MenuState } from '../menuState.ts';
import { type MapCompatibility, mapCompatibility } from './mapCompatibility.ts';

export function chosenMode({ modes, mode }: MenuState): typeof GameMode {
  const Mode = modes[mode];
  if (!Mode) throw new Error('Unknown mode or map');
  return Mode;
}

/** The loaded map knows more than its definition. */
const chosenMap = ({ world, maps, map }: MenuState) => (world.map.def.id === map ? world.map : maps[map]);

/** Whether the chosen mode can run on a map. */
export function compatibility(menu: MenuState, mapId = menu.map): MapCompatibility {
  const { world, maps } = menu;
  return world.guard.run(
    `The map check of the mode ${menu.mode}`,
    () => mapCompatibility(chosenMode(menu), maps[mapId] ?? { id: mapId }, world.map),
    { missing: [], verified: false },
  );
}

export const sessionValues = (menu: MenuState, changes: FieldValues = {}): FieldValues =>
  modeValues(chosenMode(menu), { ...menu.values[menu.mode], ...changes });

export const launcherPlayerFields = (menu: MenuState): PlayerField[] =>
  playerFields(chosenMode(menu), chosenMap(menu)).filter(({ launcher }) => launcher !== false);

/** What was chosen during play wins over the launcher's older choice. */
export function playerChoices(menu: MenuState, changes: FieldValues = {}): PlayerChoices {
  const { mode, playerChoices: own } = menu;
  const given = { ...own[mode], ...savedPlayerPreferences(mode), ...changes };
  return playerValues(chosenMode(menu), chosenMap(menu), given);
}

export function choose(
  menu: MenuState,
  choice: Partial<Pick<LauncherChoices, 'mode' | 'map' | 'playerModel'>>,
): void {
  Object.assign(menu, choice);
  menu.persist();
}

/** Keeps only what differs from the mode's defaults: its next version may have others. */
export function setSessionValues(menu: MenuState, changes: FieldValues): void {
  const defaults = modeValues(chosenMode(menu));
  const chosen = Object.entries(sessionValues(menu, changes)).filter(([id, value]) => value !== defaults[id]);
  menu.values[menu.mode] = Object.fromEntries(chosen);
  menu.persist();
}

export function setPlayerChoices(menu: MenuState, changes: FieldValues): void {
  const { mode } = menu;
  const values = playerChoices(menu, changes);
  menu.playerChoices[mode] = values;
  rememberPlayerPreferences(mode, values);
  menu.persist();
}

export function switchSystem(menu: MenuState, id: string, isOn: boolean): void {
  const others = menu.optional.filter((other) => other !== id);
  menu.optional = isOn ? [...others, id] : others;
  menu.persist();
}

function launchRecord(menu: MenuState): LaunchRecord {
  const { map, mode, optional, playerModel } = menu;
  const { systems } = packagePlan(menu.world.packages, chosenMode(menu), optional);
  const [settings, playerPreferences] = [sessionValues(menu), playerChoices(menu)];
  return { map, mode, settings, systems, playerPreferences, playerModel };
}

/**
 * "Start Game". Resolves when the owner has started the session, or the error line says why not. It cancels a join
 * that is in flight.
 */
export async function launch(menu: MenuState): Promise<void> {
  if (menu.starting || compatibility(menu).missing.length > 0) return;
  menu.busy = menu.starting = true;
  menu.error('');
  let message = '';
  try {
    setSessionValues(menu, {});
    setPlayerChoices(menu, {});
    await menu.options.onLaunch(launchRecord(menu));
  } catch (failure) {
    message = `Could not start: ${locatedReason(failure)}`;
  }
  menu.busy = menu.starting = false;
  menu.error(message);
}
