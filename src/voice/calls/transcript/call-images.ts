/**
 * The URLs of images that the user has seen in a call or asked to load. No others are requested, because an image's URL
 * can leak data. A misled bot could start a routine whose text looks like a call's transcript, with what the bot has
 * read in such a URL.
 */
const allowed = new Set<string>();

export function allowCallImages(urls: readonly string[]): void {
  for (const url of urls) allowed.add(url);
}

export function isCallImageAllowed(url: string): boolean {
  return allowed.has(url);
}
