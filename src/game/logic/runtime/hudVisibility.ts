import { assert } from '#core/checks.ts';
import type { HudMode, HudServices } from '../language/services.ts';
import { ALL_PLAYERS } from '../language/values.ts';
import type { HostPlayer } from './host.ts';
import type { LogicPresentation } from './presentation.ts';
import type { References } from './references.ts';

interface Rule {
  mode: HudMode;
  readonly includes: (viewer: HostPlayer) => boolean;
  readonly isDismissed?: boolean;
}

interface HudVisibility extends HudServices {
  modeFor(hud: string, viewer: HostPlayer): HudMode;
  /** Closes a cursor screen, but that of a dead viewer only once they live again: its button may be their only way back. */
  dismiss(hud: string, viewer: HostPlayer): void;
  forget(viewer: HostPlayer): void;
}

/** Who sees which HUD. The latest show or hide that includes a viewer decides, also for one who joins later. */
export function hudVisibility(
  ids: readonly string[],
  references: References,
  presentation: LogicPresentation,
): HudVisibility {
  /** For each HUD, the latest rule of each audience, oldest first. */
  const huds = new Map<unknown, Map<unknown, Rule>>(ids.map((id) => [id, new Map()]));
  const setHudAudience: HudServices['setHudAudience'] = (hud, mode, audience) => {
    const rules = huds.get(hud);
    assert(rules, 'Choose a HUD of this project.');
    const includes = presentation.audience(audience);
    const key = references.playerOf(audience) ?? audience;
    rules.delete(key);
    rules.set(key, { mode, includes });
  };
  const modeFor: HudVisibility['modeFor'] = (hud, viewer) => {
    const rule = [...(huds.get(hud)?.values() ?? [])].findLast(({ includes }) => includes(viewer));
    if (rule?.isDismissed && viewer.character?.alive) rule.mode = 'hidden';
    return rule?.mode ?? 'hidden';
  };
  return {
    setHudAudience,
    setHud: (hud, mode, scope, { participant, character }) =>
      setHudAudience(hud, mode, scope === 'all' ? ALL_PLAYERS : (participant ?? character)),
    canView(audience, viewer) {
      const participant = references.participant(viewer);
      return (
        participant !== undefined && audience !== undefined && presentation.audience(audience)(participant)
      );
    },
    modeFor,
    dismiss(hud, viewer) {
      if (modeFor(hud, viewer) !== 'cursor') return;
      const rules = huds.get(hud);
      const player = references.player(viewer);
      rules?.delete(player);
      rules?.set(player, { mode: 'cursor', includes: (other) => other === viewer, isDismissed: true });
    },
    forget(viewer) {
      for (const rules of huds.values()) rules.delete(references.player(viewer));
    },
  };
}
