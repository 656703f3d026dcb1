const MAX_TARGET_LENGTH = 2048;

/**
 * Returns the recipe URL in `orvanebot://install?url=…`, if it is a plain http(s) URL. The page decides which hosts are
 * trusted, and installs nothing before the user has reviewed it.
 */
export function recipeLinkFrom(link: string): string | undefined {
  const install = readAddress(link);
  if (install?.protocol !== "orvanebot:" || install.host.toLowerCase() !== "install") return undefined;
  const text = install.searchParams.get("url") ?? "";
  const target = text.length <= MAX_TARGET_LENGTH ? readAddress(text) : undefined;
  if (!target || !/^https?:$/.test(target.protocol) || target.username || target.password) return undefined;
  return target.href;
}

function readAddress(text: string): URL | undefined {
  return URL.canParse(text) ? new URL(text) : undefined;
}
