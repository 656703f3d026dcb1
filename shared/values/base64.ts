/** The maximum number of arguments for each call of `fromCharCode`. Many more could overflow the stack. */
const PIECE = 8192;

export function encodeBase64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += PIECE) {
    binary += String.fromCharCode(...bytes.subarray(start, start + PIECE));
  }
  return btoa(binary);
}

/** Decodes base64. Throws if the text is not valid. */
export function decodeBase64(text: string): Uint8Array<ArrayBuffer> {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  // Use a plain loop: `Uint8Array.from` with a callback takes many seconds for 100 MB.
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

/** Returns the number of bytes to which the text decodes. */
export function base64DecodedLength(text: string): number {
  const padding = /={0,2}$/.exec(text.slice(-2))?.[0].length ?? 0;
  return Math.floor((text.length * 3) / 4) - padding;
}
