import type { Header } from "../host/devtools-protocol";

/**
 * Adds the app's origin to the `frame-ancestors` of a page whose content security policy allows all sites (`*`),
 * because `*` does not match an origin with a custom scheme. Does not change policies that list particular sites.
 */
export function withAppFrameAncestor(headers: readonly Header[], appOrigin: string): readonly Header[] {
  return headers.map(({ name, value }) =>
    name.toLowerCase() === "content-security-policy"
      ? { name, value: value.split(";").map(addAncestor).join(";") }
      : { name, value },
  );

  function addAncestor(directive: string): string {
    const tokens = directive.trim().split(/\s+/);
    const isForEverySite = tokens[0]?.toLowerCase() === "frame-ancestors" && tokens.includes("*");
    if (!isForEverySite || tokens.includes(appOrigin)) return directive;
    return `${/^\s*/.exec(directive)?.[0] ?? ""}${[...tokens, appOrigin].join(" ")}`;
  }
}
