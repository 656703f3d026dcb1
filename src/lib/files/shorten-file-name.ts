const ENDING_LENGTH = 20;
/**
 * Maximum length of a file name in bytes. Linux and macOS allow 255; the rest leaves room for a number that
 * distinguishes equal names.
 */
const MAX_BYTES = 240;

const encoder = new TextEncoder();

/** Shortens a long file name in the middle, so that it keeps its beginning and its extension. */
export function shortenFileName(name: string, maxLength: number): string {
  const characters = [...name];
  if (characters.length <= maxLength && encoder.encode(name).length <= MAX_BYTES) return name;
  const ending = characters.slice(-ENDING_LENGTH).join("");
  const beginning = characters.slice(0, maxLength - ENDING_LENGTH - 1).join("");
  const room = new Uint8Array(MAX_BYTES - 1 - encoder.encode(ending).length);
  return `${beginning.slice(0, encoder.encodeInto(beginning, room).read)}_${ending}`;
}
