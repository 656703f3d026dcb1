/**
 * Adds placeholder definitions for `[text][label]` links and `[^1]` footnotes. While streaming, the real ones have not
 * arrived yet, and the raw brackets would show.
 */
export function awaitedDefinitions(source: string, definitions: string): string {
  // The link text may be an image, with its own brackets. Brackets directly after a word ("m[i][j]") are not a link.
  const linked = /(?<=(?<!\w)\[[^[\]]*\p{L}[^[\]]*\]|[\])]\])\[([^[\]^]+)\]/gu;
  const links = [...source.matchAll(linked)].map(([, label]) => `[${label}]: <>`);
  const footnotes = [...source.matchAll(/\[\^[^[\]\s]+\](?!:)/g)].map(([mark]) => `${mark}: …`);
  // The real definitions come first, because the first definition of a label wins.
  return [definitions, ...new Set([...links, ...footnotes])].join("\n\n");
}
