/** The games that `openGame` opened and that are not closed yet. */
export const openGames = new Set<{ close(): Promise<void> }>();
