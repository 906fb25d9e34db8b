import { flatDistance } from '../../js/sdk/index.js';

/** How long the HUD shows a hit. */
const SHOWN_SECONDS = 1.5;
/** Metres: the HUD turns each arc towards a point this far away. Hits from closer points than that share one. */
const DISTANCE = 100;
const SAME_DIRECTION = 25;

const recentHits = ({ data: { hits = [] } }, time) => hits.filter((hit) => time - hit.time < SHOWN_SECONDS);

/** Remembers from where a participant was hit; `dir` is the direction in which the hit travelled. */
export function addHit(participant, dir, time) {
  const { data, character } = participant;
  const { x, y, z } = character.pos;
  const from = { x: x - dir.x * DISTANCE, y, z: z - dir.z * DISTANCE };
  const others = recentHits(participant, time).filter((hit) => flatDistance(hit.from, from) > SAME_DIRECTION);
  data.hitCount = (data.hitCount ?? 0) + 1;
  data.hits = [...others, { id: data.hitCount, from, time }];
}

/** What the HUD shows: each hit's origin, and how much of its time is left, from 1 to 0. */
export const describeHits = (participant, time) =>
  recentHits(participant, time).map((hit) => ({
    id: hit.id,
    from: hit.from,
    left: 1 - (time - hit.time) / SHOWN_SECONDS,
  }));
