import { savedAt } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import type { LogicProgram } from '../language/program.ts';
import type { Displayed, RuntimeServices } from '../language/services.ts';
import type { GroupReference } from '../language/values.ts';
import { displayer } from './display.ts';
import { logicGameplay } from './gameplay.ts';
import { createGroups } from './groups.ts';
import type { Dispatch, HostPlayer, LogicProblem, LogicRuntimeHost } from './host.ts';
import { type HudValues, hudValues } from './hudValues.ts';
import { hudVisibility } from './hudVisibility.ts';
import { presentation as createPresentation, type LogicPresentation } from './presentation.ts';
import { References } from './references.ts';
import { Scheduler } from './scheduler.ts';
import { teamServices } from './teams.ts';
import { TimerPool } from './timerPool.ts';
import { Variables } from './variables.ts';

/** Runs one program for one round. It ends with the host's timer groups. */
export interface LogicRuntime {
  /** Runs an event's stacks, and returns the problems that they raise. It may be re-entered. */
  readonly dispatch: Dispatch;
  readonly presentation: LogicPresentation;
  readonly problems: readonly LogicProblem[];
  /** Whether `update` has anything to do. Waiting stacks resume from timers. */
  readonly watchesZones: boolean;
  /** Polls the zones. */
  update(): void;
  /** Call it after dispatching "playerLeft". */
  forget(participant: HostPlayer): void;
  /** Undefined while the HUD is hidden from the viewer, unless `always`. */
  hudStatus(
    id: string,
    viewer: HostPlayer,
    always?: boolean,
  ): { cursor: boolean; values: HudValues } | undefined;
  /** Closes a cursor screen for one viewer. */
  dismissHud(id: string, viewer: HostPlayer): void;
  inspect(): { variable: string; subject: string; value: Displayed }[];
}

/** With an earlier runtime's references, the players in Server variables are still the same. */
export function createLogicRuntime(
  program: LogicProgram,
  host: LogicRuntimeHost,
  references = new References(),
): LogicRuntime {
  const timers = new TimerPool(host);
  const scheduler = new Scheduler(program.stacks, timers, (problem) => host.report?.(problem));
  const dispatch: Dispatch = (event, payload = {}) =>
    scheduler.hasEvent(event) ? scheduler.dispatch(rt, event, references.context(payload)) : [];
  const teamNames = new Map<string, string>();
  const display = displayer(references, teamNames);
  const { places, actions, update } = logicGameplay(host.gameplay, references, dispatch);
  const groups = createGroups(
    (member) => (references.body(member) ?? references.participant(member)) !== undefined,
  );
  const declaredGroups = new Map<string | undefined, GroupReference>();
  const presentation = createPresentation({
    groups,
    references,
    timerGroup: timers,
    dispatch,
    display,
    players: () => host.players(),
  });
  const { modeFor, dismiss, forget, ...hudServices } = hudVisibility(
    program.huds.map(({ id }) => id),
    references,
    presentation,
  );
  const variables = new Variables(host, references);
  const { give, read, write } = variables;

  const rt: RuntimeServices = {
    places,
    groups,
    presentation,
    display,
    give,
    read,
    write,
    ...teamServices(host, references, teamNames),
    ...hudServices,
    actions: {
      ...actions,
      spawn(kind, name, at) {
        scheduler.chargeSpawn();
        return actions.spawn(kind, name, at);
      },
    },
    isPlayer(character) {
      const body = references.body(character);
      return Boolean(body?.isPlayer || body?.participant);
    },
    playerOf: (character) => references.playerOf(character),
    characterOf: (player) => references.characterOf(player),
    healthOf(character) {
      const body = references.body(character);
      // Drowning takes none.
      return body && (body.alive ? body.health : 0);
    },
    signal: (signal, data, { participant, character }) =>
      scheduler.dispatch(rt, 'signal', { signal, data, participant, character }),
    createGroup(declaration, name) {
      if (!declaredGroups.has(declaration)) declaredGroups.set(declaration, groups.create(name));
    },
    group(declaration) {
      const group = declaredGroups.get(declaration);
      assert(group, 'Create this group before using it.');
      return group;
    },
    setting(declaration) {
      const field = program.settings.find(({ blockId }) => blockId === declaration);
      assert(field, 'Choose a launch setting of this project.');
      return savedAt(host.settings, field.id) ?? field.default;
    },
    startTimer: (timer, seconds) =>
      timers.after(`timer-${timer}`, seconds, () => dispatch('timerFinished', { timer })),
    cancelTimer: (timer) => timers.cancel(`timer-${timer}`),
    timerRemaining: (timer) => timers.remaining(`timer-${timer}`) ?? 0,
    wait: (seconds) => ({ seconds }),
    random: () => host.random(),
  };

  const watchesZones = scheduler.hasEvent('zoneEnter') || scheduler.hasEvent('zoneLeave');
  return {
    dispatch,
    presentation,
    watchesZones,
    problems: scheduler.problems,
    update() {
      if (watchesZones) update();
    },
    forget(participant) {
      forget(participant);
      presentation.forget(participant);
      references.forget(participant);
    },
    hudStatus(id, viewer, always = false) {
      const hud = program.huds.find((one) => one.id === id);
      const mode = modeFor(id, viewer);
      if (!hud || (mode === 'hidden' && !always)) return undefined;
      return {
        cursor: mode === 'cursor',
        values: hudValues(hud, { viewer: references.player(viewer) }, rt, scheduler),
      };
    },
    dismissHud: dismiss,
    inspect: () =>
      variables.entries().map(({ variable, subject, value }) => ({
        variable: program.declarations.get(variable as string)?.name ?? '',
        subject: String(display(subject)),
        value: display(value),
      })),
  };
}
