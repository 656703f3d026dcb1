const MAX_NAME = 60;

/** Returns the file name at the end of a picture's URL. */
export function pictureName(address: string): string {
  if (/^data:/i.test(address)) return "picture";
  const { pathname = "", hostname = "" } = URL.parse(address) ?? {};
  return (pathname.split("/").findLast(Boolean) ?? hostname).slice(0, MAX_NAME) || "picture";
}
