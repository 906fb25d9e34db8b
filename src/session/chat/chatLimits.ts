export const CHAT_LIMITS = Object.freeze({
  /** Capacity of an NPC's inbox. */
  inbox: 32,
  /** Maximum depth of a reply chain. */
  replyDepth: 3,
  /** Request ids remembered per sender for deduplication. */
  requests: 32,
  /** Rate limit: at most `burst` accepted messages per sender in any window of `burstSeconds`. */
  burst: 8,
  burstSeconds: 5,
});
