export interface StealthSettings {
  /** Seconds in plain view until a target is spotted. */
  readonly reactTime: number;
  /** A visible target within this distance, in metres, is spotted instantly. */
  readonly instantWithin: number;
  /** Suspicion decay per second while the target is out of sight. */
  readonly decay: number;
  /** Seconds out of sight until a spotted target is lost. */
  readonly forgetAfter: number;
  /** Maximum number of unspotted candidates that an observer evaluates per scan. */
  readonly maxChecks: number;
  /** Seconds after a fight during which an observer spots instantly. */
  readonly alert: number;
  readonly stance: { readonly stand: number; readonly crouch: number; readonly prone: number };
  readonly movement: { readonly still: number; readonly walk: number; readonly sprint: number };
  /** Full visibility within `near` metres, falling to the factor `far` at the sight range. */
  readonly distance: { readonly near: number; readonly far: number };
  /** Visibility reduction in full darkness, 0 to 1. */
  readonly darkness: number;
  /** For `seconds` after a shot, a target is easier to spot by these factors. */
  readonly shooting: { readonly seconds: number; readonly loud: number; readonly suppressed: number };
  readonly heat: CombatHeat;
}

/** A heat map of recent combat; targets in hot cells are spotted instantly. */
export interface CombatHeat {
  /** Cell size, in metres. */
  readonly cell: number;
  /** Heat at which targets are spotted instantly. */
  readonly threshold: number;
  /** Maximum heat per cell. */
  readonly max: number;
  /** Heat lost per second. */
  readonly cool: number;
  /** Heat of a shot. */
  readonly shot: number;
  /** Heat multiplier for a shot within `repeatWindow` of the shooter's last counted one. */
  readonly repeat: number;
  /** Seconds. */
  readonly repeatWindow: number;
  /** Heat multiplier for a suppressed shot. */
  readonly quiet: number;
  /** Heat of a character being hurt. */
  readonly hurt: number;
  /** Heat of an explosion. */
  readonly explosion: number;
  /** Spotting speed boost as the heat approaches the threshold. */
  readonly boost: number;
}

/** Detection tuning: how quickly observers spot visible targets. Modes may override it. */
export const STEALTH: StealthSettings = {
  reactTime: 0.3,
  instantWithin: 4,
  decay: 0.5,
  forgetAfter: 4,
  maxChecks: 3,
  alert: 8,
  stance: { stand: 1, crouch: 0.7, prone: 0.35 },
  movement: { still: 0.75, walk: 1, sprint: 1.35 },
  distance: { near: 12, far: 0.45 },
  darkness: 0.6,
  shooting: { seconds: 3, loud: 3, suppressed: 1.4 },
  heat: {
    cell: 32,
    threshold: 6,
    max: 20,
    cool: 0.5,
    shot: 1,
    repeat: 0.1,
    repeatWindow: 1.5,
    quiet: 0.2,
    hurt: 2.5,
    explosion: 4,
    boost: 2,
  },
};
