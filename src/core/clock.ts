/** The game time in seconds that waves and animations read. The world's step is its only writer. */
export const clock = { t: 0 };
