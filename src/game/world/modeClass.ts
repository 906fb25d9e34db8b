import type { SessionMode } from '#content/definitions/sessionSettings.ts';
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { CharacterRules } from '#simulation/characters/characterWorld.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { RoleSpec } from '#simulation/npc/role.ts';
import type { RoundOptions } from './runningMode.ts';
import type { WorldMode } from './worldEvents.ts';

/** What the class of the running mode settles for everybody. A server and its clients have the same class. */
export interface ModeRules extends Omit<CharacterRules, 'controls'>, ModeControls {
  /** Where people write and when they have radios, unless the round is started with something else. */
  readonly communication?: Partial<CommunicationSettings>;
  /** False: players aren't told whom a character of the game strikes back at. */
  readonly provocationAnnouncements?: boolean;
}

/** The class of a mode, of which the world makes an instance for each round. */
export interface ModeClass<World> extends ModeRules, SessionMode {
  new (world: World, options: RoundOptions): WorldMode;
  readonly label: string;
  /** Other names that the mode goes by. */
  readonly aliases?: readonly string[];
  /** Roles that exist while it runs, by their ids. */
  readonly roles?: Readonly<Record<string, RoleSpec>>;
  /** Missing for a mode that comes from no package. */
  readonly packageManifest?: CatalogRecord;
  /** What the map lacks of what the mode needs. */
  missingOn(map: BuiltMap): readonly string[];
}
