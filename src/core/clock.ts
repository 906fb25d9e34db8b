/** Game time in seconds, read by waves and animations. Only the world's step writes it. */
export const clock = { t: 0 };
