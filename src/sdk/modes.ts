// The SDK module for game modes. A running mode accesses its world through its `game` services.
import { API_CAPABILITIES } from '#content/packages/apiCapabilities.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { PALETTE } from '#content/stock/palette.ts';
import { GameMode as ModeClass } from '#game/modes/gameMode.ts';
import { BASE_PROFILE } from '#simulation/roles/profile.ts';
import { frozenData } from './frozenData.ts';

export { OBJECT_BEHAVIOR_CATALOG } from '#content/definitions/objects/behaviorCatalog.ts';
export { objectAction, objectBehavior } from '#content/definitions/objects/behaviorRules.ts';
export { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
export { MODE_API_VERSION } from '#content/packages/apiCapabilities.ts';
export { DEATH_DEFAULTS } from '#content/stock/death.ts';
export { sameData } from '#core/plainData.ts';
export type { Participant } from '#game/world/participant.ts';
export { CHAT_API_VERSION } from '#session/chat/registry/chatRegistry.ts';
export type { Character } from '#simulation/characterEntity/character.ts';
export { INVENTORY_API_VERSION } from '#simulation/inventory/service/inventoryService.ts';
export { NPC_CONTROLLER_VERSION } from '#simulation/npc/tasks/task.ts';
export { CONTROLS_API_VERSION, INPUT_BINDINGS } from './controls.ts';
export { createChangeTracker } from './hud/changeTracker.ts';
export { HUD_ANCHORS, HUD_PARTS } from './hud/hudPlaces.ts';
export { esc, hex } from './hud/markup.ts';
export { ModeHud } from './hud/modeHud.ts';
export { keyIndex, keyLabel } from './hud/numberKeys.ts';
export { setHidden, setHtml, setStyle, setText } from './hud/pageWrites.ts';
export { CHARACTER_STATS, rand, seededRandom, V, yawFromDir } from './index.ts';

/**
 * An editor takes the words in a script's `static factions = { … }` for any strings, and would refuse them where the game
 * knows only some. It still proposes those.
 */
type AnyWords<Value> = Value extends string
  ? Value | (string extends Value ? never : string & {})
  : Value extends (...given: never[]) => unknown
    ? Value
    : { readonly [Field in keyof Value]: AnyWords<Value[Field]> };
type ScriptedMode = new (...given: ConstructorParameters<typeof ModeClass>) => ModeClass;

export const GameMode = ModeClass as AnyWords<Omit<typeof ModeClass, 'prototype'>> & ScriptedMode;
export type GameMode = ModeClass;

export const [SCREEN_API_VERSION] = API_CAPABILITIES.screens;

/** Default NPC perception and combat tuning; roles can override it. */
export const NPC_DEFAULTS = frozenData(BASE_PROFILE);
/** The stock outfits, by name. */
export const OUTFIT_DEFAULTS = frozenData(OUTFITS);
export const COLORS = frozenData(PALETTE);
