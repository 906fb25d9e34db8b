/** The games, Studio shells and source pages that tests opened and that are not closed yet. */
export const openGames = new Set<{ close(): Promise<void> }>();
