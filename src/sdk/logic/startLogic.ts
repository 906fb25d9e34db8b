import { type LogicProject, savedAt } from '#content/projects/logic/logicProject.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { LogicProgram } from '#game/logic/language/program.ts';
import { signalData } from '#game/logic/language/values.ts';
import { createLogicRuntime, type LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import { References } from '#game/logic/runtime/references.ts';
import type { Listen } from '#game/packages/api/events.ts';
import type { PackageApi } from '#game/packages/packageApi.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { gameHost } from './gameHost.ts';

/** The first script version with announcements and choice menus. */
const OVERLAY_VERSION = 6;

/** They last as long as the Server variables. */
const references = new WeakMap<PackageApi, References>();

/** Starts a program for the running round. Whatever it registers ends with the round. */
export function startLogic(
  project: LogicProject,
  program: LogicProgram,
  api: PackageApi,
  listen: Listen,
  hudIds: readonly string[],
  settings?: unknown,
): LogicRuntime {
  const host = gameHost(project, api, settings);
  if (!references.has(api)) references.set(api, new References());
  const runtime = createLogicRuntime(program, host, references.get(api));
  const { dispatch, presentation } = runtime;
  bridgeEvents(runtime, listen, project.kind === 'mode' ? `mode.${project.id}` : project.id);
  bridgeSpawns(runtime, listen, project.kind === 'mode' ? undefined : api.gameplay.defer);
  for (const [index, { id }] of program.huds.entries()) {
    api.ui.hud.present(hudIds[index] ?? '', {
      read: (viewer) => viewer && runtime.hudStatus(id, viewer),
      dismiss: (viewer) => viewer && runtime.dismissHud(id, viewer),
      press: (viewer, button) =>
        dispatch('hudButton', { button, participant: viewer, character: viewer?.character }),
    });
  }
  if (program.scriptVersion >= OVERLAY_VERSION) {
    api.ui.hud.overlay({
      read: (viewer) => viewer && presentation.read(viewer),
      dismiss: (viewer) => viewer && presentation.dismiss(viewer),
      pick: (viewer, token, index) => viewer && presentation.pick(viewer, token, index),
    });
  }
  dispatch('worldStart');
  for (const participant of host.players()) dispatch('playerJoined', { participant });
  return runtime;
}

/** The mode that an addon runs in dresses and equips a body after the event, so the addon's stacks are deferred. */
function bridgeSpawns(
  { dispatch }: LogicRuntime,
  listen: Listen,
  defer = (callback: () => void): void => callback(),
): void {
  listen('playerSpawned', ({ character, participant }) =>
    defer(() => {
      if (participant.character === character) dispatch('playerSpawn', { character, participant });
    }),
  );
}

function bridgeEvents(runtime: LogicRuntime, listen: Listen, namespace: string): void {
  const { dispatch } = runtime;
  listen('participantJoined', ({ participant }) => dispatch('playerJoined', { participant }));
  listen('participantLeft', ({ participant }) => {
    dispatch('playerLeft', { participant });
    runtime.forget(participant);
  });
  listen('deathContinued', ({ participant }) =>
    dispatch('deathContinued', { participant, character: participant.character }),
  );
  listen('objectUsed', ({ object, character }) => dispatch('objectUsed', { object, character }));
  listen('died', ({ character, killer }) => {
    const body = bodyNow(killer);
    // Whoever dies of their own grenade has no killer.
    dispatch('death', { character, killer: body === character ? undefined : body });
  });
  listen('hurt', ({ character, attacker, amount, previousHealth, health }) =>
    // A fatal hit takes no more than there was.
    dispatch('hurt', {
      character,
      attacker: bodyNow(attacker),
      amount: Math.min(amount, previousHealth),
      previousHealth,
      health,
    }),
  );
  if (runtime.watchesZones) listen('simulationStep', () => runtime.update());
  listen(`${namespace}.logicSignal`, (event) => {
    const name = savedAt(event, 'signal');
    const signal = typeof name === 'string' ? name.trim() : '';
    if (signal) dispatch('signal', { signal, ...convert(savedAt(event, 'data')) });
  });
}

/** A grenade may hit after its thrower has died and come back, and counts for the player. */
const bodyNow = (attacker: Partial<Character> | undefined): object | undefined =>
  attacker?.corpse?.participant?.character ?? attacker;

/** Data that can't be converted fails only the blocks that read it. */
function convert(data: unknown): { data: unknown } | { dataError: string } {
  try {
    return { data: signalData(data) };
  } catch (failure) {
    return { dataError: reasonOf(failure) };
  }
}
