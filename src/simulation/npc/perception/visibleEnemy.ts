import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { seesEyes } from '../../rays/lineOfSight.ts';
import type { NpcProfile } from '../../roles/profile.ts';
import type { NpcWorld } from '../ai/npcWorld.ts';

/** Within this distance the view cone doesn't apply, in metres. */
const ALL_ROUND_METRES = 12;

const eye = new V();
const look = new V();
const point = new V();

/**
 * Returns the nearest enemy that the observer sees and has spotted; looking advances its spotting of the nearest few.
 * Given `candidates`, only those are considered, enemies or not. Whoever isn't allowed is spotted all the same.
 */
export function visibleEnemy(
  observer: Character,
  world: NpcWorld,
  profile: NpcProfile,
  candidates?: readonly (Character | null | undefined)[],
  sees = (other: Character): boolean => seesEyes(world, observer.eyeWorld(eye), other.eyeWorld(point)),
  isAllowed = (_other: Character): boolean => true,
): Character | undefined {
  const { stealth } = world;
  const inView: { other: Character; distance: number }[] = [];
  observer.eyeWorld(eye);
  observer.lookDir(look);
  for (const other of candidates ?? world.characters) {
    if (!other?.alive || other === observer || other.removed) continue;
    const distance = other.eyeWorld(point).sub(eye).length();
    if (distance >= profile.sight) continue;
    if (distance > ALL_ROUND_METRES && point.dot(look) / distance < profile.viewCos) continue;
    if (candidates ? world.hasCharacter(other) : isEnemy(world, observer, other))
      inView.push({ other, distance });
  }
  let pending = 0;
  for (const { other } of inView.sort((a, b) => a.distance - b.distance)) {
    if (!sees(other)) continue;
    if (stealth.observe(observer, other, profile)) {
      if (isAllowed(other)) return other;
    } else if (++pending >= stealth.settings.maxChecks) break;
  }
  return undefined;
}

const isEnemy = ({ mode, factions }: NpcWorld, observer: Character, other: Character): boolean =>
  mode?.areEnemies ? mode.areEnemies(observer, other) : factions.isTarget(observer, other);
