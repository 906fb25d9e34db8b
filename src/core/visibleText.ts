/**
 * Characters that show nothing, or that turn the reading direction of the text around them. The letters that turn a black
 * flag into Scotland's are none of them.
 */
const INVISIBLE =
  /(?!\u200c|\u200d|\ufe0f|(?<=\u{1f3f4}[\u{e0061}-\u{e007a}]{0,5})[\u{e0061}-\u{e007f}])[\p{Default_Ignorable_Code_Point}\p{Cc}\p{Cs}\u2800\ufff9-\ufffb]/gu;
/** Joiners and emoji selectors without a letter or an emoji before them. */
const LOOSE_JOINERS = /(?<![\p{L}\p{M}\p{Emoji}])(?:\u200c|\u200d|\ufe0f)+/gu;

/** Removes invisible characters from untrusted text, apart from the joiners that some scripts and emoji need. */
export const visibleText = (text: string): string => text.replace(INVISIBLE, '').replace(LOOSE_JOINERS, '');

/** The same for texts that differ only in case, joiners, or styled letters such as full-width ones. */
export const caselessText = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/\p{Default_Ignorable_Code_Point}/gu, '')
    .toUpperCase()
    .toLowerCase();
