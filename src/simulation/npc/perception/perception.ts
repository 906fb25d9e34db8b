import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { NpcProfile } from '../../roles/profile.ts';
import type { AiState } from '../ai/aiState.ts';
import { visibleEnemy } from './visibleEnemy.ts';

/** Names the only candidate of a scan. Null: there is none; undefined: the nearest visible enemy. */
export type Targeting = () => Character | null | undefined;

/** A squad's sighting is passed on for this long. */
const REPORT_SECONDS = 3;

/** Scans for a target on a timer, drops it the moment it leaves sight, and remembers where it was. */
export class Perception {
  readonly profile: NpcProfile;
  readonly targeting: Targeting;
  /** Seconds until the next scan. Set it to 0 to force one. */
  timer: number;

  constructor(profile: NpcProfile, targeting: Targeting, random: () => number) {
    this.profile = profile;
    this.targeting = targeting;
    // NPCs that spawn together scan on different steps.
    this.timer = random() * profile.scanEvery;
  }

  update(ai: AiState, dt: number): void {
    const { c, world, squad } = ai;
    const { time } = world;
    this.timer -= dt;
    if (this.timer <= 0) {
      const chosen = this.targeting();
      const candidates = chosen === undefined ? undefined : [chosen];
      const sees = (other: Character) => ai.sees(other);
      ai.target = visibleEnemy(c, world, this.profile, candidates, sees, (other) => ai.targetAllowed(other));
      this.timer = this.profile.scanEvery;
    }
    const { target } = ai;
    if (target?.alive && !target.removed && world.hasCharacter(target) && ai.sees(target)) {
      // New records: behaviours may keep the point of an earlier one.
      ai.memory = { point: target.eyeWorld(new V()), at: time };
      squad.sighting = { point: ai.memory.point.clone(), at: time };
      return;
    }
    ai.target = undefined;
    const report = squad.sighting;
    if (report && time - report.at < REPORT_SECONDS && report.at > (ai.memory?.at ?? -Infinity)) {
      ai.memory = { point: report.point.clone(), at: report.at };
    }
    if (ai.memory && time - ai.memory.at > this.profile.memory) ai.memory = undefined;
  }
}
