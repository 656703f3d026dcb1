/**
 * While a text arrives, the lines at its end that say where `[words][label]` leads or what footnote `[^1]` says are still
 * missing. These stand in for them, so that nobody reads the brackets.
 */
export function awaitedDefinitions(source: string, definitions: string): string {
  // What is linked may be a picture, which has brackets of its own. Right behind a word, as in "m[i][j]", nothing is.
  const linked = /(?<=(?<!\w)\[[^[\]]*\p{L}[^[\]]*\]|[\])]\])\[([^[\]^]+)\]/gu;
  const links = [...source.matchAll(linked)].map(([, label]) => `[${label}]: <>`);
  const footnotes = [...source.matchAll(/\[\^[^[\]\s]+\](?!:)/g)].map(([mark]) => `${mark}: …`);
  // Of several definitions the first one counts.
  return [definitions, ...new Set([...links, ...footnotes])].join("\n\n");
}
