const NOTHING = { kills: 0, deaths: 0, captures: 0 };

/** What a participant has done in the round so far. */
export const recordOf = ({ data }) => ({ ...NOTHING, ...data.record });

/** Counts one more of the participant's kills, deaths or captures. */
export function addToRecord(participant, deed) {
  const record = recordOf(participant);
  participant.data.record = { ...record, [deed]: record[deed] + 1 };
}

/** For example "5 kills · 1 death · 0 captures". */
export const describeRecord = (participant) =>
  Object.entries(recordOf(participant))
    .map(([deeds, count]) => `${count} ${count === 1 ? deeds.slice(0, -1) : deeds}`)
    .join(' · ');
