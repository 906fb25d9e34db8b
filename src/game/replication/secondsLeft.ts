/**
 * A countdown, rounded up to the hundredths by which changes are detected. A smaller rest would pass for the 0 that
 * follows, which clients would then never get, or for 0 itself, which would end the countdown too early.
 */
export const secondsLeft = (seconds: number): number => Math.ceil(seconds * 100) / 100;
