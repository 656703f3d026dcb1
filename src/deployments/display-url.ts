/** A URL for display: without its scheme, and without the path if that is only a slash. */
export function displayUrl(url: string): string {
  if (!URL.canParse(url)) return url;
  const { host, pathname } = new URL(url);
  return pathname === "/" ? host : host + pathname;
}
