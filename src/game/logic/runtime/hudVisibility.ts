import { assert } from '#core/checks.ts';
import type { HudMode, HudServices } from '../language/services.ts';
import { ALL_PLAYERS } from '../language/values.ts';
import type { HostPlayer } from './host.ts';
import type { LogicPresentation } from './presentation.ts';
import type { References } from './references.ts';

interface Rule {
  readonly mode: HudMode;
  readonly includes: (viewer: HostPlayer) => boolean;
}

interface HudVisibility extends HudServices {
  modeFor(hud: string, viewer: HostPlayer): HudMode;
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
    modeFor: (hud, viewer) =>
      [...(huds.get(hud)?.values() ?? [])].findLast(({ includes }) => includes(viewer))?.mode ?? 'hidden',
    forget(viewer) {
      for (const rules of huds.values()) rules.delete(references.player(viewer));
    },
  };
}
