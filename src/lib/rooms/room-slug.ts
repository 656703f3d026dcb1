const SLUG_PATTERN = /^[a-z0-9][a-z0-9._/-]{0,63}$/;

/** Turns a typed name into the name of a cloud room. Nothing may be left of it: callers have a name to fall back on. */
export function toRoomSlug(name: string): string {
  return name
    .toLowerCase()
    .replace(/\s+/g, "-")
    .replace(/[^a-z0-9._/-]/g, "")
    .replace(/^[^a-z0-9]+/, "")
    .slice(0, 64);
}

export function isValidRoomSlug(text: string): boolean {
  return SLUG_PATTERN.test(text);
}
