export interface StealthSettings {
  /** Seconds in plain view until an observer has spotted someone. */
  readonly reactTime: number;
  /** Metres: nearer than this, who is seen is spotted at once. */
  readonly instantWithin: number;
  /** Per second out of sight: how fast an observer's suspicion fades. */
  readonly decay: number;
  /** Seconds out of sight until a spotted target is lost. */
  readonly forgetAfter: number;
  /** So many unspotted candidates does an observer weigh up in one scan. */
  readonly maxChecks: number;
  /** Seconds after a fight in which an observer spots at once. */
  readonly alert: number;
  readonly stance: { readonly stand: number; readonly crouch: number; readonly prone: number };
  readonly movement: { readonly still: number; readonly walk: number; readonly sprint: number };
  /** Full visibility within `near` metres, falling to the factor `far` at the end of the sight. */
  readonly distance: { readonly near: number; readonly far: number };
  /** How much of a target the darkest night hides, 0 to 1. */
  readonly darkness: number;
  /** For `seconds` after a shot, a target is easier to spot by these factors. */
  readonly shooting: { readonly seconds: number; readonly loud: number; readonly suppressed: number };
  readonly heat: CombatHeat;
}

/** A map of recent fighting: who stands in the thick of it is spotted at once. */
export interface CombatHeat {
  /** Metres: the side of a cell. */
  readonly cell: number;
  /** Heat from which everybody is spotted at once. */
  readonly threshold: number;
  /** The most heat that a cell holds. */
  readonly max: number;
  /** Heat lost a second. */
  readonly cool: number;
  /** Heat of a shot. */
  readonly shot: number;
  /** The share that a shot adds within `repeatWindow` of the shooter's last counted one. */
  readonly repeat: number;
  /** Seconds. */
  readonly repeatWindow: number;
  /** The share that a suppressed shot adds. */
  readonly quiet: number;
  /** Heat of someone being hurt. */
  readonly hurt: number;
  /** Heat of an explosion. */
  readonly explosion: number;
  /** How much easier spotting gets on the way to the threshold. */
  readonly boost: number;
}

/** How quickly those who can see someone notice them; modes lay their own settings over it. */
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
