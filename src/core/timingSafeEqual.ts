/** Longer secrets never match. */
const MAX_SECRET_LENGTH = 256;

/** Constant-time string comparison, to prevent timing attacks. */
export function timingSafeEqual(secret: string, guess: string): boolean {
  if (secret.length > MAX_SECRET_LENGTH || guess.length > MAX_SECRET_LENGTH) return false;
  const one = paddedCharCodes(secret);
  const other = paddedCharCodes(guess);
  let difference = secret.length ^ guess.length;
  for (let index = 0; index < MAX_SECRET_LENGTH; index++)
    difference |= (one[index] ?? 0) ^ (other[index] ?? 0);
  return difference === 0;
}

function paddedCharCodes(text: string): Uint16Array {
  const codes = new Uint16Array(MAX_SECRET_LENGTH);
  for (let index = 0; index < text.length; index++) codes[index] = text.charCodeAt(index);
  return codes;
}
