/**
 * The URLs of images that the user has seen in a call or asked to load. No others are requested: a misled bot could
 * start a routine with a text that looks like a call's transcript, and leak what it has read through an image's URL.
 */
const allowed = new Set<string>();

export function allowCallImages(urls: readonly string[]): void {
  for (const url of urls) allowed.add(url);
}

export function isCallImageAllowed(url: string): boolean {
  return allowed.has(url);
}
