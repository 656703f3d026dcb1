/** Like `decodeURIComponent`, but returns undefined for a malformed escape. */
export function decodeUrlPart(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}
