import { MATCH } from '#content/stock/match.ts';
import { ownValue } from '#core/plainData.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { ModeRules } from './modeClass.ts';

interface Candidate extends ModeRules {
  readonly label: string;
  missingOn(map: BuiltMap): readonly string[];
}

/** Returns the requested mode; failing that, the default mode or else the first one that the map supports. */
export function chooseMode<Mode extends Candidate>(
  modes: Readonly<Record<string, Mode | undefined>>,
  map: BuiltMap,
  wanted?: string,
): { readonly id: string; readonly Mode: Mode } {
  const find = (id: string | undefined): Mode | undefined => ownValue(modes, id);
  const canRun = (id: string): boolean => find(id)?.missingOn(map).length === 0;
  const id = find(wanted) ? wanted : [MATCH.mode, ...Object.keys(modes)].find(canRun);
  const Mode = find(id);
  if (id === undefined || !Mode) {
    throw new Error('No compatible game modes installed for this map. Install a mode package in gamemodes/.');
  }
  const missing = Mode.missingOn(map);
  if (missing.length > 0) {
    throw new Error(`${Mode.label} can't run on ${map.def.label}: it needs ${missing.join(', ')}`);
  }
  return { id, Mode };
}
