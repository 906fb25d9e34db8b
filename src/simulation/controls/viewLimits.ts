// Limits shared by cameras, the local player's input and remote intents.

/** Metres between the rendered eye and the simulated one, vertically. */
export const MAX_EYE_OFFSET = 0.7;
/** Metres: the length of the ray through the crosshair. */
export const AIM_RANGE = 900;
