// The constants of the wire protocol between the game and a dedicated server.

export const PROTOCOL_VERSION = 3;

/** What the server enforces on every client. */
export const LIMITS = Object.freeze({
  /** Bytes. */
  clientMessage: 16_384,
  inputsPerSecond: 90,
  commandsPerSecond: 12,
  /** Without input for this long, the player's held controls are released. */
  inputTimeoutMs: 350,
  helloTimeoutMs: 10_000,
  idleTimeoutMs: 60_000,
  /** From "welcome" to "ready". */
  loadTimeoutMs: 180_000,
});

/** Once the other end hasn't answered for this long, either end counts the connection as lost. */
export const CONNECTION_LOST_MS = 30_000;

/** WebSocket close codes. */
export const CLOSE = Object.freeze({
  rejected: 4000,
  kicked: 4001,
  timeout: 4002,
  protocol: 4003,
  shutdown: 4004,
  left: 4005,
});

/** How far in the past a client shows everything but the player's own character and craft, in snapshot intervals. */
export const INTERPOLATION_DELAY = 2.4;
/** The same for the vehicle or boat that the player sits in: on an even line, its next snapshot is just in time. */
export const OWN_CRAFT_DELAY = 1;
/** Metres. What is closer to the player's craft may touch it, and is shown at the same time. */
export const OWN_CRAFT_RANGE = 12;

/**
 * How many seconds of a player's delay count, beside the interpolation delay, when the server tests their shots against
 * what they saw. On a slower line, players must aim ahead, so that nobody is hit long after reaching cover.
 */
export const MAX_COMPENSATED_DELAY = 0.28;

/** A client sends at most this many "input" messages per second. */
export const INPUT_RATE = 60;
/** How long each of them holds, in seconds. */
export const INPUT_SECONDS = 1 / INPUT_RATE;
/** What a player pressed longer ago, before the line works again, isn't done any more. */
export const MAX_INPUT_AGE_MS = 1000;
