const NOTHING = { kills: 0, deaths: 0, captures: 0 };

/** The players who have captured a place or died, in any round. */
const experienced = new WeakSet();

/** Counts one more of the participant's kills, deaths or captures. */
export function addToRecord(participant, deed) {
  const { record = NOTHING } = participant.data;
  participant.data.record = { ...record, [deed]: record[deed] + 1 };
  if (deed !== 'kills') experienced.add(participant);
}

/** How much a player needs to be told: nothing after a capture or a death, and only the side if that was in another round. */
export function guideFor(participant) {
  const { deaths, captures } = participant.data.record ?? NOTHING;
  if (deaths + captures > 0) return undefined;
  return experienced.has(participant) ? 'side' : 'all';
}

/** A record is never changed in place, so its text can be kept. The status describes every player to every player. */
const texts = new WeakMap();

/** For example "5 kills · 1 death · 0 captures". */
export function describeRecord({ data: { record = NOTHING } }) {
  let text = texts.get(record);
  if (text === undefined) {
    text = Object.entries(record)
      .map(([deeds, count]) => `${count} ${count === 1 ? deeds.slice(0, -1) : deeds}`)
      .join(' · ');
    texts.set(record, text);
  }
  return text;
}
