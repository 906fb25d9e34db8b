export const CHAT_LIMITS = Object.freeze({
  /** Messages that a character of the game remembers. */
  inbox: 32,
  /** How many messages may answer each other, one behind the other. */
  replyDepth: 3,
  /** How many requests of a sender are known again when they come once more. */
  requests: 32,
  /** Messages that a sender may have accepted within so many seconds. */
  burst: 8,
  burstSeconds: 5,
});
