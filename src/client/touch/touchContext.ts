// What the layout of the touch controls depends on.
import type { TouchContext } from '#content/definitions/input/inputBindings.ts';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { activeToolKind } from '#content/documents/creatorTool.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { World } from '#game/world/world.ts';
import { interfaceProfile, profileFor } from '#simulation/playerInput/inputProfiles.ts';
import type { ControlPreferences } from '../settings/controlPreferences.ts';

export type TouchWorld = World & {
  readonly preferences: { readonly controls: ControlPreferences };
  readonly packages: PackageManager;
};

export interface TouchSources {
  /** The viewer's status, as of the last frame. */
  status(): Status;
  /** The actions of the mode's UI profile that are allowed now; undefined for all. */
  allowedActions(status: Status): readonly string[] | undefined;
  /** Whether the player can pick a radio channel now. */
  radio(): boolean;
}

export interface TouchState {
  readonly controls: ControlPreferences;
  readonly gameplay: InputProfile;
  readonly interface: InputProfile;
  readonly mode: InputProfile | undefined;
  readonly allowed: readonly string[] | undefined;
  readonly portrait: boolean;
  /** The world is playing and no screen has the cursor. */
  readonly menuActive: boolean;
  /** As `menuActive`, with a living character. */
  readonly game: boolean;
  readonly radioChannels: boolean;
  readonly itemKind: string | undefined;
  readonly tool: string | undefined;
  /** Later ones override earlier ones. */
  readonly contexts: readonly TouchContext[];
}

export function touchState(
  world: TouchWorld,
  sources: TouchSources,
  ui: boolean,
  portrait: boolean,
): TouchState {
  const { player, packages, modeClass } = world;
  const { input = 'shooter', ui: modeProfile } = modeClass?.controls ?? {};
  const status = sources.status();
  const menuActive = world.state === 'play' && !ui && !portrait;
  const game = menuActive && player?.alive === true;
  const itemKind = player?.item.def.kind;
  // In a vehicle, the fire button operates the seat's weapon, whatever the character carries.
  const tool = player && !player.inVehicle ? activeToolKind(player, status) : undefined;
  // A spectator is in neither.
  const contexts: TouchContext[] = player ? [player.inVehicle ? 'vehicle' : 'onFoot'] : [];
  if (itemKind === 'gun') contexts.push('weapon');
  if (tool) contexts.push('tool');
  if (tool === 'gravity' || tool === 'radio') contexts.push(tool);
  return {
    portrait,
    menuActive,
    game,
    itemKind,
    tool,
    contexts,
    controls: world.preferences.controls,
    gameplay: player ? profileFor(player) : packages.controls.get('inputs', input),
    interface: interfaceProfile(world),
    mode: modeProfile ? packages.controls.get('inputs', modeProfile) : undefined,
    allowed: sources.allowedActions(status),
    radioChannels: game && sources.radio(),
  };
}

/** Changes exactly when the controls have to be rebuilt. */
export function layoutSignature({
  controls,
  gameplay,
  interface: common,
  mode,
  ...rest
}: TouchState): string {
  const { profiles, ...general } = controls;
  const layouts = [gameplay, common, mode].map((it) => it && [it.id, profiles[it.id]?.touch]);
  return JSON.stringify([rest, general, layouts]);
}
