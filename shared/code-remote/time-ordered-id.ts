const ALPHABET = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";
const TIME_DIGITS = 10;
const RANDOM_DIGITS = 16;

/**
 * Creates an id that sorts after those from earlier milliseconds. Ten characters encode the time, and sixteen are
 * random.
 */
export function timeOrderedId(
  time = Date.now(),
  random: Uint8Array = crypto.getRandomValues(new Uint8Array(RANDOM_DIGITS)),
): string {
  let rest = Math.max(0, Math.floor(time));
  let id = "";
  for (let digit = 0; digit < TIME_DIGITS; digit++) {
    id = base32Digit(rest) + id;
    rest = Math.floor(rest / ALPHABET.length);
  }
  for (const byte of random) id += base32Digit(byte);
  return id;
}

function base32Digit(value: number): string {
  return ALPHABET.charAt(value % ALPHABET.length);
}
