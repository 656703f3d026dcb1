/**
 * The images that the user has seen in a call or asked to load. Others are not requested: a misled bot could start a
 * routine with a text that looks like a call's transcript, and send what it has read in an image's address.
 */
const allowed = new Set<string>();

export function allowCallImages(urls: readonly string[]): void {
  for (const url of urls) allowed.add(url);
}

export function isCallImageAllowed(url: string): boolean {
  return allowed.has(url);
}
