import type { HealingPatient } from '#session/protocol/messages.ts';
import { callMode } from '#simulation/callMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { PlayerController } from '../controls/playerController.ts';
import type { Death } from '../screens/death/deathPresentation.ts';
import type { HudWorld } from './hudWorld.ts';

/** What the HUD shows of the authority's decisions, besides the status. */
export interface HudSource {
  /** False until a server has sent the round's first status; a mode's panel can't draw an empty one. */
  hasStatus(): boolean;
  /** What the interact key would do. */
  interaction(): { readonly label: string } | undefined;
  /** Whom the player treats with the healing tool in hand, or could treat. */
  patient(player: Character): HealingPatient | undefined;
  /** The help that the player has just been given, in words. */
  help(player: Character): string | undefined;
  death(): Death | undefined;
  /** A character's floating label: null for none, undefined for one without text. */
  tag(character: Character): unknown;
}

/** The answers of the joined server, or in local play those of the window's own world. */
export const hudSource = (world: HudWorld): HudSource => ({
  hasStatus: () => !world.remote || world.remote.statusData !== undefined,
  interaction() {
    if (world.remote) return world.remote.interaction;
    const controller = world.viewer?.controller;
    return controller instanceof PlayerController ? controller.interaction : undefined;
  },
  patient: (player) => (world.remote ? world.remote.hud?.patient : world.healing.patientOf(player)),
  help: (player) => (world.remote ? world.remote.hud?.help : world.healing.helpFor(player)),
  death: () =>
    world.remote ? world.remote.hud?.death : world.viewer && world.corpses.deathState(world.viewer),
  tag: (character) => callMode(world, 'tag', character, world.viewer),
});
