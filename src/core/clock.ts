/** Game time in seconds, read by waves and animations. Only the world's step writes it. */
export const clock = { t: 0 };

/** The longest frame that a window's world sees. After a longer gap, it continues from where it was. */
export const MAX_FRAME_SECONDS = 0.05;
