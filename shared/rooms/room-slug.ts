const SLUG_PATTERN = /^[a-z0-9][a-z0-9._/-]{0,63}$/;

/**
 * Converts a typed name to a cloud room's slug, in which letters lose their accents. The result can be empty, so
 * callers need a fallback.
 */
export function toRoomSlug(name: string): string {
  return name
    .normalize("NFD")
    .toLowerCase()
    .replace(/\s+/g, "-")
    .replace(/[^a-z0-9._/-]/g, "")
    .replace(/^[^a-z0-9]+/, "")
    .slice(0, 64);
}

export function isValidRoomSlug(text: string): boolean {
  return SLUG_PATTERN.test(text);
}
