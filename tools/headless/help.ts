/**
 * Holds a text that lists the commands of the text host, one to a line with the effect beside it;
 * it is data alone and parses nothing.
 */
export const HELP = `
Ann: hello              says something; "Ann: /help" lists the chat's commands
Ann> status             runs a console command; "Ann> help" lists them
Ann goes plaza          walks to a place, a player, or "12 -40"
Ann uses                does what the interact key does
Ann stops
Ann waits               stays dead after her next death, until "Ann continues"
Ann joins, Ann leaves
wait 30                 lets so many seconds pass; "wait end" waits for the end of the round
score
rematch                 begins the next round
quit
`;
