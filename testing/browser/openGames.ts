/** The games and Studio shells that tests opened and that are not closed yet. */
export const openGames = new Set<{ close(): Promise<void> }>();
