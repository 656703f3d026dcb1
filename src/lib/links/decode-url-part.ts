/** Reads what "%" escapes in a part of an address; nothing where an escape is broken. */
export function decodeUrlPart(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}
