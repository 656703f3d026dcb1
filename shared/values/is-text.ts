/** Whether the bytes are text, in any encoding that `decodeText` reads. They may be only the beginning of a file. */
export function isText(bytes: Uint8Array): boolean {
  return utf16Of(bytes) !== undefined || !bytes.some(isControlCharacter);
}

/** Returns the UTF-16 encoding that a byte order mark names. */
export function utf16Of([first, second]: Uint8Array): string | undefined {
  if (first === 0xff && second === 0xfe) return "utf-16le";
  return first === 0xfe && second === 0xff ? "utf-16be" : undefined;
}

/** Whether the byte is a control character that does not occur in text. Escape is allowed, because logs contain it. */
function isControlCharacter(byte: number): boolean {
  return byte < 0x09 || (byte > 0x0d && byte < 0x20 && byte !== 0x1b);
}
