/**
 * The URLs of images that the user has seen in a call or asked to load. Other images are not requested, because their
 * URLs can leak data. For example, a misled bot could start a routine whose text imitates a call's transcript, with
 * private data in an image's URL.
 */
const allowed = new Set<string>();

export function allowCallImages(urls: readonly string[]): void {
  for (const url of urls) allowed.add(url);
}

export function isCallImageAllowed(url: string): boolean {
  return allowed.has(url);
}
