/**
 * Decodes text in UTF-8, in UTF-16 with a byte order mark, or in the Western code page of older programs. Returns
 * undefined if the bytes are not text. Set `isCut` if the bytes may end within a character.
 */
export function decodeText(bytes: Uint8Array, { isCut = false } = {}): string | undefined {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  if (bytes.some(isBinary)) return undefined;
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes, { stream: isCut });
  } catch {
    return new TextDecoder("windows-1252").decode(bytes);
  }
}

/** Whether the byte is a control character that does not occur in text. Escape is allowed, because logs contain it. */
function isBinary(byte: number): boolean {
  return byte < 0x09 || (byte > 0x0d && byte < 0x20 && byte !== 0x1b);
}
