const LONGEST_TARGET = 2048;

/**
 * The address that `orvanebot://install?url=…` names, when it has the shape of one that may hold a recipe. Which hosts
 * are trusted is the page's to decide, and nothing is installed before the person has read it.
 */
export function recipeLinkFrom(link: string): string | undefined {
  const install = readAddress(link);
  if (install?.protocol !== "orvanebot:" || install.host.toLowerCase() !== "install") return undefined;
  const text = install.searchParams.get("url") ?? "";
  const target = text.length <= LONGEST_TARGET ? readAddress(text) : undefined;
  if (!target || !/^https?:$/.test(target.protocol) || target.username || target.password) return undefined;
  return target.href;
}

function readAddress(text: string): URL | undefined {
  return URL.canParse(text) ? new URL(text) : undefined;
}
