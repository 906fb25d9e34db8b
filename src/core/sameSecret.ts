/** Longer secrets are refused. */
const LONGEST = 256;

/**
 * Whether a guess is the secret. It takes the same time wherever the two differ, so that nobody can find a secret
 * letter by letter.
 */
export function sameSecret(secret: string, guess: string): boolean {
  if (secret.length > LONGEST || guess.length > LONGEST) return false;
  const one = letters(secret);
  const other = letters(guess);
  let difference = secret.length ^ guess.length;
  for (let index = 0; index < LONGEST; index++) difference |= (one[index] ?? 0) ^ (other[index] ?? 0);
  return difference === 0;
}

function letters(text: string): Uint16Array {
  const codes = new Uint16Array(LONGEST);
  for (let index = 0; index < text.length; index++) codes[index] = text.charCodeAt(index);
  return codes;
}
