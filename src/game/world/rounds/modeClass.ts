import type { SessionMode } from '#content/definitions/session/sessionSettings.ts';
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import type { DeathSettings } from '#content/stock/death.ts';
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { CharacterRules } from '#simulation/characters/characterWorld.ts';
import type { StealthRules } from '#simulation/combat/stealth/stealthWorld.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';
import type { WorldMode } from '../worldEvents.ts';
import type { RoundOptions } from './runningMode.ts';

/** The static rules of a mode class. A server and its clients share the same class. */
export interface ModeRules extends Omit<CharacterRules, 'controls'>, ModeControls, StealthRules {
  /** Whether servers can run it. */
  readonly multiplayer?: boolean;
  /** Chat channels and radio access; the round options can override them. */
  readonly communication?: Partial<CommunicationSettings>;
  /** Merged into the world's death settings when a round starts. */
  readonly death?: Partial<DeathSettings>;
  /** The red tint over a dead player's view (0 to 0.8), and whether a tone sounds. */
  readonly deathPresentation?: { readonly overlayOpacity?: number; readonly sound?: boolean };
  /** False suppresses the announcement of whom a provoked NPC retaliates against. */
  readonly provocationAnnouncements?: boolean;
}

/** A mode class, which the world instantiates once per round. */
export interface ModeClass<World> extends ModeRules, SessionMode {
  new (world: World, options: RoundOptions): WorldMode;
  readonly label: string;
  /** Alternative ids of the mode. */
  readonly aliases?: readonly string[];
  /** Roles that exist while the mode runs, by id. */
  readonly roles?: Readonly<Record<string, RoleSpec>>;
  /** Undefined for a mode that wasn't loaded from a package. */
  readonly packageManifest?: CatalogRecord;
  /** Returns the required features that the map lacks. */
  missingOn(map: BuiltMap): readonly string[];
}
